import { DomUtils } from 'htmlparser2'
import { escapeHtml } from '../pages/escapeHtml'
import { expandEntities } from '../saving/expandEntities'
import { decodePath, referenceTo } from './BookArchive'
import { embedPictures, replaceDrawings } from './drawings'
import { childrenNamed, findAll, hasWord, parseXhtml, type Tag, textOf } from './markup'
import type { Epub, EpubFile } from './openEpub'
import { listImports } from './scopeBookStyles'

/** A chapter as a browser's HTML parser and the apps' sanitiser can take it without losing anything. */
export interface Chapter {
  body: Tag
  id: string | undefined
  direction: string | undefined
  /** The paths of the style sheets that it is meant to be shown with. */
  sheets: string[]
  /** The rules that stand in the chapter itself. */
  ownStyles: string
  /** What single elements say of their own look, by the class that each is given for it. */
  elementStyles: Map<string, string>
  /** The paths of the files that it links to. */
  links: Set<string>
  /** The elements that show files of the book. */
  pictures: { element: Tag; attribute: string; path: string }[]
  /** The elements that play files of the book. */
  players: { element: Tag; path: string }[]
}

/** The apps would keep only the text of these. */
const NEWER_NAMES = new Map([
  ['audio', 'video'],
  ['strike', 's'],
  ['tt', 'code'],
  ['mlabeledtr', 'mtr'],
])

export function tidyChapter(book: Epub, { filename, text }: EpubFile): Chapter {
  const { archive } = book
  const source = dropUnclosed(closeQuotes(expandEntities(text ?? archive.textOf(filename))))
  const page = parseXhtml(replaceDrawings(source, (svg) => embedPictures(svg, filename, archive)))
  const styles = findAll(page, 'link', 'style').filter(({ attribs }) =>
    /^\s*$|all|screen/i.test(attribs['media'] ?? ''),
  )
  const sheets = styles
    .flatMap((tag) => (tag.name === 'style' ? listImports(textOf(tag)) : sheetOf(tag)))
    .flatMap((reference) => archive.find(reference, filename) ?? [])

  const [html] = findAll(page, 'html')
  const ownStyles = styles
    .map(textOf)
    .join('\n')
    .replace(/<!\[CDATA\[|\]\]>/g, '')
    .trim()
  const body = gatherBody(page)
  removeUnseen(body)
  for (const { attribs } of findAll(body, 'audio')) {
    attribs['data-qv-sound'] = 'true'
  }
  for (const tag of findAll(body, ...NEWER_NAMES.keys())) {
    tag.name = NEWER_NAMES.get(tag.name)!
  }
  // The innermost first, as each is written anew.
  findAll(body, 'mfenced').reverse().forEach(spellOutFences)
  for (const object of findAll(body, 'object', 'embed')) {
    const reference = object.attribs['data'] ?? object.attribs['src'] ?? ''
    if (/\.(svg|png|jpe?g|gif|webp)$/i.test(reference)) {
      replace(object, `<img src="${escapeHtml(reference)}">`)
    }
  }
  for (const drawing of findAll(body, 'svg')) {
    const [image, ...others] = drawing.children.filter(DomUtils.isTag)
    // A plate that fills its page. Apps can enlarge and highlight only plain pictures.
    if (image?.name === 'image' && others.length === 0) {
      const { id } = drawing.attribs
      drawing.name = 'img'
      drawing.attribs = {
        ...(id && { id }),
        src: image.attribs['xlink:href'] ?? image.attribs['href'] ?? '',
      }
      drawing.children = []
    }
  }
  for (const note of DomUtils.findAll(isNote, body.children)) {
    note.attribs['data-qv-note'] = 'true'
  }
  const links = new Set<string>()
  for (const { attribs } of findAll(body, 'a')) {
    const [file, ...fragment] = (attribs['href'] ?? '').split('#')
    const path = file && archive.find(file, filename)
    if (path) {
      links.add(path)
    }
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
  const players = findAll(body, 'video').flatMap((player) => {
    const sources = findAll(player, 'source')
    player.attribs['controls'] = 'controls'
    // The rest is for readers that play nothing.
    player.children = sources
    return [player, ...sources].flatMap((element) => {
      const path = archive.find(element.attribs['src'] ?? '', filename)
      return path ? [{ element, path }] : []
    })
  })
  const direction = [body, html]
    .map((tag) => tag?.attribs['dir'] ?? tag?.attribs['style']?.match(/direction\s*:\s*(\w+)/)?.[1])
    .map((value) => value?.toLowerCase())
    .find((value) => value === 'rtl' || value === 'ltr')
  return {
    body,
    id: body.attribs['id'],
    direction,
    sheets,
    ownStyles,
    elementStyles: new Map(),
    links,
    pictures,
    players,
  }
}

/** Many readers show these over the text, so a book's styles may hide them in it. Apps show what is marked. */
const isNote = ({ attribs }: Tag): boolean =>
  /(foot|end|rear)notes?\b/i.test(`${attribs['epub:type']} ${attribs['role']}`)

/** Apps cut a chapter at the first end of a body that they see, be it in an attribute. */
export const writeBody = ({ body }: Chapter): string =>
  DomUtils.getInnerHTML(body, { encodeEntities: 'utf8' }).replace(/<(?=\/body\s*>)/gi, '&lt;')

const sheetOf = (link: Tag): string[] =>
  hasWord(link, 'rel', 'stylesheet') && !hasWord(link, 'rel', 'alternate')
    ? [link.attribs['href'] ?? '']
    : []

/** Where the next quote opens another attribute, or there is none, the text between would be lost. */
const closeQuotes = (text: string): string =>
  text.replace(/(=\s*"[^"<>]*)(?=>[^"]*(?:=\s*"|$))/g, '$1"')

/** A title or a comment that is never closed would take in the whole chapter. */
function dropUnclosed(text: string): string {
  const titled = /<\/title/i.test(text) ? text : text.replace(/<title>[^<]*/i, '')
  const end = titled.lastIndexOf('-->') + 1
  return titled.slice(0, end) + titled.slice(end).replaceAll('<!--', '')
}

/** With what stands after its end, as in a browser. */
function gatherBody(page: Tag): Tag {
  const [body = page, ...further] = findAll(page, 'body')
  for (let above: Tag = body; above !== page; above = above.parent as Tag) {
    const siblings = above.parent!.children
    const rest = siblings.slice(siblings.indexOf(above) + 1)
    if (rest.some(DomUtils.isTag) || DomUtils.textContent(rest).trim()) {
      for (const node of rest) {
        DomUtils.appendChild(body, node)
      }
    }
  }
  for (const tag of further) {
    tag.name = 'div'
  }
  return body
}

/** Of the forms that a book offers for one thing, the one that any reader can show stays. */
function removeUnseen(body: Tag): void {
  const choices = findAll(body, 'switch').filter((tag) => childrenNamed(tag, 'default').length > 0)
  for (const node of [
    ...findAll(body, 'title', 'style', 'link', 'meta', 'script'),
    // Apps load a book's pictures only for the plain form.
    ...findAll(body, 'picture').flatMap((picture) => childrenNamed(picture, 'source')),
    ...choices.flatMap((choice) => childrenNamed(choice, 'case')),
    // Lists of printed pages below the contents. Notes are hidden in this way, too, and stay.
    ...findAll(body, 'nav').filter(({ attribs }) => 'hidden' in attribs),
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
