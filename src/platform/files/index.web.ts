/*
 * Carries out the file operations in a browser's origin-private file system. An address becomes a
 * list of encoded names, the folders are walked one by one, and the file at the end is read as a
 * blob or written through a stream that takes effect on closing. `orIfMissing` turns a missing
 * entry into a plain answer where that is allowed. Downloads and uploads run under `endOnSilence`,
 * which ends them when nothing moves for too long, and packaged files are fetched once and kept in
 * memory.
 */
import { base64ToBytes } from './base64'
import { openInWorker } from './openInWorker'
import type { Files } from './types'

/** Files lie in the browser's origin-private file system, under this folder. */
const FOLDER = 'documents'

export const documentsDirectory: Files['documentsDirectory'] = `file:///${FOLDER}/`
export const cacheDirectory: Files['cacheDirectory'] = `${documentsDirectory}cache/`

function toPath(uri: string): string[] {
  if (!uri.startsWith(documentsDirectory)) {
    throw new Error(`Not one of the app's own files: ${uri}`)
  }
  const names = uri.slice(documentsDirectory.length).split('/').filter(Boolean)
  return names.map(encodeURIComponent)
}

/**
 * Without `create`, a missing folder on the way rejects with an error that `isMissing` knows. With
 * it, the missing ones are made from the top down.
 */
async function getDirectory(path: string[], create = false): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory()
  // Like a phone's, the documents folder itself is always there.
  let directory = await root.getDirectoryHandle(FOLDER, { create: true })
  for (const name of path) directory = await directory.getDirectoryHandle(name, { create })
  return directory
}

/**
 * A mismatch means that the name belongs to a folder where a file was asked for, or the reverse.
 * Counting it as missing lets `getFileInfo` try an address as a file first and then as a folder.
 */
const isMissing = (error: unknown) =>
  error instanceof DOMException &&
  (error.name === 'NotFoundError' || error.name === 'TypeMismatchError')

/**
 * Other errors, such as a refused permission, are thrown on, so that they don't pass for a missing
 * file.
 */
async function orIfMissing<T, M>(work: Promise<T>, instead: M): Promise<T | M> {
  try {
    return await work
  } catch (error) {
    if (isMissing(error)) return instead
    throw error
  }
}

async function getFile(uri: string): Promise<File> {
  const path = toPath(uri)
  const handle = await (await getDirectory(path.slice(0, -1))).getFileHandle(path.at(-1)!)
  return handle.getFile()
}

/**
 * The folder must exist already, but the file is made here, empty, before any content is written.
 * Whoever fails after this point may leave an empty file behind.
 */
async function openForWriting(uri: string): Promise<WritableStream> {
  const path = toPath(uri)
  const directory = await getDirectory(path.slice(0, -1))
  const file = await directory.getFileHandle(path.at(-1)!, { create: true })
  // The file changes only when the stream is closed, all at once.
  return 'createWritable' in file ? file.createWritable() : openInWorker([FOLDER, ...path])
}

async function writeFile(uri: string, content: FileSystemWriteChunkType): Promise<void> {
  const writer = (await openForWriting(uri)).getWriter()
  await writer.write(content)
  // Must be awaited: the new content takes its place on closing, and a failure to do so shows up
  // here.
  await writer.close()
}

export const getFileInfo: Files['getFileInfo'] = async (uri) => {
  const file = await orIfMissing(getFile(uri), null)
  if (file) return { exists: true, size: file.size }
  return { exists: (await orIfMissing(getDirectory(toPath(uri)), null)) !== null, size: 0 }
}

export const listDirectory: Files['listDirectory'] = async (uri) => {
  const directory = await orIfMissing(getDirectory(toPath(uri)), null)
  const names: string[] = []
  if (directory) {
    for await (const name of directory.keys()) names.push(decodeURIComponent(name))
  }
  return names
}

export const createDirectory: Files['createDirectory'] = async (uri) => {
  await getDirectory(toPath(uri), true)
}

/** By the browser: in script, the megabytes of a PDF would hold up the screen. */
const toBase64 = (blob: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => {
      const address = String(reader.result)
      // Cuts "data:text/csv;base64,YQ==" down to "YQ==". The address of an empty blob may lack the
      // mark; `indexOf` would then give -1 and the cut would fall at a meaningless place, so its
      // size is checked first.
      resolve(blob.size > 0 ? address.slice(address.indexOf(';base64,') + ';base64,'.length) : '')
    }
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })

export const readFileAsBase64: Files['readFileAsBase64'] = async (uri) =>
  toBase64(await getFile(uri))

export const readFileRange: Files['readFileRange'] = async (uri, begin, end) =>
  (await getFile(uri)).slice(begin, end)

/** Kept, so that what was used once is still there without a connection. */
const packagedFiles = new Map<string, Blob>()

/**
 * A blob is stored only after a good answer was read to its end, so after a failure the next call
 * fetches again.
 */
async function getPackagedFile(path: string): Promise<Blob> {
  if (!packagedFiles.has(path)) {
    const response = await fetch(`/${path}${window.partsMark}`)
    if (!response.ok) throw new Error(`The app's server has no ${path}: ${response.status}`)
    packagedFiles.set(path, await response.blob())
  }
  return packagedFiles.get(path)!
}

export const readPackagedFileAsText: Files['readPackagedFileAsText'] = async (path) =>
  (await getPackagedFile(path)).text()

export const readPackagedRange: Files['readPackagedRange'] = async (path, begin, end) =>
  (await getPackagedFile(path)).slice(begin, end)

/**
 * The blob joins the source file and the decoded bytes without the script reading the file itself.
 */
export const copyFileWithAppendix: Files['copyFileWithAppendix'] = async (from, to, appendix) =>
  writeFile(to, new Blob([await getFile(from), base64ToBytes(appendix)]))

export const writeFileFromBase64: Files['writeFileFromBase64'] = (uri, data) =>
  writeFile(uri, base64ToBytes(data))

export const writeFileAsText: Files['writeFileAsText'] = (uri, text) => writeFile(uri, text)

/**
 * A missing file counts as empty text, so the new one holds just `text`. The whole content is
 * written anew, old part included.
 */
export const appendTextToFile: Files['appendTextToFile'] = async (uri, text) =>
  writeFile(uri, new Blob([await orIfMissing(getFile(uri), ''), text]))

export const deleteFile: Files['deleteFile'] = async (uri) => {
  const path = toPath(uri)
  // A folder deletes its entries by name, so the walk stops one name short. When that folder is
  // missing, there is nothing to delete.
  const directory = await orIfMissing(getDirectory(path.slice(0, -1)), null)
  if (directory) {
    await orIfMissing(directory.removeEntry(path.at(-1)!, { recursive: true }), undefined)
  }
}

/** A browser itself would wait for good on a connection that has gone dead. */
async function endOnSilence<T>(
  limitMs: number,
  work: (signal: AbortSignal, hear: () => void) => Promise<T>,
): Promise<T> {
  // `work` has to pass the signal on to what it waits for and call `hear` at signs of life. Each
  // call starts the limit again, so it bounds the pause between two signs, not the whole time:
  // with 30 seconds, pieces that come 20 seconds apart can go on for hours.
  const silence = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  const hear = () => {
    clearTimeout(timer)
    timer = setTimeout(() => silence.abort(), limitMs)
  }
  // Starts the first wait, so that a server that never answers is given up too.
  hear()
  try {
    return await work(silence.signal, hear)
  } finally {
    clearTimeout(timer)
  }
}

export const downloadFile: Files['downloadFile'] = (address, uri, headers) =>
  endOnSilence(30_000, async (signal, hear) => {
    const response = await fetch(address, { headers, signal })
    if (response.status < 400) {
      // Opened only for a good answer, because opening makes the file: a 404 leaves whatever is
      // under `uri` untouched.
      const stream = await openForWriting(uri)
      const pieces = new TransformStream<Uint8Array, Uint8Array>({
        transform(piece, controller) {
          hear()
          controller.enqueue(piece)
        },
      })
      try {
        // Piping closes the stream after the last piece, which puts the content in place. A
        // failure or the abort signal makes it reject without closing.
        await response.body!.pipeThrough(pieces).pipeTo(stream)
      } catch (error) {
        // The new file is still empty: it must not pass for the download.
        await deleteFile(uri)
        throw error
      }
    }
    return { status: response.status }
  })

/** What counts as sent may still wait in the system's buffers, hence the longer limit; phones have the same. */
export const putFile: Files['putFile'] = async (uri, address, type) => {
  // Loaded before the limit starts, so only the sending counts against it.
  const content = await (await fetch(uri)).blob()
  return endOnSilence(
    60_000,
    (signal, hear) =>
      new Promise((resolve, reject) => {
        // `fetch` doesn't tell how much has been sent.
        const request = new XMLHttpRequest()
        request.open('PUT', address)
        request.setRequestHeader('Content-Type', type)
        request.upload.onprogress = hear
        // Comes for any HTTP status, so a 500 resolves like a 200, just as with `fetch`. Callers
        // must look at the status.
        request.onload = () => {
          const headers = { 'Content-Type': request.getResponseHeader('Content-Type') ?? '' }
          resolve(new Response(request.response || null, { status: request.status, headers }))
        }
        request.onerror = () => reject(new TypeError('The upload failed'))
        request.onabort = () => reject(new Error('The upload timed out'))
        // Aborting the request calls `onabort`, which rejects the promise; without this link the
        // silence would end nothing.
        signal.addEventListener('abort', () => request.abort())
        request.send(content)
      }),
  )
}

export const getLoadableAddress: Files['getLoadableAddress'] = async (uri) =>
  URL.createObjectURL(await getFile(uri))

export const appendFileToForm: Files['appendFileToForm'] = async (
  form,
  fieldName,
  uri,
  { name, type },
) => {
  // A picked file has a `blob:` address, which `toPath` would refuse, so it is fetched instead.
  // Either content is wrapped in a new blob to carry the wanted type.
  const isPicked = uri.startsWith('blob:')
  const content = isPicked ? await (await fetch(uri)).blob() : await getFile(uri)
  form.append(fieldName, new Blob([content], { type }), name)
}
