/*
 * Runs made-up pages through the whole of extractArticle and looks in the saved HTML for words
 * that tell whether a box was kept. Each page puts the box under test between or below the same
 * long paragraphs, beside a header and a menu of the site's own. Lists, notes and pictures in the
 * text should stay, while related stories, share links, cards and forms should go.
 */
import { expect, test } from 'vitest'
import { extractArticle } from './extractArticle'

/**
 * Five times 124 characters make 620, so the text is longer than SHORT_TEXT.
 */
const prose =
  '<p>Whoever lives by the shore knows the tide without a clock, because the birds change their place and the boats begin to turn.</p>'.repeat(
    5,
  )
const linksTo = (site: string) =>
  `<ul><li><a href="${site}/1">A tide table</a></li><li><a href="${site}/2">A chart</a></li></ul>`
const list = linksTo('')
const block = (content: string) =>
  `<div class="block"><div class="rich-text">${content}</div></div>`

/**
 * The menu says "A menu" where the list says "A chart", so "A chart" can only come from the box
 * under test. Without an article, reading html throws, so no "left out" case passes on an empty
 * result.
 */
const extract = (text: string) =>
  extractArticle(
    `<title>Tides</title><header><p>${'News of the sea. '.repeat(9)}</p></header><div>${list.replace('chart', 'menu')}</div><article>${text}</article>`,
    'https://site.example/posts/one',
  )!.html

test.each([
  ['a list with its heading', `<div><h2>The best tools</h2>${list}</div>`, 'A chart'],
  ['a list with its sentence', `<div><div><p>We use:</p>${list}</div></div>`, 'A chart'],
  ['a note', '<div class="note">See <a href="/a">the newer text on tides</a>.</div>', 'See'],
  [
    'pictures',
    '<div><figure><img src="a.png"></figure><figure><img src="b.png"></figure></div>',
    'b.png',
  ],
])('%s between paragraphs: kept', (_, box, words) => {
  expect(extract(`${prose}${box}${prose}`)).toContain(words)
})

test.each([
  ['related articles', `<div class="related-articles"><h3>On the shore</h3>${list}</div>`],
  ['related articles without a name', `<div><h3>Read more</h3>${list}</div>`],
  ['ways to share', `<div class="share-bar">${list}</div>`],
  [
    'cards',
    '<div><a href="/1"><img src="a.png"><h3>A chart</h3></a><a href="/2">A storm</a></div>',
  ],
  ['a form', `<div>Find a table: <form><input></form>${list}</div>`],
])('%s between paragraphs: left out', (_, box) => {
  expect(extract(`${prose}${box}${prose}`)).not.toContain('A chart')
})

// The third address is on another host but names site.example in its query, and leadsAway looks
// for the host anywhere in a link.
test.each([
  ['https://other.example', true],
  ['https://site.example', false],
  ['https://other.example/share?page=https%3A%2F%2Fsite.example', false],
])('a box below the text with links to %s is kept: %s', (site, isKept) => {
  const sources = `<div><h2>Where to read on</h2>${linksTo(site)}</div>`
  expect(extract(`${prose}${sources}`).includes('A chart')).toBe(isKept)
})

test('a text whose parts have a box each is kept whole and in order', () => {
  const parts = ['<h2>First</h2>', '<h2>Tools</h2>', list, '<img src="a.png">', '<h2>Last</h2>']
  const html = extract(parts.map((part) => block(prose) + block(part)).join('') + block(prose))
  // "menu" is in the pattern so that the site's own list, if it slipped in, would add a match and
  // fail the test.
  expect(html.match(/First|Tools|A chart|a\.png|Last|menu/g)).toEqual([
    'First',
    'Tools',
    'A chart',
    'a.png',
    'Last',
  ])
})
