import { isInline } from './measureText'
import { getLength } from './partsOfSite'
import { renameElement } from './renameElement'

/** Plugins for blogs show them where somebody touches the number right before. */
const NOTE_OF_NUMBER = 'span:is(.modern-footnotes-footnote__note, .footnote_tooltip)'

/** Some sites have it in a box with the words that it belongs to. */
const INNER_NOTE = '> [class*="sidenote"][class*="content"]'

/** A translation, say, which a page shows where somebody touches a word, in one box with it. */
const NOTE_OF_WORD =
  '[class*="tooltip"]:not(pre *, button *, :has(button)) > span:is([class*="tooltip"]:is([class*="text"], [class*="content"]), [role="tooltip"])'

const SHOWN = 'img, picture, svg, video, audio, iframe, object, embed, math'

/**
 * On some pages notes stand in the middle of a sentence, and only styles put them beside it. Here each follows the
 * paragraph, the heading, the table or the line that it belongs to.
 */
export function setNotesApart(document: Document): void {
  bracketNotesOfWords(document)
  const numbered = document.querySelectorAll('span.sidenote')
  for (const [at, toggle] of document.querySelectorAll('label.sidenote-number').entries()) {
    const mark = document.createElement('sup')
    mark.textContent = String(at + 1)
    numbered[at]?.prepend(mark.cloneNode(true))
    toggle.replaceWith(mark)
  }
  // Papers for the web leave numbers to their script.
  for (const [at, note] of document.querySelectorAll('d-footnote').entries()) {
    const mark = document.createElement('sup')
    mark.textContent = String(at + 1)
    note.before(mark)
    note.prepend(mark.cloneNode(true))
  }
  const repeated = document.querySelectorAll(
    'label.margin-toggle, .ltx_note_content :is(.ltx_tag_note, .ltx_note_type), :has(.footnote_plugin_text) .footnote_tooltip',
  )
  for (const part of repeated) {
    part.remove()
  }
  for (const note of document.querySelectorAll(NOTE_OF_NUMBER)) {
    const mark = document.createElement('sup')
    mark.textContent = note.previousElementSibling?.textContent ?? ''
    note.prepend(mark)
  }
  const notes = document.querySelectorAll(
    `span:is(.sidenote:not(:has(${INNER_NOTE})), .marginnote, .ltx_note_content), span.sidenote ${INNER_NOTE}, ${NOTE_OF_NUMBER}, d-footnote`,
  )
  for (const note of [...notes].reverse()) {
    const block =
      note.closest('p, h1, h2, h3, h4, h5, h6') ?? note.closest('table, li, dd') ?? findBox(note)
    const mark = note.firstChild?.nodeName === 'SUP' ? (note.firstChild as Element) : undefined
    const words = note.textContent!.slice((mark?.textContent ?? '').length).trim()
    if (!words && !note.querySelector(SHOWN)) {
      // Its mark leads to an earlier one.
      note.remove()
    } else if (block.localName !== 'figure') {
      mark?.after(' ')
      const apart = renameElement(note, 'p')
      const end = block.matches('p, h1, h2, h3, h4, h5, h6, table') ? block : findEnd(apart, block)
      if (end !== apart) {
        end.after(apart)
      }
      if (block.localName === 'h1') {
        document.title = document.title.replace(words, '')
      }
      // What stands right below a heading needs none.
      if (/^h\d/.test(block.localName)) {
        block.querySelector('.ltx_note_mark')?.remove()
      }
    }
  }
}

function bracketNotesOfWords(document: Document): void {
  for (const note of document.querySelectorAll(NOTE_OF_WORD)) {
    const box = note.parentElement!
    const isInLine = [box, ...box.querySelectorAll('*')].every(isInline)
    if (isInLine && getLength(note) > 0 && getLength(box) > getLength(note)) {
      box.append(note)
      note.prepend(' (')
      note.append(')')
    }
  }
}

const findBox = ({ parentElement: box }: Element): Element =>
  isInline(box!) ? findBox(box!) : box!

/** Of the line in a box, which no button ends. */
function findEnd(part: Element, box: Element): ChildNode {
  let end: ChildNode = [...box.children].find((it) => it.contains(part))!
  while (end.nextSibling && (isInline(end.nextSibling) || isControl(end.nextSibling))) {
    end = end.nextSibling
  }
  return end
}

const isControl = ({ nodeName }: Node): boolean => /^(BUTTON|INPUT)$/.test(nodeName)
