import { DomUtils, parseDocument } from 'htmlparser2'
import { leaveOutStruck } from './leaveOutStruck'
import { rewriteBlocks } from './rewriteBlocks'
import { writePassage } from './writePassage'

type Parent = ReturnType<typeof parseDocument> | Tag
type Tag = NonNullable<ReturnType<typeof DomUtils.findOne>>

const PICTURE_TAG = /<img\b(?:"[^"]*"|[^">])*>/g
const WIDEST_SPAN = 50

/**
 * A passage's text, and its Markdown, have a line for each cell of a table that isn't empty, so nobody could tell
 * the columns. Here the rows are written instead. The text has been through `writePassage`.
 */
export function writeTables(text: string, html: string, write = writeRows): string {
  if (!/<t[dh]\b/.test(html)) {
    return text
  }
  const tables = findTables(html.replace(PICTURE_TAG, text.includes('![') ? '![]()' : ''))
  return rewriteBlocks(
    text,
    tables.map((rows) => ({
      parts: rows.flat().map(readCell),
      write: (cells) => write(putInColumns(rows, cells)),
    })),
  )
}

const writeRows = (rows: string[][]): string => rows.map((row) => row.join(' | ').trim()).join('\n')

/** Those with several columns. A table that was cut may have lost what held its rows, and a row what held its cells. */
function findTables(html: string): Tag[][][] {
  const passage = parseDocument(html)
  return [passage, ...DomUtils.getElementsByTagName('table', passage)]
    .map(findRows)
    .filter(
      (rows) =>
        rows.some((row) => row.length > 1) &&
        DomUtils.getElementsByTagName('table', rows.flat()).length === 0,
    )
}

function findRows({ children }: Parent): Tag[][] {
  const tags = children.filter(DomUtils.isTag)
  const cells = tags.filter(({ name }) => name === 'td' || name === 'th')
  return cells.length > 0
    ? [cells]
    : tags.filter(({ name }) => name !== 'table').flatMap((tag) => findRows(tag))
}

function readCell(cell: Tag): string {
  const html = DomUtils.getInnerHTML(cell)
  const text = leaveOutStruck(DomUtils.textContent(cell), html)
  return text && writePassage(text, html)
}

function putInColumns(rows: Tag[][], cells: string[]): string[][] {
  const grid: string[][] = rows.map(() => [])
  let cellCount = 0
  for (const [y, row] of rows.entries()) {
    for (const { attribs } of row) {
      let x = 0
      while (grid[y]![x] !== undefined) {
        x++
      }
      const [width, height] = ['colspan', 'rowspan'].map((name) =>
        Math.min(Number(attribs[name]) || 1, WIDEST_SPAN),
      )
      for (const line of grid.slice(y, y + height!)) {
        for (let column = x; column < x + width!; column++) {
          line[column] = ''
        }
      }
      grid[y]![x] = cells[cellCount++]!
    }
  }
  const columnCount = Math.max(...grid.map(({ length }) => length))
  return grid.map((row, y) => {
    // Of its first row, a selection may have only the last cells.
    const missing = y === 0 ? columnCount - row.length : 0
    return Array.from({ length: columnCount }, (_, x) => row[x - missing] ?? '')
  })
}
