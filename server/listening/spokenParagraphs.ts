import { writeElement } from '../content/writeInLine'

/** The reading page numbers its paragraphs by the same rule. */
export const BREAKS = new Set(
  `address article aside blockquote br caption center dd details div dl dt figcaption figure footer
  h1 h2 h3 h4 h5 h6 header hgroup hr li main nav ol p pre section summary table td th tr ul`.split(
    /\s+/,
  ),
)
/** Stands for each sign that is left out; texts are read without theirs. */
const SILENCE = '\u2060'
const UNSPOKEN = new Set(['script', 'style', 'template', 'rt', 'rp'])

/** What is read aloud, in order: each run of text between the edges of blocks or line breaks. */
export function spokenParagraphsOf(root: Node): string[] {
  const paragraphs = ['']
  const visit = (parent: Node) => {
    for (let node = parent.firstChild; node; node = node.nextSibling) {
      const name = node.nodeName.toLowerCase()
      if (name === '#text') {
        paragraphs[paragraphs.length - 1] += node.nodeValue!.replaceAll(SILENCE, '')
      } else if (BREAKS.has(name)) {
        paragraphs.push('')
        visit(node)
        paragraphs.push('')
      } else if (name === 'sup' || name === 'sub') {
        paragraphs[paragraphs.length - 1] += raise(node as Element)
      } else if (!UNSPOKEN.has(name)) {
        visit(node)
      }
    }
  }
  visit(root)
  // The page counts also those that hold nothing but the number of a note.
  return paragraphs
    .filter((text) => text.trim())
    .map((text) => leaveOutNotes(text.replaceAll(SILENCE, ' ')))
}

/** Nobody wants to hear the numbers of notes, as in "1987.[3]" and "1987²", or the "TM" of "Name™". */
const leaveOutNotes = (text: string) =>
  text.replace(
    /(?<=\S)(?:(?:\[\d{1,3}\])+|[™℠®])|(?<=\b(?:1[5-9]|20)\d\d|\p{L}{4}|[.,;:!?”])[⁰¹²³⁴-⁹]+(?![⁰¹²³⁴-⁹/⁄])/gu,
    (signs) => ' '.repeat(signs.length),
  )

/** As long as on the page: 10⁹ is not 109, and a note on 1987 makes no later year of it. */
function raise(element: Element): string {
  const plain = element.textContent!.replaceAll(SILENCE, '')
  const { written, isNote } = writeElement(element)
  if (isNote) {
    return SILENCE.repeat(plain.length)
  }
  return /\d/.test(plain) && written.length === plain.length ? written : plain
}
