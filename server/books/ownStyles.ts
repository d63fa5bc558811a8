import { createHash } from 'node:crypto'
import { DomUtils } from 'htmlparser2'
import { parseSheet } from '../content/parseSheet'
import type { Tag } from './markup'
import { LOOK } from './scopeBookStyles'
import type { Chapter } from './tidyChapter'

const PLACE = /^(position|top|right|bottom|left|inset|transform|z-index)/i
const PLACED = /position\s*:\s*(absolute|fixed)/i
/** It comes along with words from web pages, and would lie in stripes on the reader's own paper. */
const WHITE_PAPER = /^background(-color)?\s*:\s*(#fff(fff)?|white|rgba?\(255,\s*255,\s*255\b.*)$/i

/** Apps take away what elements say of their own look. The book's sheets can say it of a class. */
export function nameOwnStyles({ body, elementStyles }: Chapter): void {
  const names = new Map<string, string>()
  for (const { attribs } of DomUtils.find(DomUtils.isTag, body.children, true, Infinity) as Tag[]) {
    const { style, ...others } = attribs
    if (!style) {
      continue
    }
    if (!names.has(style)) {
      const look = readStyle(style)
      const name = look && `own-${createHash('sha256').update(look).digest('hex').slice(0, 10)}`
      names.set(style, name)
      if (name) {
        elementStyles.set(name, look)
      }
    }
    delete attribs['style']
    if (names.get(style)) {
      attribs['class'] = [others['class'], names.get(style)].filter(Boolean).join(' ')
    }
  }
}

function readStyle(style: string): string {
  const [rule] = parseSheet(`a{${style}}`).nodes
  const declarations = rule?.type === 'rule' ? rule.nodes.filter(({ type }) => type === 'decl') : []
  // Words that a program put at their places, each in a box of its own, flow here.
  const isKept = PLACED.test(style) ? LOOK : /^/
  return declarations
    .map(String)
    .filter((it) => isKept.test(it) && !PLACE.test(it) && !WHITE_PAPER.test(it))
    .join(';')
}

/** @param weight How many classes a selector must name to outweigh these rules. */
export const writeElementStyles = (styles: Map<string, string>, weight = 1): string =>
  [...styles].map(([name, look]) => `${`.${name}`.repeat(weight)}{${look}}`).join('\n')
