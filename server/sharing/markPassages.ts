import { parseLikeBrowser } from '../content/contentDom'
import { sanitiseContent } from '../content/sanitiseContent'
import type { Document } from '../library/documentTypes'

/** The text, harmless, with those highlights marked whose words still stand in it. */
export function markPassages(html: string, highlights: Document[]): string {
  const clean = sanitiseContent(html)
  if (highlights.length === 0) {
    return clean
  }
  const root = parseLikeBrowser(clean)
  const text = root.textContent ?? ''
  const signsOfText = findSigns(text)
  const passages = highlights
    .map((highlight) => findPassage(signsOfText, highlight))
    .filter((passage) => passage !== undefined)
  const allEdges = passages.flat()
  let end = 0
  for (const node of textsIn(root)) {
    const start = end
    end += node.data.length
    const edges = allEdges.filter((edge) => edge > start && edge < end)
    const cuts = [...new Set([start, ...edges, end])].sort((a, b) => a - b)
    const pieces = cuts.slice(1).map((cut, index) => {
      const piece = text.slice(cuts[index], cut)
      // A mark around the blanks between the rows of a table would leave the table.
      if (!piece.trim() || !passages.some(([from, to]) => from < cut && to >= cut)) {
        return piece
      }
      const mark = node.ownerDocument.createElement('mark')
      mark.textContent = piece
      return mark
    })
    if (pieces.some((piece) => typeof piece !== 'string')) {
      node.replaceWith(...pieces)
    }
  }
  const box = root.ownerDocument.createElement('div')
  box.appendChild(root)
  return sanitiseContent(box.innerHTML)
}

/**
 * What was selected may have other blanks, and other hyphens where a line of a PDF ended. Of equal passages, the
 * nearest to its place counts.
 */
function findPassage(
  { signs, places }: ReturnType<typeof findSigns>,
  { content = '', offset = 0 }: Document,
): [number, number] | undefined {
  const wanted = findSigns(content).signs
  const found: [number, number][] = []
  let at = wanted ? signs.indexOf(wanted) : -1
  while (at >= 0) {
    const end = at + wanted.length
    found.push([places[at]!, places[end - 1]! + 1])
    at = signs.indexOf(wanted, end)
  }
  return found.sort(([a], [b]) => Math.abs(a - offset) - Math.abs(b - offset))[0]
}

/** With the place of each in the text. */
function findSigns(text: string): { signs: string; places: number[] } {
  const found = [...text.matchAll(/[^\s\u00ad\u2010-]/g)]
  return { signs: found.join(''), places: found.map(({ index }) => index) }
}

function textsIn(node: Node): Text[] {
  return node.nodeType === node.TEXT_NODE
    ? [node as Text]
    : [...node.childNodes].flatMap((child) => textsIn(child))
}
