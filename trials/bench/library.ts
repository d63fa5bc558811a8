/*
 * Measures the app's download, reading position and search code against the bare SQL beneath it.
 * The yardsticks mostly reuse what the app has just done: the rows it stored, or the statements
 * that the recording SQLite wrapper noted. The parts run in a fixed order on one database, and the
 * saved position needs the documents that the first download leaves in the table. Search builds an
 * index of its own from the same sample pages.
 */
import { createElement, useLayoutEffect } from 'react'
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { database } from '#/database/database'
import { getDatabaseName } from '#/database/databaseFile'
import { registerDatabaseHookSwitches } from '#/database/live/hookSwitches'
import { useFindInfinite } from '#/database/live/useFindInfinite'
import { updateReadingPosition } from '#/documents/reading/readingProgress'
import { getLibraryDatabaseQuery } from '#/filters-compiler/convertQueryToDatabaseQuery'
import { DEFAULT_MANGO_QUERY_LIMIT } from '#/foundations/build/appConstants'
import { delay } from '#/foundations/delay'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { SqliteDatabase, SqliteRow } from '#/platform/sqlite/types'
import { DocumentSearchEngine } from '#/search/documentSearchEngine'
import { createSqliteDatabase } from '#/search/searchDatabase'
import { getCurrentSortRule } from '#/store/lists/currentSortRule'
import { InitialDownload } from '#/syncing/background/stateSyncer/InitialDownload'
import type { StatePuller } from '#/syncing/background/stateSyncer/StatePuller'
import { SyncingRecords } from '#/syncing/background/stateSyncer/SyncingRecords'
import { registerSyncing } from '#/syncing/register'
import { openDatabase, recordStatements, stopRecording } from './device/sqlite'
import { compare, type Report, type Result, time } from './measure'
import { FULL_TEXTS, LIBRARY_SIZE, makePages, writeText } from './sampleDocuments'

const TABLE = '"documents-0"'
const PAGES_ON_SCREEN = 50
const ROWS_PER_INSERT = 199
const SEARCH_PAGE_SIZE = 10
/** What takes a moment only needs more rounds to tell noise from work. */
const ROUNDS_OF_SHORT_WORK = 41
/** A query that was only put off has run by then. */
const AFTERMATH_MS = 1000

const { mangoQuery: inbox } = getLibraryDatabaseQuery({
  filterByDocumentLocation: DocumentLocation.New,
  sortRules: [getCurrentSortRule({ filterByDocumentLocation: DocumentLocation.New })],
})

async function compareFirstDownload(file: SqliteDatabase): Promise<Result> {
  const nothing = async () => {}
  // Reports to the foreground do nothing here, so their work isn't counted as part of the
  // download.
  const foreground = {
    searchInit: nothing,
    // The index is filled from the database later.
    searchUpsertDocuments: nothing,
    updatePersistentStateLoadedDocumentCountByN: nothing,
    updatePersistentStateLoadingState: nothing,
    updatePersistentStateTotalNumberOfDocumentsToLoad: nothing,
  } as unknown as ConstructorParameters<typeof InitialDownload>[3]

  // Filled by `run` and read by `runYardstick`. This works because `compare` calls `run` first in
  // every round.
  let rows: SqliteRow[] = []
  return compare({
    what: 'First download: 20,000 documents from memory into their table and its indexes',
    yardstick: 'The same rows by plain SQL into the same table',
    limit: 1.5,
    async run() {
      const pages = makePages()
      const puller = {
        lastStateFetchMeta: null,
        async pullLatestStateFromCloud(
          _isIncremental: boolean,
          onPage: (page: object, hasMore: boolean, index: number) => Promise<void>,
        ) {
          for (const [index, page] of pages.entries()) {
            const documents = Object.fromEntries(page.map((document) => [document.id, document]))
            await onPage({ documents }, index < pages.length - 1, index)
          }
          return {}
        },
      } as unknown as StatePuller
      // Each side starts from an empty table, and the emptying stays outside the measured time.
      await file.run(`DELETE FROM ${TABLE}`)
      const download = new InitialDownload(
        database,
        new SyncingRecords(database),
        puller,
        foreground,
      )
      const ms = await time(() => download.run())
      // The columns must stand in the order of the yardstick's INSERT, since `Object.values`
      // passes them on by position.
      rows = await file.all(`SELECT id, revision, deleted, lastWriteTime, data FROM ${TABLE}`)
      return ms
    },
    async runYardstick() {
      await file.run(`DELETE FROM ${TABLE}`)
      return time(async () => {
        await file.run('BEGIN')
        // With five values a row, a full batch binds 199 × 5 = 995 parameters, which stays below
        // the limit of 999 that older SQLite builds have by default.
        for (let start = 0; start < rows.length; start += ROWS_PER_INSERT) {
          const batch = rows.slice(start, start + ROWS_PER_INSERT)
          await file.run(
            `INSERT INTO ${TABLE} (id, revision, deleted, lastWriteTime, data)
              VALUES ${batch.map(() => '(?, ?, ?, ?, ?)').join(', ')}`,
            batch.flatMap((row) => Object.values(row)),
          )
        }
        await file.run('COMMIT')
      })
    },
  })
}

interface ListProps {
  onDocuments(documents: Document[], fetchMore: () => void): void
}

/** Draws nothing: what counts is when a list has its documents. */
function List({ onDocuments }: ListProps) {
  const [documents, { fetchMore }] = useFindInfinite('documents', inbox, {
    pageSize: DEFAULT_MANGO_QUERY_LIMIT,
  })
  useLayoutEffect(() => onDocuments(documents, fetchMore), [documents, fetchMore, onDocuments])
  return null
}

/** One for all lists, as in the app. */
const root = createRoot(document.createElement('div'))

function showInbox(onDocuments: ListProps['onDocuments']): () => void {
  root.render(createElement(List, { onDocuments }))
  // Rendered synchronously, so the list is gone and has ended its subscriptions by the time the
  // caller goes on.
  return () => flushSync(() => root.render(null))
}

async function compareSavedPosition(file: SqliteDatabase): Promise<Result> {
  const count = PAGES_ON_SCREEN * DEFAULT_MANGO_QUERY_LIMIT
  let onShown = (_middle: Document) => {}
  // Waits until the middle document shows this scroll depth. Without an argument it waits for a
  // document that has none yet, which is the state before the first save. Each call replaces the
  // previous listener, so only one wait can be open at a time.
  const whenShown = (scrollDepth?: number) =>
    new Promise<Document>((resolve) => {
      onShown = (middle) => middle.readingPosition?.scrollDepth === scrollDepth && resolve(middle)
    })
  // Each answer that is too short asks for another page, until all 50 are there. From then on
  // every change of the list reports its middle document.
  const close = showInbox((documents, fetchMore) =>
    documents.length < count ? fetchMore() : onShown(documents[count / 2]!),
  )
  const { id } = await whenShown()
  // Queries still pending from opening the list would otherwise be recorded and counted as run
  // again.
  await delay(AFTERMATH_MS)

  const statements = recordStatements()
  const result = await compare({
    what: `A reading position saved, until a list of ${PAGES_ON_SCREEN} pages has it`,
    yardstick: 'The same transaction by plain SQL, with the change that waits for the server',
    limit: 4,
    rounds: ROUNDS_OF_SHORT_WORK,
    run(round) {
      // A new value each round, or the wait would be over before the save: round 0 saves 0.01, and
      // round 41, the last, saves 0.42.
      const scrollDepth = (round + 1) / 100
      // The wait is set up before the update starts, so even a list that changes at once is
      // noticed. The time ends when both the list and the save are done.
      return time(() =>
        Promise.all([
          whenShown(scrollDepth),
          updateReadingPosition(
            id,
            { scrollDepth, serializedPosition: `${round}:0` },
            { eventName: 'reading-position-updated', force: true, userInteraction: 'scroll' },
          ),
        ]),
      )
    },
    async runYardstick() {
      // The last match is the write of the `run` just before. The yardstick's own statements go
      // through `file.run`, which isn't recorded, so they can't be mistaken for the app's.
      const findLast = (write: RegExp) => statements.findLast(({ sql }) => write.test(sql))!
      const update = findLast(/^UPDATE "documents-0"/)
      const insert = findLast(/^INSERT INTO "state_syncing_updates-0"/)
      const [changeId, ...change] = insert.params
      // The app's row with the original id may still be in the table, so the copy needs an id of
      // its own.
      const copyId = `${changeId}-copy`
      const ms = await time(async () => {
        await file.run('BEGIN')
        await file.run(update.sql, update.params)
        await file.run(insert.sql, [copyId, ...change])
        await file.run('COMMIT')
      })
      // Removed after the clock has stopped, so copies neither pile up nor count.
      await file.run('DELETE FROM "state_syncing_updates-0" WHERE id = ?', [copyId])
      return ms
    },
  })
  // Recording goes on for this while, to catch list queries that were merely put off.
  await delay(AFTERMATH_MS)
  stopRecording()
  close()
  // The list is expected to take in a changed position without asking the database again. A single
  // sorted or counting query is enough to make the row fall short, however good the ratio is.
  const listQueries = statements.filter(({ sql }) => /ORDER BY|COUNT\(/.test(sql)).length
  return listQueries === 0
    ? result
    : { ...result, isShort: true, remark: `${listQueries} list queries ran again` }
}

async function startSearchEngine(): Promise<DocumentSearchEngine> {
  const engine = new DocumentSearchEngine(createSqliteDatabase)
  await engine.init()
  // Side by side, because the engine rests after each text.
  await Promise.all(
    makePages().map((documents, page) =>
      engine.upsertDocuments(
        documents.map((document, offset) => {
          // The position in the whole library, provided that all pages are equally long: with 100
          // to a page, offset 5 of page 2 is document 205. Texts are thus spread evenly over the
          // library.
          const index = page * documents.length + offset
          const hasText = index % (LIBRARY_SIZE / FULL_TEXTS) === 0
          return hasText ? { ...document, text_content: writeText(index) } : document
        }),
      ),
    ),
  )
  return engine
}

async function compareSearch(
  engine: DocumentSearchEngine,
  what: string,
  word: string,
): Promise<Result> {
  // One search is made just to learn the SQL, its parameters and its file. Recording stops before
  // the measuring, so noting statements adds nothing to either side.
  const statements = recordStatements()
  await engine.searchDocuments(word, SEARCH_PAGE_SIZE)
  stopRecording()
  // The engine also counts all matches; that is not taken off.
  const { file, sql, params } = statements.find((statement) => /ORDER BY rank/.test(statement.sql))!
  const index = await openDatabase(file)
  return compare({
    what,
    yardstick: 'The bare FTS5 query',
    limit: 1.5,
    rounds: ROUNDS_OF_SHORT_WORK,
    run: () => time(() => engine.searchDocuments(word, SEARCH_PAGE_SIZE)),
    runYardstick: () => time(() => index.all(sql, params)),
  })
}

/** In Node, with SQLite in memory: what the app's own code adds to the work of the database. */
export async function runLibraryRows({ show, attempt }: Report): Promise<void> {
  registerSyncing()
  // As for somebody who is signed in: lists remember their answers.
  registerDatabaseHookSwitches({ get: () => false, subscribe: () => () => {} })
  // Comes before `openDatabase` below, because the comparisons use the tables directly and don't
  // create them.
  await database.initialize()
  const file = await openDatabase(getDatabaseName())
  await attempt('first download', async () => show(await compareFirstDownload(file)))
  await attempt('saved position', async () => show(await compareSavedPosition(file)))
  await attempt('search', async () => {
    // Inside the attempt, so an index that can't be built costs only the search rows.
    const engine = await startSearchEngine()
    show(await compareSearch(engine, 'A search for a rare word', 'xylophone'))
    show(await compareSearch(engine, 'A search for a common word', 'river'))
  })
}
