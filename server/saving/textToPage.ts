import { escapeHtml } from '../pages/escapeHtml'

/** Whoever wraps lines by hand fills them about so far. */
const WRAPPED_LINE = 55
/** Such lines are wrapped earlier. */
const CHINESE_END = /[\u3000-\u9fff\uff00-\uffef]$/
/** Longer ones are each a paragraph, or an entry of a log. */
const LONGEST_WRAPPED_LINE = 100

/**
 * A plain text as a page: wrapped lines run on, and what is laid out by blanks stays as it is. Chinese and Japanese
 * paragraphs begin with a wide blank.
 */
export function textToPage(text: string): string {
  const blocks = text
    .replace(/\r\n?|\f/g, '\n')
    .replace(/^\u3000+/gm, '\n')
    .split(/\n(?:[ \t]*\n)+/)
    .map((block) => block.trimEnd())
    .filter((block) => block.trim())
  const title = blocks[0]?.trim().split('\n')[0] ?? ''
  return `<title>${escapeHtml(title)}</title><article>${blocks.map(writeBlock).join('\n')}</article>`
}

function writeBlock(block: string): string {
  const lines = block.split('\n')
  if (lines.some((line) => /^\s|\S(?: {2,}|\t)\S/.test(line.replace(/([.!?]) {2}/g, '$1 ')))) {
    return `<pre>${escapeHtml(block)}</pre>`
  }
  const isWrapped = lines.every((line) => line.length <= LONGEST_WRAPPED_LINE) && !isTable(lines)
  const html = lines.map((line, index) => {
    const next = lines[index + 1]
    const runsOn =
      isWrapped &&
      line.length >= WRAPPED_LINE &&
      !CHINESE_END.test(line) &&
      next &&
      !/^([-*•]|\d+[.)])\s/.test(next)
    return escapeHtml(line) + (next === undefined ? '' : runsOn ? ' ' : '<br>')
  })
  return `<p>${html.join('')}</p>`
}

/** Each line has as many values, three at least, or begins with a date or number. */
function isTable(lines: string[]): boolean {
  const [count = 0, ...others] = lines.map((line) => line.split(/[,;|]/).length)
  const isAligned = count > 2 && others.every((it) => it === count)
  return lines.length > 1 && (isAligned || lines.every((line) => /^\W?\d/.test(line)))
}
