/*
 * Takes files into an account's library over HTTP and gives raw files and pictures back. A file
 * comes in three steps: a signed-in client gets an id and an address, sends the bytes there, then
 * names the id so that they become feeds, saved pages or a document. Records in the uploads table
 * say who owns an id and whether it is taken, while the bytes lie in the file store under
 * uploadName. Pictures share the table, but are stored in one step and stay to be shown. A reading
 * list may also come directly in a form.
 */
import { randomBytes } from 'node:crypto'
import { type Context, Hono } from 'hono'
import { takeBrowserSession } from '../accounts/browserSession'
import { FileTooLargeError } from '../files/fileStore'
import type { Library } from '../library/library'
import { firstLibraryLocation, newDocument } from '../library/newDocument'
import { log } from '../log'
import { rawFileName } from '../pdfs/rawFile'
import { requireSession, takeSession } from '../requireSession'
import { decodeText } from '../saving/decodeText'
import { importFile } from '../saving/importFile'
import { type KindOfFile, kindOfFile, LARGEST_FILE } from '../saving/kindOfFile'
import { shorten } from '../saving/shorten'
import { UnreadableFileError } from '../saving/UnreadableFileError'
import type { RequestEnv, ServerContext } from '../serverContext'
import { runAutomaticPrompts } from '../whisperkind/runAutomaticPrompts'
import { addSubscriptions, UNKNOWN_KIND } from './addSubscriptions'
import { readInstapaperList } from './readInstapaperList'
import { savePages } from './savePages'
import { type Upload, uploadName } from './uploadName'

const MIME_TYPES: Record<KindOfFile, string> = {
  epub: 'application/epub+zip',
  pdf: 'application/pdf',
}

export function uploadCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()
  const signedIn = requireSession(server)
  const uploads = () => server.store.table<Upload>('uploads')
  // Holds the work on an upload by its id while it goes on, so that a second request waits for the
  // same promise. An entry goes when the work ends, after takeUpload has marked or removed the
  // record.
  const running = new Map<string, Promise<string[]>>()

  calls.get('/ombrel/api/sign_s3', signedIn, (c) => {
    const id = randomBytes(16).toString('hex')
    const upload: Upload = { accountId: c.var.account.id }
    server.store.write([['uploads', id, upload]])
    // The page may have been opened by another name of this machine, and can send only there.
    return c.json({ url: `${new URL(c.req.url).origin}/uploads/${id}`, file_id: id })
  })

  /** Without a session: only who signed the upload knows its address. */
  calls.put('/uploads/:id', async (c) => {
    const id = c.req.param('id')
    const upload = uploads().get(id)
    // A picture's address is known to all who see the picture.
    if (!upload || upload.isPicture || upload.isTaken) {
      // A taken upload is refused as well: its bytes are gone, and new ones would never be read,
      // since the finishing call skips what is taken.
      return c.notFound()
    }
    try {
      const body = c.req.raw.body ?? new Blob([]).stream()
      await server.files.writeStream(upload.accountId, uploadName(id), body, LARGEST_FILE)
    } catch (error) {
      if (error instanceof FileTooLargeError) {
        return c.json({ error: 'The file is too large.' }, 413)
      }
      throw error
    }
    return c.json({})
  })

  calls.post('/ombrel/upload_files/', signedIn, async (c) => {
    const { library, account } = c.var
    const body = await c.req.json<Record<string, unknown>>().catch(() => undefined)
    const id = String(body?.['ombrel_file_id'] ?? '')
    const upload = uploads().get(id)
    // An unknown id gives undefined, which equals no account, so it is refused with the same words
    // as another account's upload.
    if (upload?.accountId !== account.id) {
      return c.json({ error: 'This file was never uploaded.' }, 400)
    }
    // Who has lost the answer asks once more; browsers do so by themselves.
    if (!upload.isTaken && !running.has(id)) {
      // Nothing is awaited between the look into running and the entry made below, or two requests
      // could both start the work.
      const taking = takeUpload(server, library, upload, id, String(body?.['file_name'] ?? ''))
      running.set(
        id,
        taking.finally(() => running.delete(id)),
      )
    }
    try {
      // The second of two requests at once gets the same list or error as the first. One that
      // comes after success finds no promise and gets an empty list; after a failure the record is
      // gone, so it is refused above.
      return c.json({ left_out: (await running.get(id)) ?? [] })
    } catch (error) {
      return refuseUnreadable(c, error)
    }
  })

  calls.post('/ombrel/instapaper_csv/', signedIn, async (c) => {
    // Empty when the request does not say that it is a form.
    const file = (await c.req.parseBody())['instapaper_csv_file']
    if (!(file instanceof File)) {
      return c.json({ error: 'The form holds no file.' }, 400)
    }
    try {
      const list = Buffer.from(await file.arrayBuffer())
      return c.json({ left_out: await addPages(server, c.var.library, list) })
    } catch (error) {
      return refuseUnreadable(c, error)
    }
  })

  calls.get('/ombrel/document_raw_content/:id', async (c) => {
    if (!takeSession(server, c, c.req.header('mobilesession')) && !takeBrowserSession(server, c)) {
      return c.json({ error: 'Please sign in.' }, 401)
    }
    const bytes = await server.files.read(c.var.account.id, rawFileName(c.req.param('id')))
    return bytes && bytes.length > 0
      ? c.body(new Uint8Array(bytes), 200, {
          'content-type': MIME_TYPES[kindOfFile(bytes) ?? 'pdf'],
        })
      : c.notFound()
  })

  calls.on(
    'POST',
    ['/ombrel/api/upload_highlight_image/', '/ombrel/api/update_highlight_image/:highlightId'],
    signedIn,
    async (c) => {
      const picture = (await c.req.parseBody())['highlight_image']
      if (!(picture instanceof File)) {
        return c.json({ error: 'The form holds no picture.' }, 400)
      }
      const id = randomBytes(16).toString('hex')
      const upload: Upload = { accountId: c.var.account.id, isPicture: true }
      const bytes = new Uint8Array(await picture.arrayBuffer())
      // The bytes go first, so that no record names a picture that is not stored yet.
      await server.files.write(upload.accountId, uploadName(id), bytes)
      server.store.write([['uploads', id, upload]])
      return c.json({ file_id: id, url: `${server.address}/uploads/${id}` })
    },
  )

  calls.get('/uploads/:id', async (c) => {
    const upload = uploads().get(c.req.param('id'))
    const bytes =
      upload?.isPicture &&
      (await server.files.read(upload.accountId, uploadName(c.req.param('id'))))
    return bytes
      ? c.body(new Uint8Array(bytes), 200, { 'content-type': 'image/png' })
      : c.notFound()
  })

  calls.delete('/ombrel/api/delete_ombrel_public_file/:id', signedIn, async (c) => {
    const id = c.req.param('id')
    if (uploads().get(id)?.accountId === c.var.account.id) {
      // The record goes first, so that the address stops answering before the bytes are removed.
      // An id that is unknown or another's gets the same empty answer and changes nothing.
      server.store.write([['uploads', id]])
      await server.files.remove(c.var.account.id, uploadName(id))
    }
    return c.json({})
  })

  return calls
}

/** Gives what was left out of the file. */
async function takeUpload(
  server: ServerContext,
  library: Library,
  upload: Upload,
  id: string,
  fileName: string,
): Promise<string[]> {
  const bytes = await server.files.read(upload.accountId, uploadName(id))
  let isTaken = false
  let leftOut: string[] = []
  try {
    if (!bytes) {
      throw new UnreadableFileError('This file was never uploaded.')
    }
    // The ending of the name decides for lists of feeds and of pages. Anything else goes to
    // importFile, which gets the bytes but not the name.
    if (/\.(opml|xml)$/i.test(fileName)) {
      await addSubscriptions(server, library, decodeText(bytes))
    } else if (/\.csv$/i.test(fileName)) {
      // Only some systems know the kind of these files, and apps send those elsewhere.
      leftOut = await addPages(server, library, bytes)
    } else {
      await addDocument(server, library, bytes, fileName)
    }
    isTaken = true
    return leftOut
  } finally {
    // The bytes go either way. After success the record stays, marked, so that a repeated request
    // is answered as done; after a failure it goes too, and the client has to sign anew.
    await server.files.remove(upload.accountId, uploadName(id))
    server.store.write([isTaken ? ['uploads', id, { ...upload, isTaken }] : ['uploads', id]])
  }
}

function refuseUnreadable(c: Context, error: unknown): Response {
  if (error instanceof UnreadableFileError) {
    log.warn('An upload was refused', { reason: error.message })
    return c.json({ error: error.message }, 400)
  }
  throw error
}

async function addPages(server: ServerContext, library: Library, list: Buffer): Promise<string[]> {
  const { pages, leftOut } = readInstapaperList(decodeText(list))
  if (pages.length === 0) {
    throw new UnreadableFileError('This CSV file lists no pages to save: it needs a column "URL".')
  }
  const deleted = await savePages(server, library, pages)
  return [...leftOut, ...(deleted > 0 ? [`Pages that you have deleted: ${deleted}`] : [])]
}

async function addDocument(
  server: ServerContext,
  library: Library,
  bytes: Buffer,
  fileName: string,
): Promise<void> {
  // One stamp serves as the id of the content, the end of the address and parsed_doc_id, so that
  // the raw file and the document lead to each other. The three must stay the same.
  const contentId = String(server.clock.stamp())
  const imported = await importFile(server, library, bytes, contentId)
  if (!imported) {
    throw new UnreadableFileError(UNKNOWN_KIND)
  }
  const { found, isNamedLikeAnother } = imported
  const title = shorten(titleOfFile(fileName), 350)
  // Later entries win. What the file says of itself replaces the title made of its name, and the
  // source, unless it is empty. A title that another document has gives way to the file's name
  // again. The last four hold whatever the file says. Of several bills titled "My account", a
  // later one is thus called "Electricity 04".
  const document = newDocument({
    title,
    source: 'Ombrel upload',
    ...Object.fromEntries(Object.entries(found).filter(([, value]) => value !== '')),
    ...(isNamedLikeAnother && { title }),
    category: found.category!,
    triage_status: firstLibraryLocation(library.state),
    url: `${server.address}/ombrel/document_raw_content/${contentId}`,
    parsed_doc_id: Number(contentId),
  })
  library.change((draft) => draft.putDocument(document))
  runAutomaticPrompts(server, library, document.id)
}

/** A file may come back from an export, whose names end in ids so that none is there twice. */
const titleOfFile = (fileName: string) =>
  fileName.replace(/\.\w+$/, '').replace(/ 01[\da-hjkmnp-tv-z]{24}$/, '')
