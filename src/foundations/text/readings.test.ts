/*
 * Runs one table through bracketReadings: readings in ruby markup must end up in brackets behind
 * their character, while a text that has brackets already, or a reading without a character, comes
 * back unchanged.
 */
import { expect, test } from 'vitest'
import { bracketReadings } from '#/foundations/text/readings'

test.each([
  ['角かどが立つ。', '<ruby>角<rt>かど</rt></ruby>が立つ。', '角(かど)が立つ。'],
  ['東とう京きょう', '<ruby>東<rt>とう</rt>京<rt>きょう</rt></ruby>', '東(とう)京(きょう)'],
  ['東京とうきょう', '<rb>東</rb><rb>京</rb><rt>とう</rt><rt>きょう</rt>', '東京(とうきょう)'],
  ['見当(けんとう)', '見当<rp>(</rp><rt>けんとう</rt><rp>)</rp>', '見当(けんとう)'],
  ['**棹**さおさす', '<b>棹</b><rt>さお</rt>さす', '**棹**(さお)さす'],
  ['棹\n さお\nさす', '<ruby>棹\n <rt>さお</rt>\n</ruby>さす', '棹(さお)\nさす'],
  ['かどの角かど', 'かどの<ruby>角<rt>かど</rt></ruby>', 'かどの角(かど)'],
  ['かど', '<ruby><rt>かど</rt></ruby>', 'かど'],
])('%j, marked up as %j, is shown as %j', (text, html, shown) => {
  expect(bracketReadings(text, html)).toBe(shown)
})
