import { DomUtils, parseDocument } from 'htmlparser2'

/** Reads the XML and XHTML of books, whatever is wrong with it. All names are in lower case. */

export type Tag = NonNullable<ReturnType<typeof DomUtils.findOne>>

/** The result stands for the whole file. */
export function parseXml(text: string): Tag {
  const options = { xmlMode: true, lowerCaseTags: true, lowerCaseAttributeNames: true }
  return parseDocument(`<file>${withoutPrefixes(text)}`, options).children[0] as Tag
}

/** Also knows the signs that HTML has names for, and the elements that it leaves open. */
export function parseXhtml(text: string): Tag {
  const options = { recognizeSelfClosing: true, recognizeCDATA: true }
  return parseDocument(`<file>${withoutPrefixes(text)}`, options).children[0] as Tag
}

/** "<opf:item>" says the same as "<item>", and "<m:math>" as "<math>". */
export const withoutPrefixes = (text: string): string =>
  text.replace(/(<\/?)[a-z][\w.-]*:(?=[a-z][\w.-]*[\s/>])/gi, '$1')

export const findAll = (root: Tag, ...names: string[]): Tag[] =>
  DomUtils.findAll(({ name }) => names.includes(name), root.children)

export const childrenNamed = (parent: Tag, name: string): Tag[] =>
  DomUtils.getElementsByTagName(name, parent.children, false)

export const textOf = (tag: Tag | undefined): string => (tag ? DomUtils.textContent(tag) : '')

export const hasWord = ({ attribs }: Tag, attribute: string, word: string): boolean =>
  (attribs[attribute] ?? '').toLowerCase().split(/\s+/).includes(word)
