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
  const html = article!.html.replace(/\s*\n\s*/g, '\n')
  expect(html).toContain(
    'wrapped by hand, and it runs on in the next one. Give it a &lt;name&gt;.</p>',
  )
  expect(html).toContain('- first<br>- second')
  expect(html).toMatch(/<pre>\s*make all\nmake test<\/pre>/)
})
