import { getOpenDocument } from '#/content-frame/opening/openDocument'
import { Category } from '#/foundations/documents/documentEnums'

const IN_TABLE_OF_FACTS = 'table:has(> * > tr > th) > * > tr > td table'

/** The most letters that the name of a column and a cell of facts have. */
interface Longest {
  name: number
  cell: number
}

/**
 * Finds the timetables and lists of facts whose program made no cell a heading, and put a paragraph into each. To the
 * styles they would look like the columns that a newsletter is laid out with.
 */
export function markGrids(container: HTMLElement): void {
  const longest = findLongest(container)
  const tables = container.querySelectorAll<HTMLTableElement>(
    '.document-content table:not(:has(table, h1, h2, h3))',
  )
  for (const table of tables) {
    if (
      table.matches(IN_TABLE_OF_FACTS) ||
      isGrid(
        [...table.rows].map(({ cells }) => [...cells]),
        longest,
      )
    ) {
      table.setAttribute('data-qv-grid', 'true')
    }
  }
}

const getLength = (cell: Element): number => cell.textContent.trim().length

/**
 * Letters and posts come as they were laid out. Of a saved page, the server has left only real tables, such as a law
 * beside its draft, and those old pages that have all of their text in one cell.
 */
function findLongest(container: HTMLElement): Longest {
  const category = getOpenDocument()?.category
  return category === Category.Email || category === Category.RSS
    ? { name: 40, cell: 500 }
    : { name: 100, cell: Math.max(500, getLength(container) / 2) }
}

function isGrid(rows: Element[][], longest: Longest): boolean {
  const width = Math.max(...rows.map(({ length }) => length))
  const whole = rows.filter(({ length }) => length === width)
  const isNamed = whole[0]?.every(
    (cell) =>
      getLength(cell) > 0 && getLength(cell) < longest.name && !cell.querySelector('a, img'),
  )
  return (
    width > 1 &&
    (isNamed ? whole.length > 1 : width > 2 && whole.length > 2) &&
    rows.flat().every((cell) => getLength(cell) < longest.cell) &&
    // An empty column only keeps others apart.
    whole[0]!.every((_, column) =>
      whole.some((row) => getLength(row[column]!) > 0 || row[column]!.querySelector('img')),
    )
  )
}
