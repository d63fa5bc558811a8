import { findRows } from './findRows'
import { keepStars } from './keepStars'
import { renameElement } from './renameElement'
import { findNext } from './tidyText'

const name = (words: string) =>
  new RegExp(`(^|[\\s#-])(${words})(-(alt|bold|circle|fill|lg|o|sign|solid|square))*(\\s|$)`)
const TICK = name('check|checkmark|done|ok|tick|yes')
const CROSS = name('cancel|close|cross|no|remove|times|x|xmark')
/** Of Norway, its language, or a network. */
const OTHER_SIGN = /flag|lang|(^|\s)fi-no|twitter/
/** Those that readers can tick, or a server gets, are a form's. Two programs leave their own open. */
const TASK = `li input[type="checkbox"][disabled]:not([name]), li input.task-list-item-checkbox,
  li[data-checked] > label > input[type="checkbox"]`
/** That of a chart is longer. */
const LONGEST_LABEL = 30
const WIDEST_ICON = 40
const CELL = 'td, th, dd, li'
const ICON = ':is(i:empty, span:empty, svg):not(a *, button *, svg *)'
/** Behind a sign, as in "✓ Breakfast". */
const LONGEST_WORDS = 100

/** Of fonts that draw the name of a sign, such as "location_on", as that sign. */
const NAMED_SIGN = 'mat-icon, [class*="material-icons"], [class*="material-symbols"]'

/** Leaves such an icon as others are: empty, with its name for a class. Letters that only its font has say nothing. */
export function emptyNamedIcons(document: ParentNode): void {
  for (const icon of document.querySelectorAll(`i, ${NAMED_SIGN}`)) {
    if (icon.childElementCount === 0 && /^\s*\p{Co}+\s*$/u.test(icon.textContent!)) {
      icon.textContent = ''
    }
  }
  for (const icon of document.querySelectorAll(NAMED_SIGN)) {
    const sign = icon.textContent!.trim()
    if (/^[a-z\d_]+$/.test(sign)) {
      icon.textContent = ''
      // As between "Settings" and "Apps".
      if (icon.previousSibling?.textContent?.trim()) {
        icon.after(' ')
      }
      icon.setAttribute('class', sign.replaceAll('_', '-'))
      if (icon.localName === 'mat-icon') {
        renameElement(icon, 'span')
      }
    }
  }
}

/** Its own, or that of the drawing which it takes from elsewhere, as in "/icons.svg#check". */
function readName(icon: Element): string {
  const drawing = icon.querySelector('use')
  const href = drawing?.getAttribute('href') ?? drawing?.getAttribute('xlink:href') ?? ''
  return `${icon.getAttribute('class') ?? ''} ${href.replace(/^.*\//, '')}`
}

/** Either may have boxes of its own. */
function hasWordsBehind(icon: Element): boolean {
  let part = icon
  while (part.parentElement?.textContent?.trim() === '') {
    part = part.parentElement
  }
  return /\S/.test(findNext(part)?.textContent ?? '')
}

/** What a page says with the signs of a font or the drawings that only its site has, or with stars. */
export function keepIcons(document: ParentNode): void {
  const isCross = (icon: Element) => CROSS.test(readName(icon)) && !OTHER_SIGN.test(readName(icon))
  const readSign = (icon: Element) => (isCross(icon) ? '✗ ' : TICK.test(readName(icon)) ? '✓ ' : '')
  const readLabel = (icon: Element) => {
    const label = icon.getAttribute('aria-label') ?? ''
    const isIcon = Number.parseInt(icon.getAttribute('width') ?? '0', 10) < WIDEST_ICON
    return isIcon && label.length < LONGEST_LABEL ? label : ''
  }
  const all = [...document.querySelectorAll(ICON)]
  const icons = all.filter((it) => it.closest(CELL) && (readSign(it) || readLabel(it)))
  const loose = all.filter(
    (it) => !it.closest(`${CELL}, label`) && readSign(it) && hasWordsBehind(it),
  )
  const findCell = (icon: Element) => icon.closest(CELL)!
  // A list of nothing but ticks needs none.
  const lists = new Set(icons.filter(isCross).map((it) => findCell(it).parentElement))
  for (const icon of icons) {
    const cell = findCell(icon)
    const sign = readSign(icon)
    if (
      cell.localName === 'li' ? sign && lists.has(cell.parentElement) : !cell.textContent!.trim()
    ) {
      icon.replaceWith(sign || readLabel(icon))
    }
  }
  for (const row of findRows(document, loose, LONGEST_WORDS)) {
    // What has nothing but ticks needs none, and a cross alone may close a box of the site's.
    if (row.some(isCross) && !row.every(isCross)) {
      for (const icon of row) {
        icon.replaceWith(readSign(icon))
      }
    }
  }
  for (const task of document.querySelectorAll(TASK)) {
    const sign = task.hasAttribute('checked') ? '☑ ' : '☐ '
    // Its words have a paragraph beside it.
    const words = task.closest('li[data-checked]')?.querySelector(':scope > label + div > p')
    if (words) {
      words.prepend(sign)
      task.remove()
    } else {
      task.replaceWith(sign)
    }
  }
  for (const stars of document.querySelectorAll('[role="img"][aria-label]:not(img, svg)')) {
    const words = stars.getAttribute('aria-label')!
    // One drawing alone may be a chart.
    const isDrawn =
      stars.querySelector('img') !== null || stars.querySelectorAll('svg').length === 1
    if (/\d/.test(words) && !stars.textContent!.trim() && !isDrawn) {
      stars.textContent = words
    }
  }
  keepStars(document)
}
