import { DomUtils } from 'htmlparser2'
import { escapeHtml } from '../pages/escapeHtml'
import { decodePath, referenceTo } from './BookArchive'
import { embedPictures, replaceDrawings } from './drawings'
import { childrenNamed, findAll, hasWord, parseXhtml, type Tag, textOf } from './markup'
import type { Epub, EpubFile } from './openEpub'
import { listImports, scopeBookStyles } from './scopeBookStyles'

/** A chapter as a browser's HTML parser and the apps' sanitiser can take it without losing anything. */
export interface Chapter {
  body: Tag
  id: string | undefined
  direction: string | undefined
  /** The paths of the style sheets that it is meant to be shown with. */
  sheets: string[]
  /** The elements that show files of the book. */
  pictures: { element: Tag; attribute: string; path: string }[]
}

export function tidyChapter(book: Epub, { filename, text }: EpubFile): Chapter {
  const { archive } = book
  const source = expandEntities(text ?? archive.textOf(filename))
  const page = parseXhtml(replaceDrawings(source, (svg) => embedPictures(svg, filename, archive)))
  const sheets = findAll(page, 'link', 'style')
    .filter(({ attribs }) => /^\s*$|all|screen/i.test(attribs['media'] ?? ''))
    .flatMap((tag) => (tag.name === 'style' ? listImports(textOf(tag)) : sheetOf(tag)))
    .flatMap((reference) => archive.find(reference, filename) ?? [])

  const [html] = findAll(page, 'html')
  const body = findAll(page, 'body')[0] ?? html ?? page
  removeUnseen(body)
  for (const style of findAll(body, 'style')) {
    const css = scopeBookStyles(textOf(style).replace(/<!\[CDATA\[|\]\]>/g, ''), book)
    replace(style, `<style>${css.replaceAll('<', '\\3c ')}</style>`)
  }
  // The innermost first, as each is written anew.
  findAll(body, 'mfenced').reverse().forEach(spellOutFences)
  for (const object of findAll(body, 'object', 'embed')) {
    const reference = object.attribs['data'] ?? object.attribs['src'] ?? ''
    if (/\.(svg|png|jpe?g|gif|webp)$/i.test(reference)) {
      replace(object, `<img src="${escapeHtml(reference)}">`)
    }
  }
  for (const { attribs } of findAll(body, 'a')) {
    const [file, ...fragment] = (attribs['href'] ?? '').split('#')
    const path = file && archive.find(file, filename)
    if (path && decodePath(file) !== decodePath(referenceTo(path, filename))) {
      attribs['href'] = [referenceTo(path, filename), ...fragment].join('#')
    }
  }
  const pictures = findAll(body, 'img', 'image').flatMap((element) => {
    const attribute = element.name === 'img' ? 'src' : 'xlink:href'
    const reference = element.attribs[attribute] ?? element.attribs['href'] ?? ''
    const path = archive.find(reference, filename)
    delete element.attribs['href']
    element.attribs[attribute] = path ? referenceTo(path, filename) : reference
    return path ? [{ element, attribute, path }] : []
  })
  const direction = [body, html]
    .map((tag) => tag?.attribs['dir']?.toLowerCase())
    .find((value) => value === 'rtl' || value === 'ltr')
  return { body, id: body.attribs['id'], direction, sheets, pictures }
}

export const writeBody = ({ body }: Chapter): string =>
  DomUtils.getInnerHTML(body, { encodeEntities: 'utf8' })

const sheetOf = (link: Tag): string[] =>
  hasWord(link, 'rel', 'stylesheet') && !hasWord(link, 'rel', 'alternate')
    ? [link.attribs['href'] ?? '']
    : []

/** A file may begin by giving names to signs of its own. */
function expandEntities(text: string): string {
  const declarations = text.matchAll(/<!ENTITY\s+([\w.-]+)\s+(?:"([^"]{0,200})"|'([^']{0,200})')/g)
  const values = new Map([...declarations].map(([, name, one, other]) => [name, one ?? other]))
  return values.size === 0
    ? text
    : text
        .replace(/<!DOCTYPE[^[>]*\[.*?\]\s*>/s, '')
        .replace(/&([\w.-]+);/g, (whole, name) => values.get(name) ?? whole)
}

/** Of the forms that a book offers for one thing, the one that any reader can show stays. */
function removeUnseen(body: Tag): void {
  const choices = findAll(body, 'switch').filter((tag) => childrenNamed(tag, 'default').length > 0)
  for (const node of [
    ...findAll(body, 'head', 'script'),
    ...choices.flatMap((choice) => childrenNamed(choice, 'case')),
    ...DomUtils.filter(({ type }) => type === 'comment' || type === 'directive', body.children),
  ]) {
    DomUtils.removeElement(node)
  }
  // In HTML such a section would be a comment.
  for (const section of DomUtils.filter(DomUtils.isCDATA, body.children)) {
    replace(section as Tag, escapeHtml(DomUtils.textContent(section)))
  }
}

/** Browsers draw neither the brackets of this element nor its commas. */
function spellOutFences(fenced: Tag): void {
  const { open = '(', close = ')', separators = ',' } = fenced.attribs
  const signs = [...separators.replace(/\s/g, '')]
  const sign = (text = '') => text && `<mo>${escapeHtml(text)}</mo>`
  const parts = fenced.children.filter(DomUtils.isTag).map((part, index) => {
    const before = index > 0 ? sign(signs[index - 1] ?? signs.at(-1)) : ''
    return before + DomUtils.getOuterHTML(part)
  })
  replace(fenced, `<mrow>${sign(open)}${parts.join('')}${sign(close)}</mrow>`)
}

function replace(old: Tag, html: string): void {
  for (const node of [...parseXhtml(html).children]) {
    DomUtils.prepend(old, node)
  }
  DomUtils.removeElement(old)
}
