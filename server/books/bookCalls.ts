import { Hono } from 'hono'
import { getMimeType } from 'hono/utils/mime'
import { answerWithItems } from '../content/contentCalls'
import { findRange } from '../content/findRange'
import type { Chunk } from '../library/documentTypes'
import { log } from '../log'
import { type JsonPieces, toBase64Pieces, writeJsonInSteps } from '../records/longJson'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { encipher } from './encipher'
import { type BookPicture, chunkFileName } from './importEpub'

/** A larger answer would hold up the others while it is written, and the app while it is read. */
const BYTES_PER_PAGE = 2_000_000

export type ChunkItem = Chunk & { data: string; is_encrypted: boolean; password: string }

export function bookCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()

  calls.get('/ombrel/api/documents/chunks', requireSession(server), async (c) => {
    const { library, account } = c.var
    const chunks = (c.req.query('filter[id]') ?? '')
      .split(',')
      .map((id) => library.chunks.get(id))
      .filter((chunk): chunk is Chunk => chunk !== undefined)
    const data: JsonPieces[] = []
    let next = Number(c.req.query('page[cursor]') ?? 0)
    for (let size = 0; next < chunks.length && size < BYTES_PER_PAGE; next += 1) {
      const chunk = chunks[next]!
      const bytes = await server.files.read(account.id, chunkFileName(chunk.id))
      if (bytes) {
        data.push(await packChunk(chunk, bytes))
        size += bytes.length
      } else {
        log.warn('The file of a chunk is gone', { id: chunk.id })
      }
    }
    const page = next < chunks.length ? { next_cursor: String(next) } : {}
    return answerWithItems(c, { data, meta: { page }, errors: [] })
  })

  /** Pages load pictures, sounds and videos without a session; the key in the address takes its place. */
  calls.get('/ombrel/pcei/:key/:name', async (c) => {
    const { key, name } = c.req.param()
    const picture = server.store.table<BookPicture>('bookPictures').get(`${key}/${name}`)
    const bytes =
      picture && (await server.files.read(picture.accountId, chunkFileName(picture.chunkId)))
    if (!bytes) {
      return c.notFound()
    }
    const { start, end, status, headers } = findRange(c, bytes.length)
    return c.body(new Uint8Array(bytes.subarray(start, end)), status, {
      ...headers,
      'content-type': getMimeType(picture.filename) ?? 'application/octet-stream',
      // An SVG may hold scripts; as a picture it can't run them, as a page it must not.
      'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
      'cache-control': 'private, max-age=31536000, immutable',
    })
  })

  return calls
}

function packChunk(chunk: Chunk, bytes: Buffer): Promise<JsonPieces> {
  // To an app, no data means "not prepared yet", and it would wait for an empty file.
  const content = bytes.length > 0 ? bytes : Buffer.from('\n')
  if (chunk.is_encrypted) {
    return writeJsonInSteps({ ...chunk, ...encipher(content) }, 'data')
  }
  const item: ChunkItem = { ...chunk, data: '', is_encrypted: false, password: '' }
  return writeJsonInSteps(item, 'data', toBase64Pieces(content))
}
