import { DomUtils, type Options, parseDocument } from 'htmlparser2'

/** Reads the XML and XHTML of books, whatever is wrong with it. All names are in lower case. */

export type Tag = NonNullable<ReturnType<typeof DomUtils.findOne>>

/** The result stands for the whole file. */
export function parseXml(text: string): Tag {
  const options = { xmlMode: true, lowerCaseTags: true, lowerCaseAttributeNames: true }
  return parse(text, options)
}

/** Also knows the signs that HTML has names for, and the elements that it leaves open. */
export function parseXhtml(text: string): Tag {
  const options = { recognizeSelfClosing: true, recognizeCDATA: true }
  return parse(text, options)
}

/** Elements that are never closed pile up, until no program can walk through them. */
const DEEPEST = 200

function parse(text: string, options: Options): Tag {
  const root = parseDocument(`<file>${withoutPrefixes(text)}`, options).children[0] as Tag
  let level = [root]
  for (let depth = 0; depth < DEEPEST && level.length > 0; depth++) {
    level = level.flatMap(({ children }) => children.filter(DomUtils.isTag))
  }
  level.forEach(flatten)
  return root
}

/** All that an element holds comes to stand in one row; only the innermost keep their text. */
function flatten(tag: Tag): void {
  const waiting = tag.children.splice(0).reverse()
  for (let node = waiting.pop(); node; node = waiting.pop()) {
    if (DomUtils.isTag(node) && node.children.some(DomUtils.isTag)) {
      for (const child of node.children.splice(0).reverse()) {
        waiting.push(child)
      }
    }
    node.parent = node.prev = node.next = null
    DomUtils.appendChild(tag, node)
  }
}

/** "<opf:item>" says the same as "<item>", and "<m:math>" as "<math>". */
export const withoutPrefixes = (text: string): string =>
  text.replace(/(<!\[CDATA\[.*?(?:\]\]>|$))|(<\/?)[a-z][\w.-]*:(?=[a-z][\w.-]*[\s/>])/gis, '$1$2')

export const findAll = (root: Tag, ...names: string[]): Tag[] =>
  DomUtils.findAll(({ name }) => names.includes(name), root.children)

export const childrenNamed = (parent: Tag, name: string): Tag[] =>
  DomUtils.getElementsByTagName(name, parent.children, false)

export const textOf = (tag: Tag | undefined): string => (tag ? DomUtils.textContent(tag) : '')

export const hasWord = ({ attribs }: Tag, attribute: string, word: string): boolean =>
  (attribs[attribute] ?? '').toLowerCase().split(/\s+/).includes(word)
