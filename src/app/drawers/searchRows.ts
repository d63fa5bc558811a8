import { holdsTyped } from '#/foundations/text/text'

/** The rows in whose texts the query stands, in their order; all of them for an empty query. */
export function searchRows<Row>(
  rows: Row[],
  query: string,
  getTexts: (row: Row) => (string | undefined)[],
): Row[] {
  return query === ''
    ? rows
    : rows.filter((row) => getTexts(row).some((text) => holdsTyped(text, query)))
}
