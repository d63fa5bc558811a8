import { createHash } from 'node:crypto'
import { DomUtils } from 'htmlparser2'
import { parseSheet } from '../content/parseSheet'
import type { Tag } from './markup'
import { LOOK } from './scopeBookStyles'
import type { Chapter } from './tidyChapter'

const SIZE_OF_PICTURE = /^((min-|max-)?(width|height)|vertical-align)/i
const LOOK_OF_WORDS = new RegExp(`${LOOK.source}|^(vertical-align|display)`, 'i')
/** It comes along with words from web pages, and would lie in stripes on the reader's own paper. */
const WHITE_PAPER = /^background(-color)?\s*:\s*(#fff(fff)?|white|rgba?\(255,\s*255,\s*255\b.*)$/i

/**
 * Apps take away what elements say of their own look. The book's sheets can say it of a class, but for the room that words
 * have: programs write there how wide their own page was.
 */
export function nameOwnStyles({ body, elementStyles }: Chapter): void {
  const tags = DomUtils.find(DomUtils.isTag, body.children, true, Infinity) as Tag[]
  for (const { name: tag, attribs } of tags.filter((it) => it.attribs['style'])) {
    const look = readStyle(attribs['style']!, tag === 'img' ? SIZE_OF_PICTURE : LOOK_OF_WORDS)
    delete attribs['style']
    if (look) {
      const name = `own-${createHash('sha256').update(look).digest('hex').slice(0, 10)}`
      elementStyles.set(name, look)
      attribs['class'] = [attribs['class'], name].filter(Boolean).join(' ')
    }
  }
}

function readStyle(style: string, kept: RegExp): string {
  const [rule] = parseSheet(`a{${style}}`).nodes
  const declarations = rule?.type === 'rule' ? rule.nodes.filter(({ type }) => type === 'decl') : []
  return declarations
    .map(String)
    .filter((it) => kept.test(it) && !WHITE_PAPER.test(it))
    .join(';')
}

/** @param weight How many classes a selector must name to outweigh these rules. */
export const writeElementStyles = (styles: Map<string, string>, weight = 1): string =>
  [...styles].map(([name, look]) => `${`.${name}`.repeat(weight)}{${look}}`).join('\n')
