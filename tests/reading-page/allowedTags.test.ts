import { expect, test } from 'vitest'
import { Category } from '#/foundations/documents/documentEnums'
import { qvSanitizeHtml } from '#/reading-page/sanitizer'
import { getDefaultAllowedTags } from '#/reading-page/sanitizerRules'
import { sanitiseContent, tags } from '../../server/content/sanitiseContent'

test('app and server keep the same elements, or positions would not fit', () => {
  expect(getDefaultAllowedTags().sort()).toEqual([...tags].sort())
})

test('corrections and formulas keep their meaning, and a formula is said once', () => {
  const write = (annotation: string) =>
    `<del>10</del> <ins>12</ins><math display="block"><semantics><msup><mi>x</mi><mn>2</mn></msup>${annotation}</semantics></math>`
  const html = write('<annotation>x^2</annotation>')
  expect(qvSanitizeHtml(html, Category.Article)).toBe(write(''))
  expect(sanitiseContent(html)).toBe(write(''))
})
