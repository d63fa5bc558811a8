import { escapeHtml } from '../pages/escapeHtml'

/** Whoever wraps lines by hand fills them about so far. */
const WRAPPED_LINE = 55
/** Such lines are wrapped earlier. */
const CHINESE_END = /[\u3000-\u9fff\uff00-\uffef]$/
/** Longer ones are each a paragraph, or an entry of a log. */
const LONGEST_WRAPPED_LINE = 100
/** What stands between two such marks is code, also over empty lines. */
const CODE = /^[ \t]*```[^`\n]*\n((?:(?![ \t]*```).*\n)*)[ \t]*```[ \t]*$/m
/** Of comments, quoted letters and headings. Each of their lines has its own. */
const LINE_SIGN = /^(?:[#;>%|+]|\/[/*]|--)/

/**
 * A plain text as a page: wrapped lines run on, and what is laid out by blanks stays as it is. Chinese and Japanese
 * paragraphs begin with a wide blank.
 */
export function textToPage(text: string): string {
  const parts = text
    .replace(/\r\n?|\f/g, '\n')
    .replace(/^\u3000+/gm, '\n')
    .split(CODE)
    .map((part, at) => (at % 2 ? [part] : splitBlocks(part)))
  const title = parts.flat()[0]?.trim().split('\n')[0] ?? ''
  const html = parts.flatMap((blocks, at) => blocks.map(at % 2 ? writeCode : writeBlock))
  return `<title>${escapeHtml(title)}</title><article>${html.join('\n')}</article>`
}

const splitBlocks = (text: string): string[] =>
  text
    .split(/(?:^|\n)(?:[ \t]*\n)+/)
    .map((block) => block.trimEnd())
    .filter((block) => block.trim())

const writeCode = (code: string): string => `<pre>${escapeHtml(code)}</pre>`

function writeBlock(block: string): string {
  const lines = block.split('\n')
  if (lines.some((line) => /^\s|\S(?: {2,}|\t)\S/.test(line.replace(/([.!?]) {2}/g, '$1 ')))) {
    return writeCode(block)
  }
  const isWrapped = lines.every((line) => line.length <= LONGEST_WRAPPED_LINE) && !isTable(lines)
  const html = lines.map((line, index) => {
    const next = lines[index + 1]
    const runsOn =
      isWrapped &&
      line.length >= WRAPPED_LINE &&
      !CHINESE_END.test(line) &&
      next &&
      !/^([-*•]|\d+[.)])\s/.test(next) &&
      ![line, next].some((it) => LINE_SIGN.test(it))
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
