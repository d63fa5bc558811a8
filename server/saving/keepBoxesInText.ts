import { freePosts } from './freePosts'
import { FRAMES, gatherText, measureProse } from './gatherText'
import {
  getLinkedShare,
  getNames,
  HEADINGS,
  HIDDEN_ID,
  hasSiteName,
  hideNames,
  isEnding,
  isOfSite,
  isPost,
  isProseOfSite,
} from './partsOfSite'
import { renameElement } from './renameElement'

/**
 * Readability finds the box that holds the text. What of it stays is decided here: else it drops the boxes
 * beside the longest one, those that are mostly links or pictures, such as a list of tools, and all that has a
 * word like "header" or "related" in its id or class.
 */
export function keepBoxesInText(document: Document, host: string): void {
  keepLabels(document)
  const posts = freePosts(document)
  const long = measureProse(document)
  const prose = measureProse(document, posts)
  for (const post of posts.filter((it) => !long.has(it))) {
    ;[...post.children].forEach(keepWhole)
  }
  if (prose.size === 0) {
    keepOnly(document.querySelector('main, [role="main"]'))
    return
  }
  const targets = new Set(
    [...document.querySelectorAll('p a[href^="#"]')].map((link) =>
      link.getAttribute('href')!.slice(1),
    ),
  )
  const isNote = (part: Element) =>
    !prose.has(part) &&
    [part, ...part.querySelectorAll('[id]')].some(
      (it) => targets.has(it.id) || /^doc-(end|foot)note/.test(it.getAttribute('role') ?? ''),
    ) &&
    !isOfSite(part)
  const text = gatherText(document.body, prose, isNote)

  for (const holder of [text, ...text.querySelectorAll('*')].filter((it) => prose.has(it))) {
    const parts = [...holder.children]
    const first = parts.findIndex((part) => prose.has(part))
    const last = parts.findLastIndex((part) => prose.has(part))
    // Captions may be as long as prose.
    const between = parts
      .slice(first + 1, last + 1)
      .filter((part) => !prose.has(part) || part.matches('table:has(td + td):has(img)'))
    // Below a text stand its notes and sources, or what else there is to read on the site.
    const isSource = (part: Element) =>
      parts[last]!.localName === 'p' && isMostlyLinksOrPictures(part) && leadsAway(part, host)
    const below = last < 0 ? [] : parts.slice(last + 1)
    const isBelow = (part: Element) => isNote(part) || isSource(part) || isEnding(part)
    for (const part of [...between, ...below.filter(isBelow)]) {
      if (!isOfSite(part) && !isTeaser(part, text)) {
        keepWhole(part)
      }
    }
    parts.filter((part) => prose.has(part) && !isProseOfSite(part)).forEach(hideNames)
  }
  hideNamesOfWords(text, prose)
  for (let box: Element | null = text; box; box = box.parentElement) {
    hideNames(box)
  }
  if (text !== document.body) {
    text.id = TEXT_ID
    text.className = 'article'
  }
  const frame = text.closest(FRAMES)
  if (prose.get(text)! < SHORT_TEXT && frame && !isPost(frame)) {
    keepOnly(frame)
  }
}

/**
 * Who said the words of a quotation, and the file that code stands in. Readability takes the first name for the
 * author's, and drops whatever is called a header or footer.
 */
function keepLabels(document: Document): void {
  const speakers = document.querySelectorAll(
    'blockquote footer, :is(blockquote, [class*="quote"]) :is(.author, .byline), blockquote + :is(.author, .byline)',
  )
  const files = [...document.querySelectorAll('pre')]
    .map((code) => code.previousElementSibling)
    .filter((it) => it?.localName === 'div' && !hasSiteName(getNames(it)))
  for (const label of [...speakers, ...(files as Element[])]) {
    hideNames(label)
    if (label.localName === 'footer') {
      renameElement(label, 'div')
    }
  }
}

const SHORT_TEXT = 500

/** Readability takes a short text for none, and any longer menu or hint in its place. */
function keepOnly(frame: Element | null): void {
  if (frame?.textContent?.trim()) {
    frame.ownerDocument.body.replaceChildren(frame)
  }
}

/** Readability likes such names. */
const TEXT_ID = 'main-text-of-article'
const HIDDEN_NAME = 'data-hidden-name'

export function bringBackNames(text: Element): void {
  text.querySelector(`#${TEXT_ID}`)?.removeAttribute('id')
  for (const element of text.querySelectorAll(`[${HIDDEN_ID}]`)) {
    element.id = element.getAttribute(HIDDEN_ID)!
    element.removeAttribute(HIDDEN_ID)
  }
  for (const element of text.querySelectorAll(`[${HIDDEN_NAME}]`)) {
    const name = element.getAttribute(HIDDEN_NAME)!
    element.removeAttribute(HIDDEN_NAME)
    renameElement(element, name)
  }
}

/** Of headings, terms and code, wherever they stand. */
function hideNamesOfWords(text: Element, prose: Map<Element, number>): void {
  const words = [...text.querySelectorAll(`${HEADINGS}, dt, p`)]
  const last = words.findLastIndex((word) => prose.has(word))
  for (const [index, word] of words.entries()) {
    // An id mostly repeats the heading; only below the text it may be that of the site's lists.
    const names = index < last ? word.className : `${word.className} ${word.id}`
    if (word.localName !== 'p' && !hasSiteName(names)) {
      hideNames(word)
    }
  }
  for (const line of text.querySelectorAll('pre, code, p')) {
    if (line.localName !== 'p' || prose.has(line)) {
      line.querySelectorAll('*').forEach(hideNames)
    }
  }
}

/** Readability judges no sections. */
function keepWhole(box: Element): void {
  ;[box, ...box.querySelectorAll('*')].forEach(hideNames)
  for (const part of [box, ...box.querySelectorAll('*')]) {
    if (part.matches('div, aside')) {
      renameElement(part, 'section')
    } else if (part.matches('ul:has(img), table:has(img)')) {
      renameElement(part, 'section').setAttribute(HIDDEN_NAME, part.localName)
    }
  }
}

const isMostlyLinksOrPictures = (box: Element): boolean =>
  getLinkedShare(box) > 0.2 || box.querySelectorAll('img').length > 1

/** Words of the text in large letters, or a way to another one. */
const isTeaser = (part: Element, text: Element): boolean =>
  part.localName === 'aside' &&
  (text.textContent!.split(part.textContent!.trim()).length > 2 || getLinkedShare(part) > 0.5)

const leadsAway = (box: Element, host: string): boolean => {
  const links = [...box.querySelectorAll('a[href]')].map((link) => link.getAttribute('href')!)
  return (
    links.length > 0 && links.every((href) => /^(https?:)?\/\//.test(href) && !href.includes(host))
  )
}
