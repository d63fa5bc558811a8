/*
 * Turns a book's own list of contents into flat entries with a title, a level and a target. One
 * reader for the page and one for the older format bring their links into a common shape, and a
 * shared step then resolves these to chapters. Nesting survives only as the level, which starts at
 * 1 in both formats.
 */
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
  const read = (source: string | undefined, listLinks: (text: string) => Link[]) => {
    const entries: TocEntry[] = []
    // Runs from the last link to the first, so that a heading without a target finds the entry
    // after it already resolved; the reverse at the end restores the order. "Part I" at level 1
    // without a link, before "One" at level 2 in one.xhtml, gets one.xhtml.
    for (const link of (source ? listLinks(archive.textOf(source)) : []).reverse()) {
      const [file, anchor] = link.reference?.split('#') ?? []
      // A bare "#two" has an empty file and means the list's own page; without a reference the
      // path stays undefined.
      const path = file === '' ? source : file && archive.find(file, source)
      const chapter = path && chapterOf(path)
      const next = entries.at(-1)
      // The heading of a part may lead nowhere itself: its first chapter does.
      const below = next && next.level > link.level ? next.href : undefined
      const href = chapter && anchor ? `${chapter}#${decodePath(anchor)}` : chapter || below
      const title = tidyLine(link.title)
      if (href && title) {
        entries.push({ title, level: link.level, id: href, href })
      }
    }
    return entries.reverse()
  }
  const entries = read(page, listLinksOfPage)
  // Also reached when the page exists but none of its links has both a title and a target.
  return entries.length > 0 ? entries : read(older, listOlderLinks)
}

function listLinksOfPage(text: string): Link[] {
  const lists = findAll(parseXhtml(text), 'nav')
  const contents =
    lists.find((nav) => hasWord(nav, 'epub:type', 'toc') || hasWord(nav, 'role', 'doc-toc')) ??
    lists.find(({ attribs }) => !attribs['epub:type'])
  return (contents ? findAll(contents, 'li', 'a') : []).flatMap((tag) => {
    if (tag.name === 'a') {
      return { title: titleOf(tag), reference: tag.attribs['href'], level: depthOf(tag, 'li') || 1 }
    }
    // Parts may have a heading without a link.
    const heading = withoutLists(tag)
    // A linked item is left to its link, or it would be listed twice.
    return findAll(heading, 'a').length > 0
      ? []
      : { title: titleOf(heading), reference: undefined, level: depthOf(tag, 'li') + 1 }
  })
}

const titleOf = (tag: Tag): string =>
  textOf(tag).trim() || tag.attribs['title'] || findAll(tag, 'img')[0]?.attribs['alt'] || ''

/**
 * Works on a shallow copy, so the nested items stay in the tree for their own turn.
 */
const withoutLists = (item: Tag): Tag =>
  Object.assign(item.cloneNode(), {
    children: item.children.filter((child) => !['ol', 'ul'].includes((child as Tag).name)),
  })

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
