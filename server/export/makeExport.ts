/*
 * Writes a library as a stream of bytes: its records as JSON, its files as an archive, or both in
 * one archive. The records are made piece by piece in either case, so the whole JSON is never held
 * as one string.
 */
import type { Library } from '../library/library'
import type { ServerContext } from '../serverContext'
import { filesOf } from './filesOf'
import { writeFeedList } from './writeFeedList'
import { type NamedFile, zipFiles } from './zipFiles'

export type ExportPath = '/export.zip' | '/export.json' | '/export-files.zip'

/** Everything, the records alone, or the files alone, which lie with `owner`. */
export async function* makeExport(
  server: ServerContext,
  library: Library,
  path: ExportPath,
  owner = library.accountId,
): AsyncGenerator<Uint8Array> {
  if (path === '/export.json') {
    yield* writeRecords(library)
    return
  }
  // Called before anything is written, as it takes its lists of files at once and reads them
  // later.
  const files = filesOf(server, library, owner)
  yield* zipFiles(path === '/export.zip' ? withRecords(library, files) : files)
}

async function* withRecords(library: Library, files: AsyncIterable<NamedFile>) {
  yield { name: 'ombrel-export.json', pieces: writeRecords(library) }
  yield { name: 'feeds.opml', pieces: [Buffer.from(writeFeedList(library.state))] }
  yield* files
}

/** All together can be longer than a text may be. */
function* writeRecords(library: Library): Generator<Uint8Array> {
  // Taken first: the library may change while they are written.
  const documents = library.liveDocuments()
  // Leaves out contents that no live document refers to. Ids are compared as texts.
  const contentIds = new Set(documents.map((it) => String(it.parsed_doc_id)))
  const contents = [...library.contents.values()].map(({ value }) => value)
  const lists = { documents, contents: contents.filter(({ id }) => contentIds.has(id)) }
  yield Buffer.from(`{"state":${JSON.stringify(library.state)}`)
  for (const [name, records] of Object.entries(lists)) {
    yield Buffer.from(`,"${name}":[`)
    for (const [index, record] of records.entries()) {
      // A comma goes before every record but the first, so an empty list becomes "[]".
      yield Buffer.from(`${index > 0 ? ',' : ''}${JSON.stringify(record)}`)
    }
    yield Buffer.from(']')
  }
  yield Buffer.from('}')
}
