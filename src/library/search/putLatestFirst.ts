import { groupBy, mapValues, sortBy } from 'lodash-es'
import type { SearchResultRow } from '#/search/documentSearchEngine'

/** Of a page that was saved again, with another text, people look for what it says by now. */
export function putLatestFirst<Row extends Pick<SearchResultRow, 'url' | 'parsed_doc_id'>>(
  rows: Row[],
): Row[] {
  // A text is named by the time at which it was kept.
  const texts = mapValues(groupBy(rows, 'url'), (it) =>
    sortBy(it, ({ parsed_doc_id }) => Number(parsed_doc_id)),
  )
  return rows.map((row) => (row.url ? texts[row.url]!.pop()! : row))
}
