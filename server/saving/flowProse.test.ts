/*
 * Feeds small pages through extractArticle and compares the resulting HTML, which pins when
 * preformatted text becomes paragraphs, when its lines stay apart and when the box is left alone.
 * The decisions are those of flowProse, so the samples are sized against its limits. Most are
 * repeated four times in a box, since text of 500 characters or fewer is not touched.
 */
import { expect, test } from 'vitest'
import { extractArticle } from './extractArticle'

/**
 * Some 214 characters, so two copies would be too short. The bold words run over a line end, which
 * must become a space inside them.
 */
const PARAGRAPH = `    (a) The Congress finds that lighthouses have guided vessels along
    the coasts since 1716, and that their keepers have served without
    regard to weather, season, or the <b>comfort of those who live
    there</b>.`
const FLOWN =
  '<p>(a) The Congress finds that lighthouses have guided vessels along the coasts since 1716, and that their keepers have served without regard to weather, season, or the <b>comfort of those who live there</b>.</p>'
/**
 * Two of its four pieces are words, under the 0.55 that a block of several lines needs.
 */
const PRICES = `Oil          12.40
Wicks         3.10`
/**
 * Four of its five pieces are words, so the deeper line after the colon is what marks a program.
 */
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

test('a letter is the text of its page, however many menus stand around it', () => {
  // By plain length, 3360 characters of menus would leave the letter a fifth of the page, far from
  // the 0.8 it needs.
  const menu =
    '<ul><li>By thread: <a href="/a">The lamps of the northern coast</a></li></ul>'.repeat(40)
  const letter = `<pre>${Array(4).fill(PARAGRAPH).join('\n\n')}</pre>`
  expect(extract(menu + letter + menu)).toContain(FLOWN.repeat(4))
})

test('a letter in an archive gets paragraphs, though the archive has boxes of its own and colours', () => {
  // The line break stands inside the span. Unless the closing tag moves before it, that tag counts
  // as a line of its own and adds a break.
  const quoted = '<span class="q">&gt; Are the lamps lit?\n</span>'
  const letter = ['From: Ann Lee\nTo: Ida Berg', quoted, ...Array(4).fill(PARAGRAPH)].join('\n\n')
  const overview = `<b>Thread overview:</b> 2 messages\n${'2026-11-22  0:11 Ann Lee, who has written this message\n'.repeat(9)}`
  const html = extract(`<pre>${letter}</pre><hr><pre>${overview}</pre>`)
  expect(html).toContain(`<p><span>&gt; Are the lamps lit?</span></p>${FLOWN.repeat(4)}`)
  expect(html).toContain('<pre><b>Thread overview:</b> 2 messages\n2026-11-22  0:11 Ann')
})

test('a manual with a box for each of its parts stays as it is', () => {
  // Each box has about a quarter of the prose, and none has a letter's fields, so neither way of
  // passing as text applies.
  const part = `<h2>OPTIONS</h2><pre>${Array(4).fill(PARAGRAPH).join('\n\n')}</pre>`
  expect(extract(part.repeat(4))).toContain(part)
})

test.each([
  [
    'a poem',
    [
      'The tide comes in at evening and the tide goes out at morning,',
      'And nobody can say for sure who gave the town its warning.',
      'I heard the bells, I saw the boats, and then the rain was falling.',
    ],
  ],
  [
    'a poem in a language whose nouns have capitals',
    [
      'Die Flut kommt abends in die Stadt und geht am Morgen wieder fort,',
      'Und Niemand weiß, wer einst die Glocken hing an diesen Ort.',
      'Ich sah die Boote, hörte sie, und dann den Regen auf dem Dach.',
    ],
  ],
  [
    'what several people say',
    [
      'Q: How long have you been here, and what has changed since the first day?',
      'A: Thirty years. The boats are larger, and the people are fewer, I say.',
      'MRS. LEE: The sea does not count people, and neither do I, to be honest.',
    ],
  ],
  [
    'the head of a letter',
    [
      'From: Ann Lee, Customs House, Harbour Town, Northern Coast',
      'Subject: The Lamps of the Northern Coast and their Keepers',
      'To: Everybody who lives on the Quay or works in the Harbour.',
    ],
  ],
  [
    'a song below its chords',
    [
      'Lights on the harbour wall, and nobody who hears the bells at night.',
      'C',
      'Carry me over the water, carry me home to you before it is light.',
    ],
  ],
])('%s keeps its lines', (_, lines) => {
  expect(extract(`<pre>${Array(4).fill(lines.join('\n')).join('\n\n')}</pre>`)).toBe(
    `<p>${lines.join('<br>')}</p>`.repeat(4),
  )
})

test('prose whose lines happen to begin with nouns runs on', () => {
  // Nine of the 25 words within the lines have capitals, so fullness decides: 68 characters and
  // "Hafen" exceed the width of 69, hence no verse. The German poem has room: 59 and 3 stay below
  // 66.
  const lines = [
    'Die Gemeinde hat im vergangenen Jahr beschlossen, die Mauer am alten',
    'Hafen zu erneuern. Das Vorhaben kostet zwei Millionen Euro, von denen',
    'Land und Bund die Hälfte übernehmen.',
  ]
  expect(extract(`<pre>${Array(4).fill(lines.join('\n')).join('\n\n')}</pre>`)).toBe(
    `<p>${lines.join(' ')}</p>`.repeat(4),
  )
})

test('paragraphs in a box for code are no code', () => {
  // Paragraphs are joined by blank lines before they are judged; run together, "wait.Nobody" would
  // show no sentence end.
  const chapter = '<p>Nobody on the quay would say for how long the ferry had to wait.</p>'.repeat(
    9,
  )
  expect(extract(`<pre>${chapter}</pre>`)).toBe(chapter)
})

// The licence has about a third of the page's text; the data fails by its lines of a lone bracket.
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
