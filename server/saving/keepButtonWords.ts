import { getLetters } from './findHeadline'
import { SENTENCE } from './measureText'
import { getLength, HEADINGS } from './partsOfSite'
import { renameElement } from './renameElement'

/** "Copy", "Copy link" and "Share this with friends", but not "copy number" or "share price". */
const COMMAND = new RegExp(
  `^(${[
    'add|back|bookmark|buy|cancel|clear|close|collapse|comment|copy|delete|dismiss|download|down(vote)?|edit|enlarge',
    'expand|favou?rite|find|flag|follow|go|hide|jump|like|link|listen|load|log|love|menu|more|next|open|pause|permalink',
    'pin|play|prev(ious)?|print|quote|read|remove|reply|report|reset|save|search|see|send|share|show|sign|skip|stop',
    'submit|subscribe|toggle|tweet|up(vote)?|view|vote|watch|zoom',
    'abspielen|drucken|kopieren|teilen|copier|imprimer|partager|compartir|copiar|imprimir',
  ].join('|')})( (${[
    'a|all|an|as|by|for|from|in|it|less|me|more|my|now|on|out|that|the|these|this|to|up|us|via|with|your',
    'answers?|article|code|comments?|details|full|image|link|menu|page|pdf|photo|picture|post|recipe|section|slide',
    'snippet|story|thread|transcript|url|video',
  ].join('|')})( .*)?)?$`,
  'i',
)
/** Such as "+" or "2x". */
const SIGN = /^\P{L}*[a-z]?\P{L}*$/iu
const OPENER = /accordion|collaps|expand|faq|question|toggle/i
const INLINE = 'a, abbr, b, button, cite, code, em, i, small, span, strong, sub, sup'
const NUMBER_FIELDS = 'input[value]:is([type="number"], [type="text"], :not([type]))'
/** Of a file that only the site's script can fetch. */
const FILE_NAME = '[data-hook="file-upload-name-container"]'
const HIDING = /display:\s*none|visibility:\s*hidden/i

/**
 * No button stays in a saved text, but for its words: the questions that open an answer, the words that a page
 * explains at a tap, the headings that sort a table, the sentences that play what they say and the pictures that open a
 * larger one. Of a field stays its number, such as for how many a recipe is.
 */
export function keepButtonWords(document: Document): void {
  for (const field of document.querySelectorAll(NUMBER_FIELDS)) {
    const number = field.getAttribute('value')!.trim()
    if (/^\d{1,3}([.,]\d)?$/.test(number)) {
      const words = document.createElement('output')
      words.textContent = number
      field.replaceWith(' ', words, ' ')
    }
  }
  for (const box of new Set([...document.querySelectorAll('button')].map(getBox))) {
    if (isTranscript(box)) {
      for (const line of [...box.children]) {
        renameElement(line, 'p')
      }
    }
  }
  for (const name of document.querySelectorAll(`button ${FILE_NAME}`)) {
    name.closest('button')!.replaceWith(renameElement(name, 'p'))
  }
  for (const button of document.querySelectorAll('button')) {
    const answer = findAnswer(button)
    if (answer) {
      show(answer)
    }
    const holder = button.closest(`${HEADINGS}, p, dt, td, th, summary`)
    const isTab = button.matches('[role="tab"], [class*="tablink"]')
    const isLink = button.closest('a[href]') !== null && !isCommand(button)
    if (isPicture(button)) {
      button.replaceWith(...button.querySelectorAll('picture, img:not(picture img)'))
    } else if (isPartOfWords(button) || isTab || isLink || (answer && opensAnswer(button))) {
      for (const sign of button.querySelectorAll('svg, img')) {
        sign.remove()
      }
      const isHeaded = button.querySelector(HEADINGS) !== null
      const words = document.createElement(
        isHeaded ? 'div' : holder || !answer || isTab ? 'span' : 'h3',
      )
      if (isTab) {
        words.setAttribute('role', 'tab')
      }
      words.append(...button.childNodes)
      button.replaceWith(words)
    }
  }
}

const getBox = (button: Element): Element => button.parentElement!

const isTranscript = (box: Element): boolean =>
  box.childElementCount > 2 &&
  [...box.children].every((it) => it.localName === 'button') &&
  getLength(box) > SENTENCE * box.childElementCount

const getLinkedShare = (element: Element): number =>
  [...element.querySelectorAll('a')].reduce((sum, link) => sum + getLength(link), 0) /
  Math.max(1, getLength(element))

const isBlock = (node: Node): boolean => node.nodeType === 1 && !(node as Element).matches(INLINE)

const isCommand = (button: Element): boolean =>
  SIGN.test(button.textContent!) || COMMAND.test(button.textContent!.trim().replace(/\s+/g, ' '))

/** The chapters of help pages are often called "Cancel your membership". */
const opensAnswer = (button: Element): boolean =>
  button.closest(`${HEADINGS}, dt`) || /accordion|faq|question/i.test(button.className)
    ? !SIGN.test(button.textContent!)
    : !isCommand(button)

const isParagraph = (element: Element): boolean =>
  element.localName === 'p' ||
  [...element.childNodes].reduce(
    (sum, node) => sum + (node.nodeType === 3 ? node.textContent!.trim().length : 0),
    0,
  ) > SENTENCE

function isPartOfWords(button: Element): boolean {
  let holder = button.parentElement!
  while (holder.matches(INLINE)) {
    holder = holder.parentElement!
  }
  const [before, after] = getWordsAround(button, holder)
  if (!getLetters(before + after)) {
    return holder.matches(`${HEADINGS}, dt, td, th, summary`) && !isCommand(button)
  }
  return (
    (isParagraph(holder) ||
      holder.matches(`${HEADINGS}, li, dt, dd, td, th, summary, figcaption`)) &&
    // Only within a sentence a command is one of its words.
    (!isCommand(button) || (getLetters(before) !== '' && /^\s*[\p{Ll},.;:]/u.test(after)))
  )
}

/** In the same line, up to the next word: a line may hold thousands of buttons. */
function getWordsAround(element: Element, holder: Element): [string, string] {
  const read = (next: 'previousSibling' | 'nextSibling') => {
    let words = ''
    for (let it = element; it !== holder; it = it.parentElement!) {
      for (let node = it[next]; node && !isBlock(node) && !getLetters(words); node = node[next]) {
        words = next === 'nextSibling' ? words + node.textContent : node.textContent + words
      }
    }
    return words
  }
  return [read('previousSibling'), read('nextSibling')]
}

/** It stands after the button, or after the box that holds nothing else. */
function findAnswer(button: Element): Element | undefined {
  const controlled = button.getAttribute('aria-controls')
  const isOpener =
    controlled ||
    button.hasAttribute('aria-expanded') ||
    button.textContent!.trim().endsWith('?') ||
    OPENER.test(button.className) ||
    button.querySelector(HEADINGS) !== null
  if (!isOpener || !getLetters(button.textContent)) {
    return undefined
  }
  let head = button
  while (
    head.parentElement &&
    [...head.parentElement.childNodes].every((it) => it === head || !getLetters(it.textContent))
  ) {
    head = head.parentElement
  }
  const next =
    (controlled && button.ownerDocument.getElementById(controlled)) || head.nextElementSibling
  return next &&
    !next.matches('button, nav, form') &&
    !next.querySelector('nav, form') &&
    getLetters(next.textContent) &&
    (getLinkedShare(next) < 0.5 ||
      button.closest(`${HEADINGS}, dt`) ||
      /accordion/i.test(button.className) ||
      button.textContent!.trim().endsWith('?'))
    ? next
    : undefined
}

function show(answer: Element): void {
  answer.removeAttribute('hidden')
  answer.removeAttribute('aria-hidden')
  if (HIDING.test(answer.getAttribute('style') ?? '')) {
    answer.removeAttribute('style')
  }
}

/** A photo that opens a larger one, not the sign of what a button does. */
function isPicture(button: Element): boolean {
  const figure = button.closest('figure')
  return figure
    ? button.querySelector('img') !== null &&
        [...figure.querySelectorAll('img')].every((it) => it.closest('button'))
    : !getLetters(button.textContent) &&
        [...button.querySelectorAll('img')].some((it) =>
          /\.(avif|jpe?g|webp)\b/i.test(it.getAttribute('src') ?? ''),
        )
}
