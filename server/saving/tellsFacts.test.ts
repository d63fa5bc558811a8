/*
 * Checks which texts count as facts: a price, a span of hours, or labels for both when and where.
 * The last test follows this into extractArticle, where such facts keep a box beside the text.
 */
import { parseHTML } from 'linkedom'
import { expect, test } from 'vitest'
import { extractArticle } from './extractArticle'
import { tellsFacts } from './tellsFacts'

const tells = (text: string) => tellsFacts(parseHTML(`<p>${text}</p>`).document.documentElement)

// "8 - 12 Uhr" has its sign only behind the second hour, which is enough. The labels count because
// each has a short element of its own.
test.each([
  '£4',
  '12 Kč',
  '10:00–17:00',
  '9 a.m. to noon',
  '9:00 AM - 5:00 PM',
  '8 - 12 Uhr',
  '8:30 Uhr bis 12 Uhr',
  'de 9h à 17h30',
  'de 9:00 a 14:00',
  '10時～18時',
  '<b>When:</b> Friday <b>Where:</b> Old Hall',
])('prices, hours and where something is are facts: %s', (text) => {
  expect(tells(text)).toBe(true)
})

// In "2024 à 10h00" the 24 would pass for an hour if no digit were forbidden before it.
test.each([
  '3 to 4 days',
  'chapters 10-16',
  '12 hours',
  'Posted 7:45 PM',
  '2024-03-01',
  'Publié le 4 mars 2024 à 10h00',
  'when we ask where it is',
])('other figures are none: %s', (text) => {
  expect(tells(text)).toBe(false)
})

test('what stands beside a text is kept where it tells when and where, however much it says', () => {
  const box =
    '<h2>Hours</h2><p>Monday to Friday<br>9:00 a.m. - 5:00 p.m.<br>Saturday<br>10 a.m. to noon</p><p><a href="/all">All libraries</a></p>'
  const text =
    '<p>The library lends books, films and tools to everybody who lives in the town.</p>'.repeat(3)
  const read = (box: string) =>
    extractArticle(
      `<title>Library</title><main><div><h1>Library</h1><article>${text}</article></div><aside class="sidebar-second" role="complementary"><div class="block">${box}</div></aside></main>`,
      'https://town.example/library',
    )?.html
  expect(read(box)).toContain('10 a.m. to noon')
  // Without figures no span of hours is left, though "a.m. to noon" still stands there.
  expect(read(box.replace(/\d+(:00)?/g, 'some'))).not.toContain('noon')
})
