import { findHeaviest, measureProse } from './gatherText'
import {
  getLinkedShare,
  HEADINGS,
  hasSiteName,
  hideNames,
  isOfSite,
  isProseOfSite,
  markAsPost,
} from './partsOfSite'

const CONTROLS = 'button, a[class*="share"]'
const WORDS = `${HEADINGS}, p, pre, blockquote, figure, table, ul, ol, dl`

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
  const own = path.find((box) => box.querySelector(CONTROLS))!.querySelector(CONTROLS)!
  const alike = controls.filter((it) => getWords(it) === getWords(own))
  if (alike.length < 2) {
    return
  }
  const posts = alike
    .map((control) => findPost(control, alike))
    .filter((post) => prose.has(post) && !isTeaser(post))
  const textPost = posts.find((post) => post.contains(path[0]!))
  if (!textPost) {
    return
  }
  const areComments = path.some((box) => textPost.contains(box) && isNamed(box))

  const free = (box: Element) => {
    markAsPost(box)
    hideNames(box)
    for (const part of [...box.children].filter((it) => it.localName !== 'p')) {
      if (prose.has(part) && (areComments || !isNamed(part))) {
        free(part)
      } else if (isNamed(part) || (!part.matches(WORDS) && !hasWords(part) && isOfSite(part))) {
        part.remove()
      }
    }
  }
  posts.filter((post) => isProseOfSite(post) && (areComments || !isNamed(post))).forEach(free)
}

/** The widest box around a control without another one of its kind. */
function findPost(control: Element, alike: Element[]): Element {
  let post = control
  while (alike.every((it) => it === control || !post.parentElement!.contains(it))) {
    post = post.parentElement!
  }
  return post
}

const getWords = (control: Element): string =>
  control.textContent!.trim() || (control.getAttribute('aria-label') ?? '')

const hasWords = (box: Element): boolean =>
  box.querySelector('p, pre, blockquote, figure, table') !== null

const isNamed = (box: Element): boolean => hasSiteName(`${box.className} ${box.id}`)

const isTeaser = (box: Element): boolean =>
  [...box.querySelectorAll(HEADINGS)].some(
    (heading) => heading.closest('a') || getLinkedShare(heading) > 0.9,
  )
