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
  const passages = highlights
    .map((highlight) => findPassage(text, highlight))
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

/** Blanks count differently in what was selected. Of equal passages, the nearest to its place counts. */
function findPassage(
  text: string,
  { content = '', offset = 0 }: Document,
): [number, number] | undefined {
  const words = content.match(/\S+/g)?.map((word) => word.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'))
  const found = words ? [...text.matchAll(new RegExp(words.join('\\s*'), 'g'))] : []
  const [nearest] = found.sort((a, b) => Math.abs(a.index - offset) - Math.abs(b.index - offset))
  return nearest && [nearest.index, nearest.index + nearest[0].length]
}

function textsIn(node: Node): Text[] {
  return node.nodeType === node.TEXT_NODE
    ? [node as Text]
    : [...node.childNodes].flatMap((child) => textsIn(child))
}
