import { DomUtils, parseDocument } from 'htmlparser2'
import { writeMathInLine } from '../../src/foundations/text/mathInLine'
import { bracketReadings } from '../../src/foundations/text/readings'
import { rewriteBlocks } from '../../src/foundations/text/rewriteBlocks'
import { writeTables } from '../../src/foundations/text/writeTables'
import { hasBareLines } from '../content/hasBareLines'
import type { Document } from '../library/documentTypes'

const LINK = /(!?)\[((?:[^[\]]|\[[^[\]]*\])*)\]\(((?:[^\s()]|\([^\s()]*\))*)\)/g

/** A highlight's own Markdown is made for people. Here programs show it as the page does. */
export function writeMarkdown(highlight: Document, source: Document | undefined): string {
  const html = highlight.html ?? ''
  const text = highlight.markdown ?? highlight.content ?? ''
  if (html && hasBareLines(highlight) && !highlight.source_specific_data?.pdf_highlight) {
    return fence(readCode(html))
  }
  const links = mendLinks(bracketReadings(writeMathInLine(text, html), html), html, source)
  const code = DomUtils.getElementsByTagName('pre', parseDocument(html)).map((block) =>
    readCode(DomUtils.getInnerHTML(block)),
  )
  const fenced = rewriteBlocks(
    links,
    code.map((part) => ({ parts: [part], write: () => fence(part) })),
  )
  return writeTables(fenced, html, writeTable)
}

function mendLinks(markdown: string, html: string, source: Document | undefined): string {
  /** Nobody can open the address of a book's note. In the book itself it is only part of one. */
  const leadsIntoFile = (address: string) =>
    address.includes('/ombrel/document_raw_content/') ||
    (source?.category === 'epub' && !html.replaceAll('&amp;', '&').includes(`"${address}"`))
  return markdown.replace(LINK, (link, sign: string, words: string, address: string) => {
    if (sign && html.includes('<img')) {
      return link
    }
    // Behind an exclamation mark it would be a picture.
    return leadsIntoFile(address) ? sign + words : link.replace(/^!/, '\\!')
  })
}

const readCode = (html: string): string =>
  DomUtils.textContent(parseDocument(html.replace(/<br\b[^>]*>/g, '\n')))
    .replace(/^\s*\n/, '')
    .trimEnd()

function fence(code: string): string {
  const marks = '`'.repeat(Math.max(3, ...(code.match(/`+/g) ?? []).map((it) => it.length + 1)))
  return `${marks}\n${code}\n${marks}`
}

/** An empty line ends it, whatever a template writes behind it. */
function writeTable([head = [], ...rows]: string[][]): string {
  const lines = [head, head.map(() => '---'), ...rows].map(
    (row) => `| ${row.map((cell) => cell.replaceAll('|', '\\|')).join(' | ')} |`,
  )
  return `${lines.join('\n')}\n`
}
