/*
 * Checks that texts with the same address trade places by age, while all other rows stay put.
 */
import { expect, test } from 'vitest'
import { putLatestFirst } from '#/library/search/putLatestFirst'

test('of the texts of one address, the latest stands where the first was found', () => {
  const row = (url: string | null, parsed_doc_id: string) => ({ url, parsed_doc_id })
  // The address with the ids 8, 10 and 9 holds the first, third and fifth place, which get 10, 9
  // and 8. Compared as strings, 10 would count as the oldest.
  const found = [
    row('/times', '8'),
    row(null, '1'),
    row('/times', '10'),
    row('/row', '4'),
    row('/times', '9'),
    row(null, '2'),
  ]
  expect(putLatestFirst(found).map((it) => it.parsed_doc_id)).toEqual([
    '10',
    '1',
    '9',
    '4',
    '8',
    '2',
  ])
})
