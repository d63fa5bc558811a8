import { compile } from 'css-select'
import { parseSheet } from '../content/parseSheet'
import type { Tag } from './markup'
import type { Epub } from './openEpub'

export type Look = Record<string, string>

export interface MatchedRule {
  /** The class that the selector ends with, or else the element. */
  name: string
  matches: (tag: Tag) => boolean
  look: Look
}

const LAST_NAME = /([\w-]*)(?:\.([\w-]+))?[^\s>+~]*$/

/** By the path of each sheet: what its rules say of some properties. */
export function findRules({ archive, files }: Epub, names: RegExp): Map<string, MatchedRule[]> {
  const sheets = files.filter(({ type }) => type === 'STYLE')
  return new Map(
    sheets.map(({ filename }) => [filename, readRules(archive.textOf(filename), names)]),
  )
}

export function readRules(css: string, names: RegExp): MatchedRule[] {
  return parseSheet(css).nodes.flatMap((rule) => {
    const look: Look = {}
    if (rule.type === 'rule') {
      rule.walkDecls(names, ({ prop, value }) => {
        look[prop] = value
      })
    }
    return rule.type === 'rule' && Object.keys(look).length > 0
      ? rule.selectors.flatMap((selector) => readSelector(selector, look))
      : []
  })
}

function readSelector(selector: string, look: Look): MatchedRule[] {
  const [, element = '', word] = LAST_NAME.exec(selector) ?? []
  try {
    return [{ name: word ?? element, matches: compile<Tag, Tag>(selector), look }]
  } catch {
    // Such as what stands before an element, which is no part of the text.
    return []
  }
}

/** What the rules say of an element, each outweighing those before it. */
export function readLook(tag: Tag, rules: MatchedRule[]): Look {
  const names = [tag.name, ...(tag.attribs['class'] ?? '').split(/\s+/)]
  const matching = rules.filter(({ name, matches }) => names.includes(name) && matches(tag))
  return Object.assign({}, ...matching.map(({ look }) => look))
}
