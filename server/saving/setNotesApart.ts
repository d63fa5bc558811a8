import { renameElement } from './renameElement'

/**
 * On some pages notes stand in the middle of a sentence, and only styles put them beside it. Here each follows the
 * paragraph, the heading or the table that it belongs to.
 */
export function setNotesApart(document: Document): void {
  const numbered = document.querySelectorAll('span.sidenote')
  for (const [at, toggle] of document.querySelectorAll('label.sidenote-number').entries()) {
    const mark = document.createElement('sup')
    mark.textContent = String(at + 1)
    numbered[at]?.prepend(mark.cloneNode(true))
    toggle.replaceWith(mark)
  }
  const repeated = document.querySelectorAll(
    'label.margin-toggle, .ltx_note_content :is(.ltx_tag_note, .ltx_note_type)',
  )
  for (const part of repeated) {
    part.remove()
  }
  const notes = document.querySelectorAll('span:is(.sidenote, .marginnote, .ltx_note_content)')
  for (const note of [...notes].reverse()) {
    const block = note.closest('p, h1, h2, h3, h4, h5, h6') ?? note.closest('table')
    const mark = note.firstChild?.nodeName === 'SUP' ? (note.firstChild as Element) : undefined
    const words = note.textContent!.slice((mark?.textContent ?? '').length).trim()
    if (!words) {
      // Its mark leads to an earlier one.
      note.remove()
    } else if (block) {
      mark?.after(' ')
      block.after(renameElement(note, 'p'))
      if (block.localName === 'h1') {
        document.title = document.title.replace(words, '')
      }
      // What stands right below a heading needs none.
      if (block.localName !== 'p' && block.localName !== 'table') {
        block.querySelector('.ltx_note_mark')?.remove()
      }
    }
  }
}
