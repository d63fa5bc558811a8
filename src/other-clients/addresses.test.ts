/*
 * Checks that the first segment of a path has to equal a lower-case plural of a category, so
 * "rsss" is found while the singular "article" is not.
 */
import { expect, test } from 'vitest'
import { getCategoryFromUrl, getCategoryUrlPlaceholder } from '#/other-clients/addresses'

test('library addresses may begin with a kind of document', () => {
  const paths = ['/articles/later', '/rsss', '/article/later', '/later', '']
  expect(paths.map(getCategoryFromUrl)).toEqual(['article', 'rss', undefined, undefined, undefined])
  expect(getCategoryUrlPlaceholder()).toMatch(/^:category\(articles\|emails\|.*\|videos\)$/)
})
