import type { TocEntry } from '../library/documentTypes'
import { tidyLine } from '../saving/tidyLine'
import { type BookArchive, decodePath } from './BookArchive'
import { childrenNamed, findAll, hasWord, parseXhtml, parseXml, type Tag, textOf } from './markup'

interface Sources {
  /** Newer books list their chapters as a page, older ones in a format of their own. */
  page: string | undefined
  older: string | undefined
  /** The path of the chapter that shows a file. */
  chapterOf: (path: string) => string | undefined
}

interface Link {
  title: string
  reference: string | undefined
  level: number
}

export function readToc(archive: BookArchive, { page, older, chapterOf }: Sources): TocEntry[] {
  const read = (source: string | undefined, listLinks: (text: string) => Link[]) =>
    (source ? listLinks(archive.textOf(source)) : []).flatMap((link): TocEntry[] => {
      const [file, anchor] = link.reference?.split('#') ?? []
      const path = file === '' ? source : file && archive.find(file, source)
      const chapter = path && chapterOf(path)
      const title = tidyLine(link.title)
      const href = anchor ? `${chapter}#${decodePath(anchor)}` : chapter
      return chapter && title ? [{ title, level: link.level, id: href, href }] : []
    })
  const entries = read(page, listLinksOfPage)
  return entries.length > 0 ? entries : read(older, listOlderLinks)
}

function listLinksOfPage(text: string): Link[] {
  const lists = findAll(parseXhtml(text), 'nav')
  const contents =
    lists.find((nav) => hasWord(nav, 'epub:type', 'toc') || hasWord(nav, 'role', 'doc-toc')) ??
    lists.find(({ attribs }) => !attribs['epub:type'])
  return (contents ? findAll(contents, 'a') : []).map((link) => ({
    title:
      textOf(link).trim() || link.attribs['title'] || findAll(link, 'img')[0]?.attribs['alt'] || '',
    reference: link.attribs['href'],
    level: Math.max(1, depthOf(link, 'li')),
  }))
}

function listOlderLinks(text: string): Link[] {
  return findAll(parseXml(text), 'navpoint').map((point) => ({
    title: textOf(childrenNamed(point, 'navlabel')[0]),
    reference: childrenNamed(point, 'content')[0]?.attribs['src'],
    level: depthOf(point, 'navpoint') + 1,
  }))
}

function depthOf(element: Tag, name: string): number {
  let depth = 0
  for (let above = element.parent; above; above = above.parent) {
    depth += (above as Tag).name === name ? 1 : 0
  }
  return depth
}
