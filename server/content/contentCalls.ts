import { setImmediate } from 'node:timers/promises'
import { type Context, Hono } from 'hono'
import type { Content } from '../library/documentTypes'
import type { Library } from '../library/library'
import { writeWordTables } from '../listening/wordTables'
import { estimatePageStarts, markPages } from '../pdfs/markPages'
import { type JsonPieces, toBlocks, writeJsonInSteps, writeList } from '../records/longJson'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'

/** Items of one answer; the rest follows by cursor. */
const ITEMS_PER_PAGE = 250

export interface ItemPage<T> {
  data: T[]
  meta: { page: { next_cursor?: string } }
  errors: string[]
}

export function contentCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()

  calls.get('/ombrel/api/documents/content', requireSession(server), async (c) => {
    const { library } = c.var
    const ids = c.req.query('filter[id]')
    const updatedAfter = Number(c.req.query('filter[updated_at][gt]') ?? 0)
    const wanted =
      ids === undefined
        ? [...library.contents]
            .filter(([, { updatedAt }]) => updatedAt > updatedAfter)
            .map(([id]) => id)
        : ids.split(',')
    const page = pageOfItems(wanted, c.req.query('page[cursor]'), (id) => contentItem(library, id))
    const documents = new Map(
      library.liveDocuments().map((document) => [String(document.parsed_doc_id), document]),
    )

    const items: JsonPieces[] = []
    for (const content of page.data) {
      const json = await writeJsonInSteps(toShow(content), 'html')
      // Who asks for all contents wants to search them, not to listen to them.
      if (ids !== undefined && content.status === 'success') {
        const tables = await writeWordTables(server, library, content, documents.get(content.id))
        json.splice(-1, 0, `,"tts_status":"success","tts":${tables}`)
      }
      items.push(json)
    }
    return answerWithItems(c, { ...page, data: items })
  })

  return calls
}

/** The items are JSON already. */
export function answerWithItems(c: Context, { data, ...rest }: ItemPage<JsonPieces>): Response {
  const json = toBlocks(['{"data":', ...writeList(data), `,${JSON.stringify(rest).slice(1)}`])
  const body = new ReadableStream<Uint8Array>({
    async pull(controller) {
      await setImmediate()
      const block = json.shift()
      block ? controller.enqueue(block) : controller.close()
    },
  })
  return c.body(body, 200, { 'content-type': 'application/json' })
}

/** The cursor is the place of the next item. */
export function pageOfItems<Item, Answer>(
  items: Item[],
  cursor: string | undefined,
  answer: (item: Item) => Answer,
): ItemPage<Answer> {
  const start = Number(cursor ?? 0)
  const end = start + ITEMS_PER_PAGE
  return {
    data: items.slice(start, end).map((item) => answer(item)),
    meta: { page: end < items.length ? { next_cursor: String(end) } : {} },
    errors: [],
  }
}

/** Unknown ones are answered too: a document whose item is missing would load for ever. */
function contentItem(library: Library, id: string): Content {
  return library.contents.get(id)?.value ?? { id, status: 'fail', html: '' }
}

/** Only a new record where there is something to change: long texts are known by theirs. */
function toShow(content: Content): Content {
  const { pdfLines, pageStarts, ...shown } = content
  if (!pdfLines) {
    return content
  }
  const { html } = content
  return { ...shown, html: markPages(html, pageStarts ?? estimatePageStarts(html, pdfLines)) }
}
