import { DomUtils } from 'htmlparser2'
import { BREAKS } from '../listening/spokenParagraphs'
import { parseXhtml, type Tag, textOf } from './markup'
import { type Look, type MatchedRule, readLook, readRules } from './matchRules'
import { writeElementStyles } from './ownStyles'
import type { Chapter } from './tidyChapter'

export const PLACING = /^(display|float|position)$/
const IN_LINE = new Set('a b cite em font i q small span strong'.split(' '))
const ON_OWN_LINE = /^(block|list-item|table|flex|grid)$/
/** Large first letters and fractions stand in the middle of a line, whatever is in them. */
const BOXED = /left|right|absolute|inline-/

/**
 * In many books only a sheet ends the lines of a verse or a title. Highlights, search, the voice and the reader's own
 * look know nothing of it, and would join the last word of a line with the first of the next.
 */
export function endLines(
  { body, sheets, ownStyles, elementStyles }: Chapter,
  placingBySheet: Map<string, MatchedRule[]>,
): void {
  const rules = [
    ...sheets.flatMap((path) => placingBySheet.get(path) ?? []),
    ...readRules(ownStyles, PLACING),
    ...readRules(writeElementStyles(elementStyles), PLACING),
  ]
  const findLook = (tag: Tag): Look =>
    IN_LINE.has(tag.name) && textOf(tag).trim() ? readLook(tag, rules) : {}
  let hasWords = false
  /** What ended the line before, whose break is only written once there are further words. */
  let ended: Tag | undefined
  const startLine = () => {
    hasWords = false
    ended = undefined
  }
  const breakLine = () => {
    if (ended) {
      // Within it, a break adds no empty line to the book's own look.
      DomUtils.appendChild(ended, makeBreak())
      startLine()
    }
  }
  const visit = (parent: Tag, isBoxed: boolean) => {
    for (const node of [...parent.children]) {
      if (DomUtils.isText(node) && node.data.trim()) {
        breakLine()
        hasWords = true
      } else if (DomUtils.isTag(node) && BREAKS.has(node.name)) {
        startLine()
        if (node.name !== 'pre' || !textOf(node).trim().includes('\n')) {
          visit(node, false)
        }
        startLine()
      } else if (DomUtils.isTag(node)) {
        const look = isBoxed ? {} : findLook(node)
        const isInBox = isBoxed || BOXED.test(Object.values(look).join())
        const isLine = !isInBox && ON_OWN_LINE.test(look['display'] ?? '')
        if (isLine) {
          breakLine()
          if (hasWords) {
            DomUtils.prepend(node, makeBreak())
            startLine()
          }
        }
        visit(node, isInBox)
        if (isLine && hasWords) {
          ended = node
        }
      }
    }
  }
  visit(body, false)
}

const makeBreak = () => parseXhtml('<br>').children[0]!
