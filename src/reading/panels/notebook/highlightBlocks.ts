import { Parser } from 'htmlparser2'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { BLOCK_TAGS } from '#/foundations/text/blockTags'
import { writePassage } from '#/foundations/text/writePassage'
import { writeTables } from '#/foundations/text/writeTables'
import { qvSanitizeHtml } from '#/reading-page/sanitizer'

export type HighlightBlock = { text: string } | { imageUrl: string }

type HighlightContent = Pick<Highlight, 'content' | 'html' | 'markdown' | 'source_specific_data'>

/** What the notebook shows of a highlight: its paragraphs and pictures in their order. */
export function getHighlightBlocks(
  { content, html = '', markdown = '', source_specific_data }: Partial<HighlightContent>,
  category: Document['category'],
): HighlightBlock[] {
  if (markdown.includes('<img') && source_specific_data?.pdf_highlight?.['ombrel_file_id']) {
    // A part of a PDF page, as a picture.
    return readBlocks(qvSanitizeHtml(markdown, category)).filter((block) => 'imageUrl' in block)
  }
  if (html.includes('data-qv-start=')) {
    // Spans of a transcript, timed word by word.
    const words = readBlocks(qvSanitizeHtml(html, category), { endsBlock: () => true })
    return toTextBlock(words.map((block) => ('text' in block ? block.text : '')).join(' '))
  }
  // Some clients store a PDF's plain text as HTML, too.
  return html.includes('<img') && html !== content
    ? writeInLine(readBlocks(qvSanitizeHtml(html, category)), html)
    : toTextBlock(getReadableText({ content, html, markdown }))
}

/** All at once, as it needs the words before a number. */
function writeInLine(blocks: HighlightBlock[], html: string): HighlightBlock[] {
  const texts = blocks.map((block) => ('text' in block ? block.text : ''))
  const text = texts.join('\u2029')
  const written = writePassage(text, html).split('\u2029')
  return blocks
    .map((block, at) => ('text' in block ? { text: written[at]! } : block))
    .filter((block) => !('text' in block) || block.text.trim())
}

interface StoredText {
  content?: string | null
  html?: string | null
  markdown?: string | null
}

const BLOCK_OR_LINE = /<(?:p|li|t[dh]|br|div)\b/
const withoutSpace = (text: string) => text.replace(/\s/g, '')

/**
 * In the stored text, cells, items and paragraphs run together where the page had no space between, and
 * sentences break where their source does.
 */
export function getReadableText(highlight: StoredText): string {
  const html = highlight.html ?? ''
  return writeTables(writePassage(getTextInLines(highlight), html), html)
}

function getTextInLines({ content, html, markdown }: StoredText): string {
  const text = content ?? ''
  const blocks = readBlocks(html ?? '', { keepsBlankLines: true })
  const lines = blocks.flatMap((block) => ('text' in block ? block.text : []))
  const isSameText = withoutSpace(lines.join('')) === withoutSpace(text)
  const runsTogether = lines.some((line, at) => at > 0 && text.includes(lines[at - 1] + line))
  // Without paragraphs it may be code that was cut out of its block.
  if (isSameText && (runsTogether || BLOCK_OR_LINE.test(html ?? ''))) {
    return lines.join('\n')
  }
  // The Markdown has only those line breaks that the page shows.
  return markdown && !markdown.includes('\n') ? text.replace(/\s*\n\s*/g, ' ') : text
}

/** With the blanks around it, but not those that indent a line on the page, too. */
const SOURCE_LINE_BREAK = /[ \t\r]*\n[ \t\r\n]*/g

const toTextBlock = (text: string): HighlightBlock[] => (text.trim() ? [{ text: text.trim() }] : [])

/**
 * Reads HTML without a DOM. A picture in the middle of a paragraph comes after it. A blank line is an empty text:
 * in verse it tells paragraphs from lines.
 */
function readBlocks(
  html: string,
  { endsBlock = (tagName: string) => BLOCK_TAGS.has(tagName), keepsBlankLines = false } = {},
): HighlightBlock[] {
  const hasBlankLines = keepsBlankLines && html.includes('<br')
  const blocks: HighlightBlock[] = []
  let text = ''
  let pictures: HighlightBlock[] = []
  let isCode = false
  let lastTag = ''
  let isBehindBlankLine = false
  const endBlock = () => {
    if (text.trim()) {
      if (hasBlankLines && isBehindBlankLine && blocks.length > 0) {
        blocks.push({ text: '' })
      }
      isBehindBlankLine = false
      // A part of some code may have lost what says so, but not its indentation.
      const isLineOfCode = isCode || (/^(br|div)$/.test(lastTag) && /^( {2,}|\t+)\S/.test(text))
      const line = isLineOfCode
        ? text.replace(/^\s*\n/, '').trimEnd()
        : text
            .replace(SOURCE_LINE_BREAK, ' ')
            .replace(/^[ \t]+/, '')
            .trimEnd()
      blocks.push({ text: line })
    }
    blocks.push(...pictures)
    text = ''
    pictures = []
  }
  const onTag = (tagName: string) => {
    if (endsBlock(tagName)) {
      endBlock()
      lastTag = tagName
    }
  }
  const parser = new Parser({
    onopentag(tagName, { src }) {
      isBehindBlankLine ||= tagName === 'br' && lastTag === 'br' && !text.trim()
      onTag(tagName)
      isCode ||= tagName === 'pre'
      if (tagName === 'img' && src) {
        const place = text.trim() ? pictures : blocks
        place.push({ imageUrl: src })
      }
    },
    onclosetag(tagName) {
      onTag(tagName)
      isBehindBlankLine ||= tagName === 'p'
      isCode &&= tagName !== 'pre'
    },
    ontext(part) {
      text += part
    },
  })
  parser.end(html)
  endBlock()
  return blocks
}
