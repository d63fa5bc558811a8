/*
 * Runs whole pages through extractArticle and compares the resulting HTML to the letter. The cases
 * go from boxes for code that hold poems or a letter, through poems whose lines are boxes of their
 * own, to code that must stay as it is. Each page begins with the same plain paragraph, so each
 * expected text does too.
 */
import { expect, test } from 'vitest'
import { extractArticle } from './extractArticle'

const BEFORE = `<p>${'Nobody knows who wrote what stood in the log of the keeper. '.repeat(3).trim()}</p>`

/**
 * A page that yields no article throws here, which fails its case.
 */
const extract = (body: string) =>
  extractArticle(`<title>Lamps</title>${BEFORE}${body}`, 'https://a.example/1')!.html

/**
 * The second indent lies inside the italics, so it is kept only if the search for indents goes
 * into elements as well.
 */
const POEM = 'The tide went out\n  and took <i>the oars,\n  the</i> tide came in.\n\nNobody saw it.'
const SHOWN =
  '<p>The tide went out<br>\u00a0\u00a0and took <i>the oars,<br>\u00a0\u00a0the</i> tide came in.</p><p>Nobody saw it.</p>'
const LETTER =
  'Dear Sir,\nthe lamp that you have promised us in November has not arrived. Please send it.'

test.each([
  ["a blog's poem", `<pre class="wp-block-verse">${POEM}</pre>`, SHOWN],
  [
    'a poem whose lines an editor ends',
    `<pre class="wp-block-verse">${POEM.replaceAll('\n', '<br>')}</pre>`,
    SHOWN,
  ],
  ["a newsletter's poem", `<div class="preformatted-block"><pre>${POEM}</pre></div>`, SHOWN],
  [
    'a letter',
    `<pre class="wp-block-preformatted">${LETTER}</pre>`,
    `<blockquote>${LETTER.replace('\n', '<br>')}</blockquote>`,
  ],
])('%s in a box for code is text with lines of its own', (_, body, html) => {
  // The markup may write a no-break space as a number, while SHOWN holds the character itself.
  expect(extract(body).replaceAll('&#160;', '\u00a0')).toBe(BEFORE + html)
})

const STANZAS = '<p>Grey the water<br>grey the <i>gull</i></p><p>And then the rain<br>and then</p>'

// The last two must not be joined: "poem-card" passes as the name of a poem, but its spans hold no
// line ends, and "universe" is no such name.
test.each([
  [
    '<div class="poetry"><div class="stanza"><div class="verse indent0">Grey the water</div><div>grey the <i>gull</i></div></div><div class="stanza"><div>And then the rain</div> <div>and then</div></div></div>',
    STANZAS,
  ],
  [
    '<div class="poem"><div class="stanza"><span class="i0">Grey the water<br></span><span>grey the <i>gull<br></i></span></div><div class="stanza"><span>And then the rain<br></span><span>and then</span></div></div>',
    STANZAS,
  ],
  [
    '<div class="poem-body"><div>Grey the water<br></div><div>grey the <i>gull</i></div><br><div>And then the rain</div><div>and then</div></div>',
    STANZAS,
  ],
  [`<div class="poem">${STANZAS}</div>`, STANZAS],
  [
    '<div class="text-lg poem-card"><span>200</span> <span>g</span> <span>flour</span></div>',
    '<p><span>200</span> <span>g</span> <span>flour</span></p>',
  ],
  [
    '<div class="universe"><div>Grey the water</div><div>grey the gull</div></div>',
    '<p>Grey the water</p><p>grey the gull</p>',
  ],
])('the lines of a poem stand together, and its stanzas apart: %s', (poem, shown) => {
  expect(extract(poem)).toBe(BEFORE + shown)
})

// The first three have a line that starts as code does: "#", "lamp: " or "(". The last is the
// letter from above, which one row of chords with a wide gap turns back into code.
test.each([
  [
    'a command',
    '# This takes the newest lamp from the archive and installs it.\nsudo install lamp',
  ],
  [
    'a message',
    'lamp: connection to the lamp failed: No such file or directory. Is it lit at all?',
  ],
  ['a program', '(define (lamp? x) (and (lit? x) (burning? x) (not (broken? x)) (not (cold? x))))'],
  ['a song with its chords', `G          D\n${LETTER}`],
])('%s stays code', (_, text) => {
  const code = `<pre class="wp-block-preformatted">${text}</pre>`
  expect(extract(code)).toBe(`${BEFORE}<pre>${text}</pre>`)
})
