/*
 * Frees the posts of a thread from the bars, portraits and named boxes around their words.
 * Controls that read alike are grouped, and the first group that yields several boxes, one of them
 * holding the heaviest text, gives the posts. Names are then judged against the post with that
 * text, and posts that fail are dropped. The document stays as it is until at least two posts have
 * passed; otherwise the result is an empty list.
 */
import { FRAMES, findHeaviest, measureProse } from './gatherText'
import {
  getLength,
  getLinkedShare,
  getNames,
  HEADINGS,
  hideNames,
  isBar,
  isNamedForSite,
  markAsPost,
} from './partsOfSite'
import { renameElement } from './renameElement'

const CONTROLS = 'button, a[class*="share"]'
/**
 * With the g flag, replace takes out all matches. It does no harm to search, but test would carry
 * lastIndex from one call to the next.
 */
const COMMENTS = /comments?|repl(y|ies)/gi
const WORDS = 'ul, ol, dl, blockquote, figure, table'

/**
 * In a thread each post can be voted on or shared. What stands in all of them alike says nothing against one
 * of them, nor do the names that posts have in common with the comments below a text.
 */
export function freePosts(document: Document): Element[] {
  const controls = [...document.body.querySelectorAll(CONTROLS)]
  const prose = measureProse(document)
  // measureProse adds each length to all ancestors too, so with any prose the body has the number
  // that findHeaviest reads unchecked.
  if (controls.length === 0 || prose.size === 0) {
    return []
  }
  const path = findHeaviest(document.body, prose)
  const kinds = new Map<string, Element[]>()
  for (const control of controls) {
    const words = getWords(control)
    kinds.set(words, kinds.get(words) ?? [])
    kinds.get(words)!.push(control)
  }
  const posts = [...kinds.values()]
    .filter((alike) => alike.some((it) => path.includes(findAround(it, (box) => prose.has(box)))))
    .map(findPosts)
    .find((boxes) => boxes.length > 1 && boxes.some((box) => box.contains(path[0]!)))
  if (!posts) {
    return []
  }
  const textPost = posts.find((post) => post.contains(path[0]!))!
  // The path starts with the innermost box, so this looks at the names from the heaviest text up
  // to its post.
  const areComments = path.some(
    (box) => textPost.contains(box) && getNames(box).search(COMMENTS) >= 0,
  )
  const isNamed = (box: Element) => {
    const names = getNames(box)
    return isNamedForSite(box, areComments ? names.replace(COMMENTS, '') : names)
  }

  // A named part 40 long goes from a box of 100, while one of 60 stays and is searched itself.
  const isExtra = (part: Element, box: Element) =>
    isBar(part) ||
    isPortrait(part) ||
    (part.matches('header, footer, nav, form') && !part.querySelector(HEADINGS)) ||
    // What holds most of the words is the post, whatever its name.
    (isNamed(part) && getLength(part) < getLength(box) / 2) ||
    (getLinkedShare(part) > 0.9 && [...part.querySelectorAll('*')].some(isNamed))
  const free = (box: Element) => {
    // A copy is walked, since children is live and would skip the neighbour of a removed part.
    for (const part of [...box.children].filter((it) => !it.matches(`${HEADINGS}, p, pre`))) {
      if (isExtra(part, box)) {
        part.remove()
      } else if (!part.matches(WORDS)) {
        hideNames(part)
        free(part.localName === 'aside' ? renameElement(part, 'section') : part)
      }
    }
    markAsPost(box)
  }
  const isFramed = (post: Element) => post.matches(FRAMES) || post.querySelector(FRAMES) !== null
  // The climb from a post ends below the first box shared with the text's post, so names further
  // out, which both have in common, don't count.
  const freed = posts.filter(
    (post) =>
      !isTeaser(post) &&
      !isNamed(findAround(post, (box) => isNamed(box) || box.parentElement!.contains(textPost))) &&
      // What stands beside the page's only article is none of its posts.
      (isFramed(post) || !isFramed(textPost)),
  )
  if (freed.length < 2) {
    return []
  }
  freed.forEach(free)
  return freed
}

function findAround(element: Element, isFound: (box: Element) => boolean): Element {
  let box = element
  while (!isFound(box) && box.parentElement) {
    box = box.parentElement
  }
  return box
}

/** The widest boxes that hold only one of the controls. */
function findPosts(controls: Element[]): Element[] {
  // For two posts with a button each, button and post count 1 and their list 2, so the climb ends
  // at the post. Null has no count, which ends it at the root.
  const counts = new Map<Element | null, number>()
  for (const control of controls) {
    for (let it: Element | null = control; it; it = it.parentElement) {
      counts.set(it, (counts.get(it) ?? 0) + 1)
    }
  }
  return controls.map((control) =>
    findAround(control, (box) => counts.get(box.parentElement) !== 1),
  )
}

/**
 * Buttons that show their own number, as "3 likes" and "4 likes", become different kinds.
 */
const getWords = (control: Element): string =>
  control.textContent!.trim() || (control.getAttribute('aria-label') ?? control.className)

const isPortrait = (box: Element): boolean =>
  getLength(box) === 0 &&
  box.querySelector('img') !== null &&
  (/avatar/i.test(box.outerHTML) ||
    [box, ...box.querySelectorAll('*')].some((it) => /member|profile|user/i.test(getNames(it))))

/**
 * The link may be around the heading or inside it.
 */
const isTeaser = (box: Element): boolean =>
  [...box.querySelectorAll(HEADINGS)].some(
    (heading) => heading.closest('a') || getLinkedShare(heading) > 0.9,
  )
