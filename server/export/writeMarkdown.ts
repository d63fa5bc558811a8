import { DomUtils, parseDocument } from 'htmlparser2'
import { rewriteBlocks } from '../../src/foundations/text/rewriteBlocks'
import { writePassage } from '../../src/foundations/text/writePassage'
import { writeTables } from '../../src/foundations/text/writeTables'
import { hasBareLines } from '../content/hasBareLines'
import type { Document } from '../library/documentTypes'
import { escapeSigns, writeEscapes } from './escapeSigns'

const LINK = /(!?)\[((?:[^[\]]|\[[^[\]]*\])*)\]\(((?:[^\s()]|\([^\s()]*\))*)\)/g
const ITEM_OR_QUOTATION = /^(?: {4}|- |>|\d+\. )/m

/** A highlight's own Markdown is made for people. Here programs show it as the page does. */
export function writeMarkdown(
  highlight: Document,
  source: Document | undefined,
  writeSigns = escapeSigns,
): string {
  const html = highlight.html ?? ''
  const content = highlight.content ?? ''
  const isOnPage = html && !highlight.source_specific_data?.pdf_highlight
  if (isOnPage && hasBareLines(highlight)) {
    return fence(readCode(html))
  }
  const plain = isOnPage ? DomUtils.textContent(parseDocument(html)) : content
  const links = mendLinks(writePassage(highlight.markdown ?? content, html), html, source)
  const code = DomUtils.getElementsByTagName('pre', parseDocument(html)).map((block) =>
    readCode(DomUtils.getInnerHTML(block)),
  )
  const fenced = rewriteBlocks(
    writeSigns(links, writePassage(plain, html)),
    code.map((part) => ({ parts: [part], write: () => fence(part) })),
  )
  const written = writeEscapes(writeTables(fenced, html, writeTable))
  // Like a table, these would take in what a template writes behind them.
  const lastParagraph = written.split(/\n\s*\n/).at(-1)!
  return ITEM_OR_QUOTATION.test(lastParagraph) ? `${written}\n` : written
}

function mendLinks(markdown: string, html: string, source: Document | undefined): string {
  /** Nobody can open the address of a book's note. In the book itself it is only part of one. */
  const leadsIntoFile = (address: string) =>
    address.includes('/ombrel/document_raw_content/') ||
    (source?.category === 'epub' && !html.replaceAll('&amp;', '&').includes(`"${address}"`))
  return markdown.replace(LINK, (link, sign: string, words: string, address: string) =>
    leadsIntoFile(address) && !(sign && html.includes('<img')) ? sign + words : link,
  )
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
