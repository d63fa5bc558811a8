import { Zip, ZipPassThrough } from 'fflate'

export interface NamedFile {
  name: string
  pieces: Iterable<Uint8Array>
}

/** At most one file at a time is in memory. They are stored as they are: PDFs and books are packed already. */
export async function* zipFiles(files: AsyncIterable<NamedFile>): AsyncGenerator<Uint8Array> {
  const written: Uint8Array[] = []
  const zip = new Zip((error, bytes) => {
    if (error) {
      throw error
    }
    written.push(bytes)
  })
  for await (const { name, pieces } of files) {
    const entry = new ZipPassThrough(name)
    entry.mtime = Date.now()
    // As a file of Unix that its owner may read: names from DOS are taken for another alphabet.
    entry.os = 3
    entry.attrs = 0o100644 << 16
    zip.add(entry)
    for (const piece of pieces) {
      entry.push(piece)
      yield* written.splice(0)
    }
    entry.push(new Uint8Array(), true)
    yield* written.splice(0)
  }
  zip.end()
  yield* written
}
