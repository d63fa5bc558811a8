const IN_TABLE_OF_FACTS = 'table:has(> * > tr > th) > * > tr > td table'
const LONGEST_NAME = 40
const LONGEST_CELL = 500

/**
 * Finds the timetables and lists of facts whose program made no cell a heading, and put a paragraph into each. To the
 * styles they would look like the columns that a newsletter is laid out with.
 */
export function markGrids(container: HTMLElement): void {
  const tables = container.querySelectorAll<HTMLTableElement>(
    '.document-content table:not(:has(table, h1, h2, h3))',
  )
  for (const table of tables) {
    if (
      table.matches(IN_TABLE_OF_FACTS) ||
      isGrid([...table.rows].map(({ cells }) => [...cells]))
    ) {
      table.setAttribute('data-qv-grid', 'true')
    }
  }
}

const getLength = (cell: Element): number => cell.textContent.trim().length

function isGrid(rows: Element[][]): boolean {
  const width = Math.max(...rows.map(({ length }) => length))
  const whole = rows.filter(({ length }) => length === width)
  const isNamed = whole[0]?.every(
    (cell) =>
      getLength(cell) > 0 && getLength(cell) < LONGEST_NAME && !cell.querySelector('a, img'),
  )
  return (
    width > 1 &&
    (isNamed ? whole.length > 1 : width > 2 && whole.length > 2) &&
    rows.flat().every((cell) => getLength(cell) < LONGEST_CELL) &&
    // An empty column only keeps others apart.
    whole[0]!.every((_, column) =>
      whole.some((row) => getLength(row[column]!) > 0 || row[column]!.querySelector('img')),
    )
  )
}
