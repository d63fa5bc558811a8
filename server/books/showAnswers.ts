/*
 * Makes visible what a chapter's scripts would have opened. It gathers the scripts in click
 * handlers and links, takes from them the ids they quote and the siblings they step to, and then
 * changes the inline style of those elements. A chapter without such scripts is left as it is.
 */
import { DomUtils } from 'htmlparser2'
import { PLACING } from './endLines'
import type { Tag } from './markup'
import { type MatchedRule, readLook, readRules } from './matchRules'
import type { Chapter } from './tidyChapter'

const HIDING = /display\s*:\s*none[^;]*;?/gi
const OPENS_NEXT = /\bnext(Element)?Sibling\b|\.next\(/

/** Apps run no scripts of a book, and nothing else would ever open what these do, such as the answer to an exercise. */
export function showAnswers(
  { body, sheets, ownStyles }: Chapter,
  placingBySheet: Map<string, MatchedRule[]>,
): void {
  const tags = DomUtils.find(DomUtils.isTag, body.children, true, Infinity) as Tag[]
  const scripts = tags.flatMap((tag) => {
    const { onclick = '', href = '' } = tag.attribs
    const script = onclick + (/^\s*javascript:/i.test(href) ? href : '')
    return script ? [{ tag, script }] : []
  })
  if (scripts.length === 0) {
    return
  }
  // Splitting at quotes makes each piece a candidate: "show('a1')" gives "show(", "a1" and ")",
  // and only pieces that equal an element's id have an effect.
  const ids = new Set(scripts.flatMap(({ script }) => script.split(/['"]/)))
  const next = scripts.flatMap(({ tag, script }) =>
    OPENS_NEXT.test(script) ? DomUtils.nextElementSibling(tag) : null,
  )
  const rules = [
    ...sheets.flatMap((path) => placingBySheet.get(path) ?? []),
    ...readRules(ownStyles, PLACING),
  ]
  const isOpened = (tag: Tag) =>
    next.includes(tag) || (Boolean(tag.attribs['id']) && ids.has(tag.attribs['id']!))
  for (const tag of tags.filter(isOpened)) {
    const { style = '' } = tag.attribs
    delete tag.attribs['style']
    const isHidden = readLook(tag, rules)['display'] === 'none'
    // Removing the inline "display:none" can't undo a rule of a sheet. For that, "revert" brings
    // back the browser's own display for the element, block for a div and inline for a span.
    const shown = style.replace(HIDING, '') + (isHidden ? ';display:revert !important' : '')
    if (shown) {
      tag.attribs['style'] = shown
    }
  }
}
