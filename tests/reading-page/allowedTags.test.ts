/*
 * Compares the sanitizer of the app with that of the server. Both have to keep the same elements,
 * and the server's treatment of pictures, sizes and formulas is checked on short pieces of HTML.
 */
import { expect, test } from 'vitest'
import { Category } from '#/foundations/documents/documentEnums'
import { qvSanitizeHtml } from '#/reading-page/sanitizer'
import { getDefaultAllowedTags } from '#/reading-page/sanitizerRules'
import { sanitiseContent, tags } from '../../server/content/sanitiseContent'

test('app and server keep the same elements, or positions would not fit', () => {
  // Both lists are sorted, so order does not matter, but a tag missing on one side or listed twice
  // does.
  expect(getDefaultAllowedTags().sort()).toEqual([...tags].sort())
})

test('corrections and formulas keep their meaning, and a formula is said once', () => {
  // Builds input and expected output from one template, so the two differ in nothing but the
  // annotation, which repeats the formula as text.
  const write = (annotation: string) =>
    `<del>10</del> <ins>12</ins><math display="block"><semantics><msup><mi>x</mi><mn>2</mn></msup>${annotation}</semantics></math>`
  const html = write('<annotation>x^2</annotation>')
  expect(qvSanitizeHtml(html, Category.Article)).toBe(write(''))
  expect(sanitiseContent(html)).toBe(write(''))
})

// The second entry is what must remain. An SVG takes its size from the viewbox, so '0 0 24 20'
// gives 24 by 20; a size of its own wins over a viewbox of 512; with neither it becomes 32 by 32.
test.each([
  [
    '<img src="data:image/png;base64,AA" width="9" onload="run()" />',
    'src="data:image/png;base64,AA" width="9"',
  ],
  ['<a href="data:text/html,x">a</a><video src="data:text/html,x"></video>', undefined],
  ['<svg viewbox="0 0 24 20"></svg>', 'width="24" height="20"'],
  ['<svg viewbox="0 0 512 512" width="16" height="16"></svg>', 'width="16" height="16"'],
  ['<svg></svg>', 'width="32" height="32"'],
])('the server keeps pictures and their sizes, and nothing that could run: %s', (html, kept) => {
  const clean = sanitiseContent(html)
  // Where `kept` is undefined, the elements stay but must have lost their addresses.
  expect(clean).toContain(kept ?? '<a>a</a><video></video>')
  expect(clean).not.toContain('run()')
})
