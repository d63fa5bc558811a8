import { expect, test } from 'vitest'
import { extractArticle } from './extractArticle'

const PARAGRAPH = `    (a) The Congress finds that lighthouses have guided vessels along
    the coasts since 1716, and that their keepers have served without
    regard to weather, season, or the <b>comfort of those who live
    there</b>.`
const FLOWN =
  '<p>(a) The Congress finds that lighthouses have guided vessels along the coasts since 1716, and that their keepers have served without regard to weather, season, or the <b>comfort of those who live there</b>.</p>'
const PRICES = `Oil          12.40
Wicks         3.10`
const PROGRAM = `for lamp in lamps:
    light(lamp)`

const extract = (body: string) =>
  extractArticle(`<title>Lamps</title>${body}`, 'https://a.example/1')!.html

test('a page of typewritten prose gets paragraphs, but its tables and programs stay', () => {
  const text = [...Array(4).fill(PARAGRAPH), PRICES, PROGRAM, '    THE KEEPER\nYou are late.']
  expect(extract(`<pre>${text.join('\n\n')}</pre>`)).toBe(
    `${FLOWN.repeat(4)}<pre>${PRICES}</pre><pre>${PROGRAM}</pre><p>THE KEEPER<br>You are late.</p>`,
  )
})

test('a poem keeps its lines', () => {
  const lines = [
    'The tide comes in at evening and the tide goes out at morning,',
    'And nobody can say for sure who gave the town its warning.',
    'I heard the bells, I saw the boats, and then the rain was falling.',
  ]
  expect(extract(`<pre>${Array(4).fill(lines.join('\n')).join('\n\n')}</pre>`)).toBe(
    `<p>${lines.join('<br>')}</p>`.repeat(4),
  )
})

test('paragraphs in a box for code are no code', () => {
  const chapter = '<p>Nobody on the quay would say for how long the ferry had to wait.</p>'.repeat(
    9,
  )
  expect(extract(`<pre>${chapter}</pre>`)).toBe(chapter)
})

test.each([
  [
    'a licence below a longer text',
    `<p>${'Here is what one may do with the lamps. '.repeat(40)}</p>`,
    PARAGRAPH,
  ],
  ['data', '', `{\n  "Text": "${'Lamps have guided vessels along the coasts. '.repeat(9)}"\n}`],
])('%s stays as it is', (_, before, text) => {
  const code = `<pre>${Array(4).fill(text).join('\n\n')}</pre>`
  expect(extract(before + code)).toContain(code)
})
