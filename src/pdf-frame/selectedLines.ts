import { type Box, getBounds } from '#/foundations/documents/pdfBoxes'
import { endPdfLine } from '#/foundations/text/endPdfLine'

/** A PDF knows pieces of text at places; a reader selected lines of words. */

export interface Run {
  box: Box
  /** Written up or down the page. */
  isSideways: boolean
}

/** In heights of the line: wider than a stretched space, narrower than what parts the cells of a table. */
const WIDEST_GAP = 1.5

export function joinIntoLines(runs: Run[]): Box[] {
  const lines: Box[] = []
  for (const { box, isSideways } of runs) {
    const line = lines.at(-1)
    if (line && continues(line, box, isSideways)) {
      lines[lines.length - 1] = getBounds([line, box])
    } else {
      lines.push(box)
    }
  }
  return lines
}

function continues(line: Box, box: Box, isSideways: boolean): boolean {
  const [along, across] = isSideways ? [1, 0] : [0, 1]
  const overlap = (axis: number) =>
    Math.min(line[axis + 2]!, box[axis + 2]!) - Math.max(line[axis]!, box[axis]!)
  const height = Math.min(line[across + 2]! - line[across]!, box[across + 2]! - box[across]!)
  return overlap(across) > height / 2 && -overlap(along) < height * WIDEST_GAP
}

/** Top left, top right, bottom left, bottom right: the order in which PDF and XFDF want them. */
export const getCorners = ([left, bottom, right, top]: Box): number[] =>
  [
    [left, top],
    [right, top],
    [left, bottom],
    [right, bottom],
  ].flat()

const LIGATURES = /[\ufb00-\ufb06]/g

export const cleanText = (text: string, compounds: Set<string>): string =>
  text
    .replace(LIGATURES, (ligature) => ligature.normalize('NFKC'))
    .split(/ *\n\s*/)
    .map((line, index, lines) => endPdfLine(line, lines[index + 1] ?? '', compounds))
    .join('')
    .replace(/\s+/g, ' ')
    .replace(/[\p{Cc}\u00ad]/gu, '')
    .trim()
