import { DomUtils } from 'htmlparser2'
import { FACES as LETTERS } from '../content/keepFaces'
import { listSelectors, parseSheet } from '../content/parseSheet'
import { findAll, hasWord, parseXhtml, type Tag, textOf } from './markup'
import type { Epub } from './openEpub'
import { writeElementStyles } from './ownStyles'
import type { Chapter } from './tidyChapter'

/** The elements for what a style sheet makes of its classes, such as "sup" and "i", by ".note" or "span.note". */
type Looks = Map<string, string[]>

const CLASS = /^[\w-]*\.[\w-]+$/
/** A link to a note can also be a word of the text. */
const NOTE_SIGN = /^[^\p{L}\p{N}]*(\d+|[a-z]|[ivxl]+)?[^\p{L}\p{N}]*$/iu
const FACES = [...LETTERS, { names: ['s', 'del', 'strike'], isSet: /line-through/i }]
const RAISED = ['sup', 'sub']
export const HEADINGS = ['h1', 'h2', 'h3', 'h4', 'h5', 'h6']

/** By the path of each sheet: a book can be made of several, whose classes say different things. */
export function findLooks({ archive, files }: Epub): Map<string, Looks> {
  const sheets = files.filter(({ type }) => type === 'STYLE')
  return new Map(sheets.map(({ filename }) => [filename, readLooks(archive.textOf(filename))]))
}

function readLooks(css: string): Looks {
  const looks: Looks = new Map()
  parseSheet(css).walkDecls(
    /^(vertical-align|font(-style|-weight)?|text-decoration(-line)?)$/,
    (declaration) => {
      const { prop, value } = declaration
      const raised = /^(sup(?=er\b)|sub\b)/.exec(value)?.[1] ?? []
      const faces = FACES.filter(({ isSet }) => isSet.test(`${prop}:${value}`))
      const names = [raised, faces.map((face) => face.names[0]!)].flat()
      for (const selector of listSelectors(declaration)) {
        if (CLASS.test(selector)) {
          looks.set(selector, [...(looks.get(selector) ?? []), ...names])
        }
      }
    },
  )
  return looks
}

/**
 * Highlights, the voice and exports know a raised sign by its element: else 1811¹ is 18111, and 10⁹ is 109. Whoever
 * reads without the book's own look still sees which words it stresses.
 */
export function keepLooks(
  { body, sheets, ownStyles, elementStyles }: Chapter,
  looksBySheet: Map<string, Looks>,
): void {
  const looks = [
    ...sheets.map((path) => looksBySheet.get(path)),
    readLooks(ownStyles),
    readLooks(writeElementStyles(elementStyles)),
  ]
  const findNames = (selector: string) => looks.flatMap((it) => it?.get(selector) ?? [])
  for (const tag of findAll(body, 'a', 'b', 'em', 'i', 'small', 'span', 'strong')) {
    const words = (tag.attribs['class'] ?? '').split(/\s+/)
    const isNote = hasWord(tag, 'epub:type', 'noteref') || hasWord(tag, 'role', 'doc-noteref')
    const names = new Set(words.flatMap((it) => [`.${it}`, `${tag.name}.${it}`]).flatMap(findNames))
    if (isNote && NOTE_SIGN.test(textOf(tag)) && !names.has('sub')) {
      names.add('sup')
    }
    for (const name of textOf(tag).trim() ? names : []) {
      if (!hasLook(tag, name)) {
        wrapWords(tag, name)
      }
    }
  }
}

function wrapWords(tag: Tag, name: string): void {
  const words = parseXhtml(`<${name}></${name}>`).children[0] as Tag
  for (const child of [...tag.children]) {
    DomUtils.appendChild(words, child)
  }
  // Its look would raise the sign a second time. All others only show as their sheet says where they are.
  const { class: look } = tag.attribs
  if (look && RAISED.includes(name)) {
    words.attribs['class'] = look
    delete tag.attribs['class']
  }
  DomUtils.appendChild(tag, words)
}

function hasLook(tag: Tag, name: string): boolean {
  if (RAISED.includes(name)) {
    return findAll(tag, ...RAISED).length > 0 || isWithin(tag, RAISED)
  }
  const { names } = FACES.find((face) => face.names[0] === name)!
  return isWithin(tag, [...names, ...HEADINGS])
}

function isWithin(tag: Tag, names: string[]): boolean {
  const { parent } = tag
  return (
    names.includes(tag.name) ||
    (parent !== null && DomUtils.isTag(parent) && isWithin(parent, names))
  )
}
