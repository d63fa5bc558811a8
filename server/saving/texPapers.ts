import { renameElement } from './renameElement'
import { tidyLine } from './tidyLine'
import { findFirstLine, markLabelled } from './writeBeginnings'

/** Papers written with TeX and made into pages by a program, which gives names to all of their parts. */

/** Each name stands in the first line of its part, or behind the sign that TeX has for the next cell of a table. */
export const readWriters = (document: Document): string =>
  [...document.querySelectorAll('.ltx_personname')]
    .flatMap((it) => {
      const person = it.cloneNode(true) as Element
      for (const part of person.querySelectorAll('br, math, sup, .ltx_note')) {
        part.replaceWith(part.localName === 'br' ? '\n\n' : '')
      }
      return person.textContent!.split('&')
    })
    .map((it) => tidyLine(it.trim().replace(/[\s,*∗†‡]*(\n\s*\n.*)?$/s, '')))
    .filter(Boolean)
    .join(', ')

/**
 * Only styles part those who wrote a paper from one another, and hide the marks that its lists have of their own. Where
 * they work and who paid for it comes last: the names stand above the text.
 */
export function tidyPaper(document: Document): void {
  for (const part of document.querySelectorAll('.ltx_creator, .ltx_author_notes, .ltx_contact')) {
    renameElement(part, 'div').removeAttribute('class')
  }
  for (const part of document.querySelectorAll('.ltx_authors, h1 + .ltx_note_content')) {
    part.removeAttribute('class')
    part.parentElement!.append(part)
  }
  for (const mark of document.querySelectorAll(
    '.ltx_author_before, .ltx_eqn_cell[class*="_pad"]',
  )) {
    if (!mark.textContent!.trim()) {
      mark.remove()
    }
  }
  const items = [...document.querySelectorAll('li:has(> .ltx_tag_item)')]
  for (const list of new Set(items.map((it) => it.parentElement!))) {
    tidyMarks(list)
  }
  for (const code of document.querySelectorAll('.ltx_lstlisting:has(> .ltx_listingline)')) {
    tidyCode(code)
  }
}

/** Apps have dots and numbers for lists themselves. By others, such as "(a)", the text may call an item. */
function tidyMarks(list: Element): void {
  const marks = [...list.querySelectorAll(':scope > li > .ltx_tag_item')]
  const isUsual = marks.every((it) => /^([•–*·]|\d+\.)?$/.test(it.textContent!.trim()))
  for (const mark of marks) {
    const item = mark.parentElement!
    mark.remove()
    if (!isUsual) {
      const line = findFirstLine(item)
      // An item may begin with a list of its own, whose items have marks, too.
      const isOwn = line.closest('li') === item
      ;(isOwn ? line : item).prepend(mark, ' ')
    }
  }
  if (!isUsual) {
    markLabelled(list)
  } else if (Number.parseInt(marks[0]!.textContent!, 10) > 1) {
    // It goes on from an earlier one.
    list.setAttribute('start', marks[0]!.textContent!.replace(/\D/g, ''))
  }
}

/** Beside its lines there is a file of them. */
function tidyCode(code: Element): void {
  for (const space of code.querySelectorAll('.ltx_lst_space')) {
    space.textContent = space.textContent!.replaceAll('\u00a0', ' ')
  }
  const lines = [...code.querySelectorAll('.ltx_listingline')]
  for (const line of lines) {
    line.querySelector('.ltx_tag')?.remove()
    // The program has broken its own markup there.
    line.innerHTML = line.innerHTML.trim()
  }
  code.replaceChildren(...lines)
  renameElement(code, 'pre')
}
