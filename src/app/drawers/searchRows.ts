/** The rows in whose texts the query stands, in their order; all of them for an empty query. */
export function searchRows<Row>(
  rows: Row[],
  query: string,
  getTexts: (row: Row) => (string | undefined)[],
): Row[] {
  const wanted = query.toLowerCase()
  return wanted === ''
    ? rows
    : rows.filter((row) => getTexts(row).some((text) => text?.toLowerCase().includes(wanted)))
}
