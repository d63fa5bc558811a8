import { LINK_END, PICTURE } from './markdownLinks'

/** A table or some code, found by its words. */
interface Block {
  /** The plain text of each cell, or of all. */
  parts: string[]
  /** Gets these as the text has them, with its marks. */
  write: (parts: string[]) => string
}

const PICTURES = new RegExp(PICTURE, 'g')
const LINKS = new RegExp(`\\[((?:[^[\\]]|\\[[^[\\]]*\\])*)${LINK_END}`, 'g')
/** Blanks, and what Markdown adds to the words. */
const MARKS = /[\s*`>•]/g
/** What the app has in place of some signs. */
const STAND_IN = '\uE000'

const signsOf = (text: string) =>
  text.replaceAll(STAND_IN, '').replace(PICTURES, '\uE001').replace(LINKS, '$1').replace(MARKS, '')

/** Writes blocks, in their order, in place of the lines that a text or its Markdown has for them. */
export function rewriteBlocks(text: string, blocks: Block[]): string {
  const lines = text.split('\n')
  let searched = 0
  for (const { parts, write } of blocks) {
    const signs = parts.map(signsOf)
    for (let start = searched; start < lines.length; start++) {
      const found = signsOf(lines[start]!) ? findParts(lines, start, signs) : undefined
      if (found) {
        lines.splice(start, found.end - start, write(found.parts))
        searched = start + 1
        break
      }
    }
  }
  return lines.join('\n')
}

/** If they begin at that line. */
function findParts(lines: string[], start: number, signs: string[]) {
  let end = start
  const parts: string[] = []
  for (const wanted of signs) {
    const first = end
    for (let found = ''; found !== wanted; found += signsOf(lines[end++]!)) {
      if (end === lines.length || !wanted.startsWith(found)) {
        return undefined
      }
    }
    while (lines[end]?.trim() && !signsOf(lines[end]!)) {
      end++
    }
    parts.push(lines.slice(first, end).join(' ').replace(/\s+/g, ' ').trim())
  }
  return { parts, end }
}
