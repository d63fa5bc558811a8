import { SEVERAL_NOTES, writeMathInLine } from '../../src/foundations/text/mathInLine'
import { parseFragment } from './contentDom'

const BRACKET = /[[(（〔〈《【]\s*$/

/** What a raised or lowered text or a formula says in a line, and what stands before it. */
export function writeElement(element: Element) {
  const plain = element.textContent!
  const { parentElement: parent } = element
  const whole = parent?.localName === 'a' && parent.textContent === plain ? parent : element
  const written = writeMathInLine(plain, whole.outerHTML)
  const isLinked =
    whole !== element || element.querySelector('a') !== null || SEVERAL_NOTES.test(plain.trim())
  return {
    plain: plain.trim(),
    written,
    isNote:
      isLinked && element.localName === 'sup' && /^\(?(?:\d.*|[a-z]\)?)$/is.test(plain.trim()),
    before: whole.previousSibling?.textContent ?? '',
  }
}

/**
 * The HTML with words that keep their sense in a plain text, which would say 109 for 10⁹, m4 for m/4, and 19873 for
 * a note on 1987. Small readings above characters come in brackets, unless the page has some.
 */
export function writeInLine(html: string): string {
  if (!/<(?:su[bp]|math|rt)\b/i.test(html)) {
    return html
  }
  const root = parseFragment(html)
  for (const element of root.querySelectorAll('sup, sub, math')) {
    const { plain, written, isNote, before } = writeElement(element)
    const gap = /\d$/.test(before) && /^\d/.test(written) ? ' ' : ''
    element.textContent = isNote && !BRACKET.test(before) ? `[${plain}]` : gap + written
  }
  for (const reading of root.querySelectorAll('rt')) {
    const words = reading.textContent!.trim()
    if (words && !BRACKET.test(reading.previousSibling?.textContent ?? '')) {
      reading.textContent = `(${words})`
    }
  }
  return root.innerHTML
}
