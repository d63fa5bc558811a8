/** As a text, since a bundler would have it call functions that the worker lacks. */
const SCRIPT = `onmessage = async ({ data: { path, content } }) => {
  try {
    let directory = await navigator.storage.getDirectory()
    for (const name of path.slice(0, -1)) directory = await directory.getDirectoryHandle(name)
    const file = await directory.getFileHandle(path.at(-1), { create: true })
    // First: who appends to a file hands it in.
    const bytes = await content.arrayBuffer()
    const access = await file.createSyncAccessHandle()
    try {
      await access.truncate(0)
      access.write(bytes, { at: 0 })
      await access.flush()
    } finally {
      await access.close()
    }
    postMessage('')
  } catch (error) {
    postMessage(String(error))
  }
}`

/**
 * For browsers that let only workers write files, as Safari before version 26. The file is written when the stream is
 * closed.
 */
export function openInWorker(path: string[]): WritableStream {
  const parts: BlobPart[] = []
  return new WritableStream<BlobPart>({
    write(part) {
      parts.push(part)
    },
    async close() {
      const script = URL.createObjectURL(new Blob([SCRIPT]))
      const worker = new Worker(script)
      const reason = await new Promise<string>((resolve) => {
        worker.onmessage = ({ data }) => resolve(data)
        worker.onerror = ({ message }) => resolve(message)
        worker.postMessage({ path, content: new Blob(parts) })
      })
      worker.terminate()
      URL.revokeObjectURL(script)
      if (reason) {
        throw new Error(`The file was not written: ${reason}`)
      }
    },
  })
}
