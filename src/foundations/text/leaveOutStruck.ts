import { DomUtils, parseDocument } from 'htmlparser2'
import { findSigns, removeMarks } from './findSigns'

type Node = ReturnType<typeof parseDocument>['children'][number]

interface Run {
  signs: string
  isStruck: boolean
}

export const STRUCK_TAGS = ['del', 's', 'strike']
const STRUCK_TAG = new RegExp(`<(?:${STRUCK_TAGS.join('|')})\\b`)

/** Whoever joins several blocks by this sign takes them apart again. */
const NO_PARTING = /[^\u2029]/g

/** So many signs behind struck words tell whether a text has them. */
const SIGNS_BEHIND = 24

/**
 * What a page has struck out no longer holds, and a plain text can't say so: it goes. The text may also be the HTML's
 * Markdown, or have been through here.
 */
export function leaveOutStruck(text: string, html: string): string {
  if (!STRUCK_TAG.test(html)) {
    return text
  }
  const { signs, places } = findSigns(text, html)
  const runs = joinRuns(parseDocument(html).children.flatMap((node) => readRuns(node, false)))
  let position = 0
  let copied = 0
  const pieces: string[] = []
  for (const [at, run] of runs.entries()) {
    const behind = runs[at + 1]?.signs.slice(0, SIGNS_BEHIND) ?? ''
    if (!run.isStruck) {
      const found = signs.indexOf(run.signs, position)
      position = found < 0 ? position : found + run.signs.length
    } else if (signs.startsWith(run.signs + behind, position)) {
      const start = places[position]!
      position += run.signs.length
      const end = places[position - 1]! + 1
      pieces.push(text.slice(copied, start) + text.slice(start, end).replace(NO_PARTING, ''))
      copied = end
    }
  }
  return [...pieces, text.slice(copied)].reduce(append)
}

function readRuns(node: Node, isStruck: boolean): Run[] {
  if (DomUtils.isText(node)) {
    return [{ signs: removeMarks(node.data), isStruck }]
  }
  if (!DomUtils.isTag(node)) {
    return []
  }
  // Changed lines of code say by their own signs what has gone.
  return node.name === 'pre'
    ? [{ signs: removeMarks(DomUtils.textContent(node)), isStruck }]
    : node.children.flatMap((child) => readRuns(child, isStruck || STRUCK_TAGS.includes(node.name)))
}

/** Struck and standing ones in turn. */
function joinRuns(runs: Run[]): Run[] {
  const joined: Run[] = []
  for (const run of runs.filter(({ signs }) => signs)) {
    const last = joined.at(-1)
    if (last?.isStruck === run.isStruck) {
      last.signs += run.signs
    } else {
      joined.push({ ...run })
    }
  }
  return joined
}

/** Of the blanks on both sides of what has gone, those before it are enough. */
const append = (text: string, more: string) =>
  text + (/(?:^|\s)$/.test(text) ? more.replace(/^[ \n]+/, '') : more)
