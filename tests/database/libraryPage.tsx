/*
 * Builds the page that the library tests drive: a real database, a list that shows its new
 * documents, and an object on `window` to fill, change and check it. Writes go through the
 * database's collections, and the list follows them through its live query. The rows count their
 * own drawing in `library.drawnRows`, which lets a test see how much one change redraws.
 */
import { memo } from 'react'
import { createRoot } from 'react-dom/client'
import { Text } from 'react-native'
import { database } from '#/database/database'
import { useFindInfinite } from '#/database/live/useFindInfinite'
import { handleStateUpdateSideEffects } from '#/database/upperRoomCalls'
import type { Document } from '#/foundations/documents/documentTypes'
import { openDatabase } from '#/platform/sqlite'

/** A library as an app with many years of reading has it, and a list that shows it. */

const LOCATIONS = ['new', 'later', 'archive', 'feed'] as const
const DOCUMENTS_PER_WRITE = 250
const options = { eventName: 'test' }

/**
 * The location follows from the index, so a quarter of the documents are new: of 20,000 the list
 * counts 5000. Number 19900 is one of them, as 19900 % 4 is 0.
 */
const makeDocument = (index: number): Document => ({
  id: `document-${index}`,
  category: 'article',
  saved_at: 1_700_000_000_000 + index,
  triage_status: LOCATIONS[index % LOCATIONS.length]!,
  title: `Title ${index}`,
  summary: 'A summary of some length, as articles have it. '.repeat(12),
  url: `https://example.com/${index}`,
})

const newDocuments = {
  selector: { triage_status: 'new' },
  sort: [{ 'localOnly.indexFields.saved_at_desc': 'asc' as const }],
}

const library = {
  drawnRows: 0,
  // Writes whole batches only: a count of 300 would store 500 documents.
  async addDocuments(start: number, count: number) {
    for (let index = start; index < start + count; index += DOCUMENTS_PER_WRITE) {
      await database.collections.documents.bulkInsert(
        Array.from({ length: DOCUMENTS_PER_WRITE }, (_, offset) => makeDocument(index + offset)),
        options,
      )
    }
  },
  saveReadingPosition: (id: string, scrollDepth: number) =>
    database.collections.documents.findOneAndIncrementalPatch(
      id,
      { readingPosition: { scrollDepth } },
      options,
    ),
  /** Writes until the page dies: new documents, and changes of the same number of old ones. */
  async writeForEver() {
    // The numbers start at 0 again on each page, also when an earlier page has stored documents
    // under the same ids.
    for (let start = 0; ; start += DOCUMENTS_PER_WRITE) {
      await library.addDocuments(start, DOCUMENTS_PER_WRITE)
      await database.collections.documents.findAndIncrementalPatch(
        { selector: { title: { $regex: 'Title' }, author: null } },
        { author: 'Somebody' },
        options,
      )
    }
  },
  async check() {
    // The integrity check needs plain SQL, so the file is opened directly, beside the collections
    // that do the counting.
    const file = await openDatabase('sqlite')
    const { documents } = database.collections
    return {
      integrity: await file.all('PRAGMA integrity_check'),
      count: await documents.countAll(),
      changedCount: await documents.count({ selector: { author: 'Somebody' } }),
    }
  },
}
export type Library = typeof library

declare global {
  interface Window {
    library: Library
  }
}

/**
 * `memo` skips a row whose `document` is the same object as before. The count therefore rises by
 * one for one changed document only as long as the query hands back the others unchanged.
 */
const Row = memo(function Row({ document }: { document: Document }) {
  library.drawnRows++
  return <Text testID={document.id}>{`Read: ${document.readingPosition?.scrollDepth ?? 0}`}</Text>
})

function List() {
  const [documents, { fetchMore, totalCount }] = useFindInfinite('documents', newDocuments, {
    pageSize: 20,
  })
  return (
    <>
      <Text role="button" onPress={fetchMore}>
        {`${documents.length} of ${totalCount}`}
      </Text>
      {documents.map((document) => (
        <Row key={document.id} document={document} />
      ))}
    </>
  )
}

handleStateUpdateSideEffects.register(async () => ({}))
void database.initialize().then(() => {
  createRoot(document.getElementById('root')!).render(<List />)
  // Set last, as the tests take its presence to mean that the database can be used.
  window.library = library
})
