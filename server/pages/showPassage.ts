import { html, raw } from 'hono/html'
import { hasBareLines } from '../content/hasBareLines'
import { sanitiseContent } from '../content/sanitiseContent'
import type { Document } from '../library/documentTypes'

/** A highlight was cut out of what held it: items out of their list, cells out of their table, code out of its block. */
export function showPassage(highlight: Document, source: ReturnType<typeof html> | '' = '') {
  const { content, html: markup, markdown } = highlight
  // Only the Markdown says that a step was the third.
  const number = markdown?.match(/^\d+(?=\. )/)?.[0]
  const passage = sanitiseContent(markup ?? '')
    .replace(/^<li.*/s, number ? '<ol>$&</ol>' : '<ul>$&</ul>')
    .replace(/^<ol\b[^>]*>/, number ? `<ol start="${number}">` : '$&')
    .replace(/^<t(?!able).*/s, '<table>$&</table>')
  return html`<blockquote dir="auto" class="${hasBareLines(highlight) ? 'lines' : ''}">${passage ? raw(passage) : content}${source}</blockquote>`
}
