/*
 * Checks how a plain text becomes a page: which lines run on, which keep their breaks, what is
 * code and what gives the title. Some tests call textToPage alone and compare its markup; the
 * first also sends the page through extractArticle, as a saved text would go.
 */
import { expect, test } from 'vitest'
import { extractArticle } from './extractArticle'
import { textToPage } from './textToPage'

const TEXT = `How to build it

This is a line that somebody has wrapped by hand, and it runs on
in the next one. Give it a <name>.

- first
- second

    make all
    make test
`

test('a plain text keeps its paragraphs, lists, code and angle brackets', () => {
  const article = extractArticle(textToPage(TEXT), 'https://a.example/how.txt')
  expect(article!.title).toBe('How to build it')
  // Blanks around line breaks go, so the indent of "make test" is not part of what is compared
  // below.
  const html = article!.html.replace(/\s*\n\s*/g, '\n')
  // The first line has 64 signs, more than the 55 from which a line counts as wrapped, so a blank
  // replaces its break.
  expect(html).toContain(
    'wrapped by hand, and it runs on in the next one. Give it a &lt;name&gt;.</p>',
  )
  expect(html).toContain('- first<br>- second')
  expect(html).toMatch(/<pre>\s*make all\nmake test<\/pre>/)
})

/**
 * At 70 signs this is long enough to run on, so each case below that uses it keeps its lines for
 * another reason.
 */
const PLACES = 'the harbour of the old town, the mill on the northern hill, the bridge'
const LONG_WORDS = 'Each paragraph of this letter is one line, however long it has become. '.repeat(
  2,
)

// In turn these are kept by equal counts of values, by a digit at the start of every line, by the
// sign "#", and by lines of more than 100 signs.
test.each([
  ['a table', [`2026,${PLACES}`, `2027,${PLACES}`]],
  ['a log', [`2026-12-28 ${PLACES} is open`, `2026-12-29 The gate is closed`]],
  ['a program', [`# ${PLACES}`, 'places = 3']],
  ['a letter without wrapped lines', [LONG_WORDS.trim(), `${LONG_WORDS}It ends here.`]],
])('%s keeps its lines', (_, lines) => {
  expect(textToPage(lines.join('\n'))).toContain(`<p>${lines.join('<br>')}</p>`)
})

test('what stands between marks for code stays as it is', () => {
  // Outside the marks the first line would run on and the empty one would split the block.
  const code = `npm install ${PLACES}\nnpm test\n\ngit pull\n`
  expect(textToPage(`Set it up:\n\n\`\`\`sh\n${code}\`\`\`\nIt runs.`)).toContain(
    `<p>Set it up:</p>\n<pre>${code}</pre>\n<p>It runs.</p>`,
  )
})

/**
 * The first sheet ends within a sentence, the manual's lines have widened blanks, and the code is
 * indented like the prose around it.
 */
const STANDARD = `
The Harbour School                                          A. Lee
Request for Comments: 9999                              March 2024

                    Frames for Slow Lines

Abstract

   Slow lines lose and change signs.  Whoever has lost the place needs a
   way to find the next message, and this must not depend on pauses that
   many senders make between two frames and others in the middle of one,

Lee                        Informational                  [Page 1]
\f
RFC 9999               Frames for Slow Lines            March 2024

   as a slow line does.

   o  Frames of type 1 say that a frame has come, and are sent within one
      second.

   if (type == 1)
       Send(line, frame);

Lee                        Informational                  [Page 2]
\f
RFC 9999               Frames for Slow Lines            March 2024

NAME
       Tide  comes  and goes, and whoever wants to sail looks for its hour in
       the table.

Lee                        Informational                  [Page 3]
`

test('a text for printers runs on over its lines and sheets, but for code', () => {
  const [head, body] = textToPage(STANDARD).split('</title>')
  // Both lines at the top have a wide gap, so the title comes from the block below them.
  expect(head).toBe('<title>Frames for Slow Lines')
  // "NAME" and "if (type == 1)" both stand above a line further in, but the closing bracket marks
  // the second as code.
  expect(body!.replace(/<article><pre>[\s\S]*?Abstract/, '')).toBe(
    `</p>
<p>Slow lines lose and change signs. Whoever has lost the place needs a way to find the next message, and this must not depend on pauses that many senders make between two frames and others in the middle of one, as a slow line does.</p>
<p>o Frames of type 1 say that a frame has come, and are sent within one second.</p>
<pre>   if (type == 1)
       Send(line, frame);</pre>
<p>NAME</p><p>Tide comes and goes, and whoever wants to sail looks for its hour in the table.</p></article>`,
  )
})

test('a text in sheets keeps its title, and last lines that count up', () => {
  // "Verse 1" and "Verse 2" stand right below other words and stay. "Page 1" and "Page 2" stand
  // alone after an empty line and go, as does the second "Songs".
  const sheets = ['First song\nVerse 1', 'Second song\nVerse 2']
  expect(textToPage(sheets.join('\n\f'))).toContain('Verse 1</p>\n<p>Second song<br>Verse 2</p>')
  const pages = [1, 2].map((it) => `Songs\n\nLa la ${it}.\n\nPage ${it}`)
  expect(textToPage(pages.join('\n\f'))).toBe(
    '<title>Songs</title><article><p>Songs</p>\n<p>La la 1.</p>\n<p>La la 2.</p></article>',
  )
})

test('a text that begins with prices is not called by the paragraph below them', () => {
  // Both price lines have gaps like the top of a standard, but the next block is a sentence and so
  // no title.
  const page = textToPage('Apples      3.20\nPears       2.80\n\nPrices hold until Friday.')
  expect(page).toContain('<title>Apples      3.20</title>')
})

test('a paragraph may begin with a wide blank, as in Chinese and Japanese', () => {
  // The wide blank becomes a line break, which leaves an empty line before each paragraph. Left in
  // place, it would count as an indent.
  const page = textToPage(
    'こころ\n\n\u3000私はその人を常に先生と呼んでいた。\n\u3000だからここでも先生と書く。\n',
  )
  expect(page).toContain(
    '<p>こころ</p>\n<p>私はその人を常に先生と呼んでいた。</p>\n<p>だからここでも先生と書く。</p>',
  )
})
