import { DomUtils } from 'htmlparser2'
import { parseSheet } from '../content/parseSheet'
import { findAll, hasWord, parseXhtml, type Tag, textOf } from './markup'
import type { Epub } from './openEpub'
import type { Chapter } from './tidyChapter'

/** The element for it, by the class that a style sheet raises or lowers. */
type Raised = Map<string, 'sup' | 'sub'>

const CLASS = /^[\w-]*\.([\w-]+)$/
/** A link to a note can also be a word of the text. */
const NOTE_SIGN = /^[^\p{L}\p{N}]*(\d+|[a-z]|[ivxl]+)?[^\p{L}\p{N}]*$/iu

/** By the path of each sheet: a book can be made of several, whose classes say different things. */
export function findRaised({ archive, files }: Epub): Map<string, Raised> {
  const sheets = files.filter(({ type }) => type === 'STYLE')
  return new Map(sheets.map(({ filename }) => [filename, readRaised(archive.textOf(filename))]))
}

function readRaised(css: string): Raised {
  const raised: Raised = new Map()
  parseSheet(css).walkDecls('vertical-align', ({ parent, value }) => {
    const name = /^(super|sub)\b/.exec(value)?.[1]
    for (const selector of name && parent?.type === 'rule' ? parent.selectors : []) {
      const word = CLASS.exec(selector.trim())?.[1]
      if (word) {
        raised.set(word, name === 'sub' ? 'sub' : 'sup')
      }
    }
  })
  return raised
}

/** Highlights, the voice and exports know a raised sign by its element: else 1811¹ is 18111, and 10⁹ is 109. */
export function raiseSigns({ body, sheets }: Chapter, raisedBySheet: Map<string, Raised>): void {
  const raised: Raised = new Map(sheets.flatMap((path) => [...(raisedBySheet.get(path) ?? [])]))
  for (const tag of findAll(body, 'a', 'b', 'em', 'i', 'small', 'span', 'strong')) {
    const words = (tag.attribs['class'] ?? '').split(/\s+/)
    const isNote = hasWord(tag, 'epub:type', 'noteref') || hasWord(tag, 'role', 'doc-noteref')
    const name =
      words.map((word) => raised.get(word)).find(Boolean) ??
      (isNote && NOTE_SIGN.test(textOf(tag)) ? 'sup' : undefined)
    if (name && textOf(tag).trim() && !isRaised(tag)) {
      const sign = parseXhtml(`<${name}></${name}>`).children[0] as Tag
      for (const child of [...tag.children]) {
        DomUtils.appendChild(sign, child)
      }
      // With its look, which would raise the sign a second time.
      const { class: look } = tag.attribs
      if (look) {
        sign.attribs['class'] = look
        delete tag.attribs['class']
      }
      DomUtils.appendChild(tag, sign)
    }
  }
}

const isRaised = (tag: Tag): boolean => findAll(tag, 'sup', 'sub').length > 0 || isWithinRaised(tag)

function isWithinRaised({ parent }: Tag): boolean {
  return parent !== null && DomUtils.isTag(parent)
    ? /^su[pb]$/.test(parent.name) || isWithinRaised(parent)
    : false
}
