import { range } from 'lodash-es'
import { type PageLine, removeRunningHeads } from '#/foundations/text/removeRunningHeads'
import { getPageView, getPdf } from '#/pdf-frame/viewer'

/** They show what repeats; reading the whole file takes seconds. */
const PAGES_AROUND = 4

interface Line extends PageLine {
  /** Where its pieces stand among all of their page. */
  places: number[]
}

/** What stands over and under the text of these pages: a sentence that goes on from one to the next has none of it. */
export async function findRunningHeads(pages: number[]): Promise<Set<Node>> {
  const first = Math.max(1, Math.min(...pages) - PAGES_AROUND)
  const last = Math.min(getPdf().numPages, Math.max(...pages) + PAGES_AROUND)
  // A damaged page has only no text to compare.
  const lines = await Promise.all(
    range(first, last + 1).map((page) => readLines(page).catch((): Line[] => [])),
  )
  const text = new Set(removeRunningHeads(lines).slice(1, -1).flat())
  return new Set(
    lines
      .flat()
      .filter((line) => !text.has(line))
      .flatMap(({ page, places }) => {
        const elements = getPageView(page)?.textLayer?.highlighter.textDivs ?? []
        return places.flatMap((place) => elements[place] ?? [])
      }),
  )
}

async function readLines(page: number): Promise<Line[]> {
  // As the viewer asks for it, so that the pieces are the same.
  const options = { includeMarkedContent: true, disableNormalization: true }
  const pdfPage = await getPdf().getPage(page)
  const { items } = await pdfPage.getTextContent(options)
  const lines: Line[] = []
  for (const [place, { str, transform, width }] of items.filter((it) => 'str' in it).entries()) {
    const [, , c, d, left, bottom] = transform
    const size = Math.hypot(c, d)
    const right = left + width
    const line = lines.at(-1)
    if (!str.trim()) {
      line?.places.push(place)
    } else if (line && Math.abs(line.bottom - bottom) < 2) {
      line.places.push(place)
      line.text += ` ${str}`
      line.isSpread ||= left - line.right > size * 2
      line.right = right
    } else {
      lines.push({ text: str, size, left, right, bottom, page, isSpread: false, places: [place] })
    }
  }
  return lines
}
