import { findHeaviest, measureProse } from './gatherText'
import {
  getLinkedShare,
  HEADINGS,
  hasSideName,
  hasSiteName,
  hideNames,
  isOfSite,
  isProseOfSite,
  markAsPost,
} from './partsOfSite'

const CONTROLS = 'button, a[class*="share"]'
const COMMENTS = /comments?|repl(y|ies)/gi
const WORDS = 'p, pre, blockquote, figure, table'

/**
 * In a thread each post can be voted on or shared. What stands in all of them alike says nothing against one
 * of them, nor do the names that posts have in common with the comments below a text.
 */
export function freePosts(document: Document): void {
  const controls = [...document.body.querySelectorAll(CONTROLS)]
  const prose = measureProse(document)
  if (controls.length === 0 || prose.size === 0) {
    return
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
    return
  }
  const textPost = posts.find((post) => post.contains(path[0]!))!
  const areComments = path.some(
    (box) => textPost.contains(box) && getNames(box).search(COMMENTS) >= 0,
  )
  const isNamed = (box: Element) => {
    const names = areComments ? getNames(box).replace(COMMENTS, '') : getNames(box)
    return hasSiteName(names) || hasSideName(names)
  }

  const free = (box: Element) => {
    markAsPost(box)
    hideNames(box)
    for (const part of [...box.children].filter((it) => !it.matches(`${HEADINGS}, p, pre`))) {
      if (prose.has(part) && !isNamed(part)) {
        free(part)
      } else if (
        isNamed(part) ||
        (!part.matches(`ul, ol, dl, ${WORDS}`) && !part.querySelector(WORDS) && isOfSite(part))
      ) {
        part.remove()
      }
    }
  }
  posts
    .filter((post) => prose.has(post) && !isTeaser(post) && !isNamed(post) && isProseOfSite(post))
    .forEach(free)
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

const getWords = (control: Element): string =>
  control.textContent!.trim() || (control.getAttribute('aria-label') ?? control.className)

const getNames = (box: Element): string => `${box.className} ${box.id}`

const isTeaser = (box: Element): boolean =>
  [...box.querySelectorAll(HEADINGS)].some(
    (heading) => heading.closest('a') || getLinkedShare(heading) > 0.9,
  )
