import { escapeHtml } from '../pages/escapeHtml'
import { joinSheets } from './joinSheets'
import { tidyLine } from './tidyLine'

/** Whoever wraps lines by hand fills them about so far. */
const WRAPPED_LINE = 55
/** Before a long word some end so early. */
const SHORTEST_WRAPPED_LINE = 40
/** Such lines are wrapped earlier. */
const CHINESE_END = /[\u3000-\u9fff\uff00-\uffef]$/
/** Longer ones are each a paragraph, or an entry of a log. */
const LONGEST_WRAPPED_LINE = 100
/** What stands between two such marks is code, also over empty lines. */
const CODE = /^[ \t]*```[^`\n]*\n((?:(?![ \t]*```).*\n)*)[ \t]*```[ \t]*$/m
const ITEM = /^(?:[-*•]|\d+[.)])\s/
/** Of comments, quoted letters and headings. Each of their lines has its own. */
const LINE_SIGN = /^(?:[#;>%|+]|\/[/*]|--)/
/** Before them an entry of a list has its sign or name. */
const SENTENCES = /^(?:\S+ {2,}|[-*•] )?["'(“]?[\p{Lu}\p{Lo}][\p{L}\d'’-]*,? [\s\S]*[.:!?]["')”]?$/u

/**
 * A plain text as a page: wrapped lines run on, and what is laid out by blanks stays as it is. Chinese and Japanese
 * paragraphs begin with a wide blank.
 */
export function textToPage(text: string): string {
  const parts = joinSheets(text.replace(/\r\n?/g, '\n'))
    .replace(/^\u3000+/gm, '\n')
    .split(CODE)
    .map((part, at) => (at % 2 ? [part] : splitBlocks(part)))
  const [first = '', second = first] = parts.flat()
  const [line = '', next = ''] = first.trim().split('\n')
  // Above a standard stands on the left who made it, and on the right when.
  const isStandard =
    [line, next].every((it) => /\S {3,}\S/.test(it)) && !SENTENCES.test(second.trim())
  const title = isStandard ? tidyLine(second) : line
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
  if (lines.some((line) => /^\s/.test(line) || hasGap(line))) {
    const [name = '', ...others] = lines
    // In manuals a heading, or the name of what is told of, stands right above. A function's would have code below.
    const isBelow =
      others.length > 0 &&
      name.search(/\S/) < others[0]!.search(/\S/) &&
      !/[):{]$/.test(name) &&
      isProse(others)
    return isProse(lines)
      ? writeProse(lines)
      : isBelow
        ? writeProse([name]) + writeProse(others)
        : writeCode(block)
  }
  const isWrapped = lines.every((line) => line.length <= LONGEST_WRAPPED_LINE) && !isTable(lines)
  const html = lines.map((line, index) => {
    const next = lines[index + 1]
    const runsOn =
      isWrapped &&
      line.length >= WRAPPED_LINE &&
      !CHINESE_END.test(line) &&
      next &&
      !ITEM.test(next) &&
      ![line, next].some((it) => LINE_SIGN.test(it))
    return escapeHtml(line) + (next === undefined ? '' : runsOn ? ' ' : '<br>')
  })
  return `<p>${html.join('')}</p>`
}

/** After a sentence there may be two blanks. */
export const hasGap = (line: string): boolean =>
  /\S(?: {2,}|\t)\S/.test(line.replace(/([.!?]["')]?) {2}/g, '$1 '))

/** Hyphens of this kind only part a word. */
const writeProse = (lines: string[]): string =>
  `<p>${escapeHtml(tidyLine(lines.join('\n').replace(/\u2010\n\s*/g, '')))}</p>`

/** Sentences that stand further in, in lines that only the column ends. */
function isProse(lines: string[]): boolean {
  const texts = lines.map((line) => line.trim())
  const [full, others] = [texts.slice(0, -1), texts.slice(1)]
  const gaps = [texts[0]!.replace(/^\S+ {2,}/, ''), ...others].map(hasGap)
  // Manuals widen the blanks until all lines end alike, but the last.
  const isJustified = new Set(lines.slice(0, -1).map((it) => it.length)).size === 1
  return (
    SENTENCES.test(texts.join('\n')) &&
    new Set(lines.slice(1).map((it) => it.search(/\S/))).size < 2 &&
    full.every((it) => it.length >= SHORTEST_WRAPPED_LINE) &&
    (full.length === 0 || full.some((it) => it.length >= WRAPPED_LINE)) &&
    !others.some((it) => ITEM.test(it) || LINE_SIGN.test(it)) &&
    (isJustified ? !gaps.at(-1) : !gaps.includes(true))
  )
}

/** Each line has as many values, three at least, or begins with a date or number. */
function isTable(lines: string[]): boolean {
  const [count = 0, ...others] = lines.map((line) => line.split(/[,;|]/).length)
  const isAligned = count > 2 && others.every((it) => it === count)
  return lines.length > 1 && (isAligned || lines.every((line) => /^\W?\d/.test(line)))
}
