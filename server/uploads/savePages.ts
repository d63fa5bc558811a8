import { createHash } from 'node:crypto'
import { countBy, difference, isEqual, uniq } from 'lodash-es'
import { identifyPage, listAddresses } from '../../src/foundations/text/identifyPage'
import { toHtml } from '../feeds/feedTexts'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { makeTags, newDocument } from '../library/newDocument'
import { escapeHtml } from '../pages/escapeHtml'
import { categoryOfAddress, hasFailed, parseDocuments } from '../saving/parseDocument'
import {
  findSavableAddress,
  IMPORT_SOURCE,
  listSavedPages,
  readWebAddress,
  savableAddress,
} from '../saving/savedPages'
import { shorten } from '../saving/shorten'
import type { ServerContext } from '../serverContext'
import { findNews, listPassages, type News } from './findNews'
import type { ImportedPage } from './readInstapaperList'

/** The links of deleted pages that the last list was said to have, and until when that is fresh. */
const leftDeleted = new WeakMap<Library, { links: string[]; end: number }>()
const FRESH_MS = 600_000

/**
 * Saves a list from elsewhere. Pages that the library has stay where they are, and are read again if that had failed.
 * What such a page brings, notes and tags, is added to the document of its very address, or saved with one of its own.
 * Where an address is too long to be stored, the text of the document is the link; where it leads nowhere, what was
 * marked.
 *
 * Pages that a list has brought before and that were deleted since stay so, unless it has more of them now, or comes
 * again right after that was said.
 *
 * @returns How many stay deleted.
 */
export async function savePages(
  server: ServerContext,
  library: Library,
  pages: ImportedPage[],
): Promise<number> {
  const found = await Promise.all(
    pages.map(async (page) => {
      const url = await findSavableAddress(page.url).catch(() => undefined)
      return { ...page, url, link: page.url, key: url ? identifyPage(url) : idOfLink(page.url) }
    }),
  )
  const saved = listSavedPages(library).flatMap((document) =>
    listAddresses(document).map((address) => ({ key: identifyPage(address), address, document })),
  )
  const wanted = new Set(found.map(({ key }) => key))
  const failed = saved
    .filter(({ key, document }) => wanted.has(key) && hasFailed(library, document))
    .map(({ document }) => document)
  const known = new Set([
    ...saved.map(({ key }) => key),
    ...library.liveDocuments().map(({ id }) => id),
  ])
  const byAddress = new Map(
    saved.map(({ address, document }) => [savableAddress(address), document.id]),
  )
  const broughtBefore = found.filter(({ link }) => library.broughtByLists.has(link))
  const deleted = new Set(broughtBefore.filter(({ key }) => !known.has(key)))
  const last = leftDeleted.get(library)
  const isSameList =
    last !== undefined &&
    Date.now() < last.end &&
    broughtBefore.length === found.length &&
    isEqual(
      Array.from(deleted, ({ link }) => link),
      last.links,
    )
  // Whoever has deleted all of a list and takes it once more wants it back.
  const areWantedBack = deleted.size === found.length || isSameList
  const stayingDeleted: string[] = []
  // Lists show the newest first: pages of one time, or without any, would stand in any order.
  const startedAt = Date.now() - found.length
  const leftOfTime = countBy(found, ({ savedAt }) => savedAt)
  const documents: { link: string; document: Document }[] = []
  const additions: (Pick<News, 'tags' | 'passages'> & { id: string })[] = []
  const brought = new Map<string, string[]>()
  for (const page of found) {
    const { url, link, key, title, location, savedAt, tags, notes } = page
    const news = findNews(page, library.broughtByLists.get(link))
    const bringsMore = news.passages.length > 0 || news.tags.length > 0
    brought.set(link, [...(brought.get(link) ?? []), ...news.marks])
    const id = url && byAddress.get(url)
    if (id && bringsMore) {
      additions.push({ id, ...news })
    }
    if (deleted.has(page) && !areWantedBack && !bringsMore) {
      stayingDeleted.push(link)
      continue
    }
    if (id || (known.has(key) && !(url && bringsMore))) {
      continue
    }
    const document = newDocument({
      ...(url ? { url } : { id: key, parsed_doc_id: server.clock.stamp() }),
      title: shorten(title, 350),
      category: url ? categoryOfAddress(url) : 'article',
      triage_status: location,
      source: IMPORT_SOURCE,
      tags: makeTags(tags),
      notes,
      saved_at: (savedAt ?? startedAt) + --leftOfTime[String(savedAt)]!,
    })
    documents.push({ link, document })
    known.add(key)
    if (url) {
      byAddress.set(url, document.id)
    }
  }
  library.change((draft) => {
    for (const { link, document } of documents) {
      if (!document.url) {
        const { title = '', notes } = document
        const html = readWebAddress(link)
          ? `<p><a href="${escapeHtml(link)}">${escapeHtml(title)}</a></p>`
          : toHtml({ value: notes || title, type: 'text' })
        draft.putContent({ id: String(document.parsed_doc_id), status: 'success', html })
      }
      draft.putDocument(document)
    }
    for (const { id, passages, tags } of additions) {
      const document = draft.document(id)!
      document.tags = { ...makeTags(tags), ...document.tags }
      document.notes = addPassages(document.notes ?? '', passages)
    }
    for (const [link, marks] of brought) {
      draft.broughtByLists.set(link, uniq(marks))
    }
  })
  const ids = uniq([...failed, ...documents.map(({ document }) => document)].map(({ id }) => id))
  void server.jobs.inBackground(() => parseDocuments(server, library, ids))
  leftDeleted.set(library, { links: stayingDeleted, end: Date.now() + FRESH_MS })
  return stayingDeleted.length
}

function addPassages(notes: string, passages: string[]): string {
  const added = difference(passages, listPassages(notes))
  return added.length > 0 ? [notes, ...added].join('\n\n').trim() : notes
}

const idOfLink = (link: string) => createHash('sha256').update(link).digest('hex').slice(0, 26)
