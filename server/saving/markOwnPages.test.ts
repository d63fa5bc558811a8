/*
 * Puts small page bodies through extractArticle under a chosen address and looks for a link's
 * words in the HTML that comes back. The first table expects a link that leads on in the same text
 * to stay, the second expects links to other posts or results to be gone. The address and what
 * stands before the link decide together.
 */
import { expect, test } from 'vitest'
import { extractArticle } from './extractArticle'

/**
 * Each paragraph has 96 letters, enough for measureText to count it as prose. Five make 480, fewer
 * than the 600 that findEnds wants for each teaser, so a teaser with this text still counts as
 * part of a list.
 */
const prose =
  '<p>Whoever lives by the shore knows the tide without a clock, because the birds change their place.</p>'.repeat(
    5,
  )
const story = `<h1>Tides</h1><div>${prose}</div>`
const extract = (body: string, address: string) =>
  extractArticle(
    `<title>Tides</title><main><article>${body}</article></main>`,
    `https://site.example${address}`,
  )!.html

test.each([
  ['/a/the-long-tide/', '<nav class="pager">1 <a href="/a/the-long-tide/2/">Next page</a></nav>'],
  ['/a/the-long-tide/2/', '<nav>2 <a href="/a/the-long-tide/3/">Next page</a></nav>'],
  ['/a/tide', '<div class="pagination"><a href="?page=2">Next page</a></div>'],
  ['/a/tide026.html', '<div id="pager">1|<a href="tide026_2.html">Next page</a></div>'],
  ['/a/tide_page_2.htm', '<div class="nav"><a href="tide_page_3.htm">Next page</a></div>'],
  [
    '/a/tide',
    '<div class="toc"><ul><li>The moon</li><li><a href="/a/tide/seite-2">Next page: The sun</a></li></ul></div>',
  ],
])('a story in several pages leads to the next one: %s', (address, links) => {
  expect(extract(story + links, address)).toContain('Next page')
  // Here the links stand behind the article, and an empty second one follows them.
  expect(extract(`${story}</article>${links}<article>`, address)).toContain('Next page')
})

const teaser = `<div><h2><a href="/a/1">The moon</a></h2>${prose}</div>`

test.each([
  ['an older post', '/posts/12', `${story}<nav><a href="/posts/11">Older</a></nav>`],
  [
    'the post of the week before',
    '/a/weekly-tide-table-57',
    `${story}<div class="pager"><a href="/a/weekly-tide-table-56">Older</a></div>`,
  ],
  [
    'more posts',
    '/blog/',
    `<h1>Tides</h1>${teaser}${teaser}<nav><a href="/blog/page/2">Older</a></nav>`,
  ],
  [
    'more results',
    '/search?q=tide',
    `<h1>Tides</h1>${prose}<ul>${'<li><a href="/a/1">What the moon does to the sea</a></li>'.repeat(30)}</ul><nav><a href="/search?q=tide&amp;page=2">Older</a></nav>`,
  ],
])('links to %s are not the story', (_, address, body) => {
  expect(extract(body, address)).not.toContain('Older')
})
