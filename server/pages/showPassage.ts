import { html, raw } from 'hono/html'
import { sanitiseContent } from '../content/sanitiseContent'
import type { Document } from '../library/documentTypes'

const TAG_OF_MORE_THAN_WORDS = /<(?!\/?(?:a|b|code|em|i|span|strong)\b)/

/** A highlight was cut out of what held it: items out of their list, cells out of their table, code out of its block. */
export function showPassage(
  { content, html: markup, markdown }: Document,
  source: ReturnType<typeof html> | '' = '',
) {
  const clean = sanitiseContent(markup ?? '')
  // Only the Markdown says that a step was the third.
  const number = markdown?.match(/^\d+(?=\. )/)?.[0]
  const passage = clean
    .replace(/^<li.*/s, number ? '<ol>$&</ol>' : '<ul>$&</ul>')
    .replace(/^<ol\b[^>]*>/, number ? `<ol start="${number}">` : '$&')
    .replace(/^<t(?!able).*/s, '<table>$&</table>')
  const hasBareLines = markdown?.includes('\n') && !TAG_OF_MORE_THAN_WORDS.test(clean)
  return html`<blockquote dir="auto" class="${hasBareLines ? 'lines' : ''}">${passage ? raw(passage) : content}${source}</blockquote>`
}
