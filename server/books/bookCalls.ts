import { Hono } from 'hono'
import { getMimeType } from 'hono/utils/mime'
import { pageOfItems } from '../content/contentCalls'
import type { Chunk } from '../library/documentTypes'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { type BookPicture, chunkFileName } from './importEpub'

export function bookCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()

  calls.get('/ombrel/api/documents/chunks', requireSession(server), async (c) => {
    const { library, account } = c.var
    const chunks = (c.req.query('filter[id]') ?? '')
      .split(',')
      .map((id) => library.chunks.get(id))
      .filter((chunk): chunk is Chunk => chunk !== undefined)
    const page = pageOfItems(chunks, c.req.query('page[cursor]'), (chunk) => chunk)
    const data = await Promise.all(
      page.data.map(async (chunk) => {
        const bytes = await server.files.read(account.id, chunkFileName(chunk.id))
        return {
          ...chunk,
          data: bytes?.toString('base64') ?? '',
          is_encrypted: false,
          password: '',
        }
      }),
    )
    return c.json({ ...page, data })
  })

  /** Pages load pictures without a session; the key in the address takes its place. */
  calls.get('/ombrel/pcei/:key/:name', async (c) => {
    const { key, name } = c.req.param()
    const picture = server.store.table<BookPicture>('bookPictures').get(`${key}/${name}`)
    const bytes =
      picture && (await server.files.read(picture.accountId, chunkFileName(picture.chunkId)))
    if (!bytes) {
      return c.notFound()
    }
    return c.body(new Uint8Array(bytes), 200, {
      'content-type': getMimeType(picture.filename) ?? 'application/octet-stream',
      // An SVG may hold scripts; as a picture it can't run them, as a page it must not.
      'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
      'cache-control': 'private, max-age=31536000, immutable',
    })
  })

  return calls
}
