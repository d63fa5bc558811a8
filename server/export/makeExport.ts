import type { Library } from '../library/library'
import type { ServerContext } from '../serverContext'
import { filesOf } from './filesOf'
import { type NamedFile, zipFiles } from './zipFiles'

export type ExportPath = '/export.zip' | '/export.json' | '/export-files.zip'

/** Everything, the records alone, or the files alone. */
export async function* makeExport(
  server: ServerContext,
  library: Library,
  path: ExportPath,
): AsyncGenerator<Uint8Array> {
  if (path === '/export.json') {
    yield writeRecords(library)
    return
  }
  const files = filesOf(server, library)
  yield* zipFiles(path === '/export.zip' ? withRecords(library, files) : files)
}

async function* withRecords(library: Library, files: AsyncIterable<NamedFile>) {
  yield { name: 'ombrel-export.json', bytes: writeRecords(library) }
  yield* files
}

const writeRecords = (library: Library) =>
  Buffer.from(
    JSON.stringify({
      state: library.state,
      documents: library.liveDocuments(),
      contents: [...library.contents.values()].map(({ value }) => value),
    }),
  )
