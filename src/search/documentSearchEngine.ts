import { escape as escapeHtml, isEqual, mapValues } from 'lodash-es'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { isHarrowin } from '#/foundations/build/environmentFlags'
import { delay } from '#/foundations/delay'
import { captureException } from '#/platform/crashReporter'
import { DiskFullError, DiskImageMalformedError } from '#/platform/sqlite/errors'
import { extractTextContent, fromIndexedText, toIndexedText } from '#/search/extractTextContent'
import { prepareSearchQuery } from '#/search/prepareSearchQuery'
import { SchemaMigrator } from '#/search/schemaMigrator'
import {
  createSqliteDatabase,
  type MobileSqliteDatabase,
  type Statement,
} from '#/search/searchDatabase'
import {
  type IndexableDocument,
  prepareDocumentsForSearch,
  type SearchDocument,
} from '#/search/searchDocument'
import { joinLetters } from '#/search/separateLetters'

const SEARCH_DB_NAME = 'search15'

/** In the order of the columns, which follow two that are only stored. */
export const SEARCH_FIELD_WEIGHT = {
  url: 3,
  title: 9,
  author: 3,
  content: 0.1,
  tags: 3,
  notes: 3,
  summary: 0.05,
} as const

type SearchRow = Record<
  keyof typeof SEARCH_FIELD_WEIGHT | 'doc_id' | 'parsed_doc_id',
  string | null
>

const PAUSE_PER_METADATA_MS = 5
const PAUSE_PER_CONTENT_MS = 10

/**
 * What begins, in UTF-8, the letters that the index writes in another form, and combining marks; unseen characters,
 * apostrophes that are letters, joined letters, wide ones, and bold and italic ones; raised and lowered digits.
 */
const UNTYPED_BYTES = [
  ...['c3', 'c4', 'c5', 'cc', 'cd', 'ce', 'cf', 'd0', 'd1', 'e1'],
  ...['c2ad', 'e2808b', 'e281', 'cabb', 'cabc', 'efac', 'efbc', 'efbd', 'efbe', 'e284', 'f09d'],
  ...['c2b2', 'c2b3', 'c2b9', 'e282'],
]

/** The server shortens long titles. */
const IS_TITLED_BY_ADDRESS = 'c3 = substr(c2, 1, 350)'

const SCHEMA = [
  `CREATE VIRTUAL TABLE IF NOT EXISTS documents USING fts5(
    parsed_doc_id UNINDEXED, doc_id UNINDEXED, ${Object.keys(SEARCH_FIELD_WEIGHT).join(', ')},
    tokenize = "porter unicode61 tokenchars '%$#@'", prefix = '2 3'
  );`,
  "INSERT INTO documents (documents, rank) VALUES ('automerge', 2);",
  "INSERT INTO documents (documents, rank) VALUES ('crisismerge', 8);",
  `INSERT INTO documents (documents, rank)
    VALUES ('rank', 'bm25(0, 0, ${Object.values(SEARCH_FIELD_WEIGHT).join(', ')})');`,
  'CREATE TABLE IF NOT EXISTS presence (doc_id TEXT PRIMARY KEY, has_content INTEGER);',
  // The table keeps its rows here, "c1" being the document's id: without an index, finding one
  // reads every text in the library.
  'CREATE INDEX IF NOT EXISTS documents_by_doc_id ON documents_content (c1);',
  // Earlier apps have left pages in it under the title that they had while they were loading.
  `CREATE INDEX IF NOT EXISTS documents_titled_by_address ON documents_content (c1)
    WHERE ${IS_TITLED_BY_ADDRESS};`,
  // The rows that earlier apps have written with letters, marks or soft hyphens that are indexed in another form now.
  // The terms keep no trace of some of them. The list is made only once, and in a new index it is empty.
  'CREATE VIRTUAL TABLE IF NOT EXISTS terms USING fts5vocab(documents, instance);',
  `CREATE TABLE IF NOT EXISTS rows_to_renew_6 AS SELECT doc AS id FROM terms WHERE term >= '\u0590'
    UNION SELECT id FROM
      (SELECT id, CAST(json_array(c2, c3, c4, c5, c6, c7, c8) AS BLOB) AS texts FROM documents_content)
      WHERE ${UNTYPED_BYTES.map((bytes) => `instr(texts, x'${bytes}')`).join(' OR ')};`,
  // Earlier lists, whose rows are in this one.
  'DROP TABLE IF EXISTS outdated;',
  'DROP TABLE IF EXISTS outdated_rows;',
  'DROP TABLE IF EXISTS rows_to_renew;',
  'DROP TABLE IF EXISTS rows_to_rewrite;',
  'DROP TABLE IF EXISTS rows_to_redo;',
  'DROP TABLE IF EXISTS rows_to_rework;',
]

const HAS_DOC_ID = 'rowid IN (SELECT id FROM documents_content WHERE c1 = ?)'

/** Around matched words, until the text between them is escaped: it may speak of "mark" itself. */
const MATCH_START = '\u0002'
const MATCH_END = '\u0003'
const MARKS = `'${MATCH_START}', '${MATCH_END}'`

const RESULT_COLUMNS = `rank AS rankInSubquery,
  doc_id, parsed_doc_id, title, author, url, tags, notes, summary,
  snippet(documents, 3, ${MARKS}, '', 72) AS title_match,
  snippet(documents, 4, ${MARKS}, '', 72) AS author_match,
  snippet(documents, 5, ${MARKS}, '...', ?) AS content_match`

const SNIPPET_WORDS = 24
/** For searches in which every letter is a word. */
const SNIPPET_LETTERS = 64

export interface SearchResultRow {
  rankInSubquery: number
  doc_id: string
  parsed_doc_id: string
  title: string | null
  author: string | null
  url: string | null
  tags: string | null
  notes: string | null
  summary: string | null
  /** Pieces of the text as HTML, with the matched words in "mark" elements. */
  title_match: string | null
  author_match: string | null
  content_match: string | null
  subqueryIndex: number
  subquery: string
}

export interface SearchResult {
  searchQuery: string[]
  rows: SearchResultRow[]
  totalCount: number
  pageSize: number
}

type MatchingRow = Omit<SearchResultRow, 'subqueryIndex' | 'subquery'>

/** The full-text index of the library, in a database file of its own. */
export class DocumentSearchEngine {
  private db: MobileSqliteDatabase
  private initializationPromise: Promise<void> | undefined
  /** Settles when the writes asked for so far are done. */
  private upsertLock: Promise<unknown> = Promise.resolve()

  constructor(
    private readonly createDatabase: typeof createSqliteDatabase,
    private readonly migrator?: SchemaMigrator,
  ) {
    this.db = createDatabase(SEARCH_DB_NAME)
    if (!isHarrowin()) {
      migrator?.init(this, createDatabase)
    }
  }

  /** Resolves when the index can be used; it may still be filling up. */
  init(): Promise<void> {
    this.initializationPromise ??= isHarrowin() ? Promise.resolve() : this.start(this.openIndex())
    return this.initializationPromise
  }

  async upsertDocuments(
    documents: IndexableDocument[],
    docsToOnlyUpdate: IndexableDocument[] = [],
  ): Promise<void> {
    if (isHarrowin() || (documents.length === 0 && docsToOnlyUpdate.length === 0)) {
      return
    }
    const newDocuments = prepareDocumentsForSearch(documents)
    const changedDocuments = prepareDocumentsForSearch(docsToOnlyUpdate)
    const withText = await this.writeInTurn(async () => {
      const presences = this.migrator?.isAwaitingLibrary
        ? undefined
        : await this.readPresences([...newDocuments, ...changedDocuments])
      if (!presences) {
        return []
      }
      await this._updateDocumentMetadata(
        changedDocuments.filter(({ doc_id }) => doc_id in presences),
      )
      await this._insertDocuments(newDocuments.filter(({ doc_id }) => !(doc_id in presences)))
      // A text that is handed over may be a newer one.
      return newDocuments.filter(({ doc_id, html_content }) => !presences[doc_id] || html_content)
    })
    await this.addContents(withText)
  }

  async removeDocuments(docIds: string[]): Promise<void> {
    if (docIds.length === 0) {
      return
    }
    const ids = makePlaceholders(docIds)
    await this.writeInTurn(() =>
      this.db.executeTogether([
        {
          query: `DELETE FROM documents WHERE rowid IN
            (SELECT id FROM documents_content WHERE c1 IN (${ids}));`,
          params: docIds,
        },
        { query: `DELETE FROM presence WHERE doc_id IN (${ids});`, params: docIds },
      ]),
    )
  }

  async searchDocuments(text: string, pageSize: number): Promise<SearchResult> {
    const searchQuery = isHarrowin() ? [''] : prepareSearchQuery(text)
    if (isHarrowin() || searchQuery.length === 0) {
      return { searchQuery, rows: [], totalCount: 0, pageSize }
    }
    return this.withIndex(async () => {
      const counting = this._countMatchingDocuments(searchQuery)
      const [rows, totalCount] = await Promise.all([
        this._findMatchingDocuments(searchQuery, pageSize, counting),
        counting,
      ])
      return { searchQuery, rows, totalCount, pageSize }
    })
  }

  /** The same result with the next page at its end. */
  async loadMoreResultRows(result: SearchResult): Promise<SearchResult> {
    const { searchQuery, rows, totalCount, pageSize } = result
    const lastRow = rows.at(-1)
    if (!lastRow) {
      return result
    }
    const nextRows = await this.withIndex(() =>
      this._findMatchingDocuments(
        searchQuery,
        pageSize,
        totalCount,
        lastRow.subqueryIndex,
        rows.map(({ doc_id }) => doc_id),
      ),
    )
    return { ...result, rows: [...rows, ...nextRows] }
  }

  async findDocumentsTitledByAddress(): Promise<string[]> {
    const rows = await this.db.select<{ id: string }>(
      `SELECT c1 AS id FROM documents_content WHERE ${IS_TITLED_BY_ADDRESS};`,
    )
    return rows.map(({ id }) => id)
  }

  async findOutdatedRows(): Promise<number[]> {
    const rows = await this.db.select<{ id: number }>('SELECT id FROM rows_to_renew_6;')
    return rows.map(({ id }) => id)
  }

  /** Writes its texts as they would be indexed now, if that makes a difference. */
  async renewRow(id: number): Promise<void> {
    const fields = Object.keys(SEARCH_FIELD_WEIGHT)
    await this.writeInTurn(async () => {
      const [row] = await this.db.select<Record<string, string | null>>(
        `SELECT ${fields.join(', ')} FROM documents WHERE rowid = ?;`,
        [id],
      )
      const renewed = row && mapValues(row, (text) => text && toIndexedText(fromIndexedText(text)))
      const statements: Statement[] = [
        { query: 'DELETE FROM rows_to_renew_6 WHERE id = ?;', params: [id] },
      ]
      if (renewed && !isEqual(row, renewed)) {
        statements.push({
          query: `UPDATE documents SET (${fields.join(', ')}) = (${makePlaceholders(fields)})
            WHERE rowid = ?;`,
          params: [...fields.map((field) => renewed[field]!), id],
        })
      }
      await this.db.executeTogether(statements)
    })
    await delay(PAUSE_PER_CONTENT_MS)
  }

  /** The next use begins with an empty index, and fills it. */
  async destroy(): Promise<void> {
    // Whether it could be opened makes no difference to its end.
    await this.initializationPromise?.catch(() => {})
    this.migrator?.stopRebuilding()
    await this.upsertLock
    await this.deleteDatabase()
    await this.migrator?.resetMigrationState()
    this.db = this.createDatabase(SEARCH_DB_NAME)
    this.initializationPromise = undefined
  }

  async deleteDatabase(): Promise<void> {
    await this.db.delete()
  }

  async prepareDatabase(): Promise<void> {
    await this.db.init()
    try {
      await this.db.executeTogether(SCHEMA.map((query) => ({ query })))
    } catch (error) {
      // What is in the index can be found on a full device too.
      if (!(error instanceof DiskFullError)) {
        throw error
      }
    }
  }

  private start(opening: Promise<void>): Promise<void> {
    return opening
      .then(() => this.migrator?.migrateSchema())
      .catch((error) => {
        // The next use tries again.
        this.initializationPromise = undefined
        throw error
      })
  }

  private async openIndex(): Promise<void> {
    try {
      await this.prepareDatabase()
    } catch (error) {
      if (!(error instanceof DiskImageMalformedError)) {
        throw error
      }
      await this.replaceMalformedIndex(error)
    }
  }

  private async replaceMalformedIndex({ message }: DiskImageMalformedError): Promise<void> {
    captureException(new Error('Search DB disk image malformed, rebuilding'), { message })
    await this.deleteDatabase()
    await this.migrator?.resetMigrationState()
    // Contents are indexed as they arrive from the server, so they have to come again.
    await this.migrator?.clearContentStore()
    await this.prepareDatabase()
  }

  /** Should the file prove corrupt, the work is done again on a new one. */
  private async withIndex<T>(work: () => Promise<T>): Promise<T> {
    const initialization = this.init()
    await initialization
    try {
      return await work()
    } catch (error) {
      if (!(error instanceof DiskImageMalformedError)) {
        throw error
      }
      // Others may have met the same file, and have it replaced already.
      if (this.initializationPromise === initialization) {
        this.initializationPromise = this.start(this.replaceMalformedIndex(error))
      }
      await this.init()
      return work()
    }
  }

  private writeInTurn<T>(write: () => Promise<T>): Promise<T> {
    const writing = this.upsertLock.then(() => this.withIndex(write))
    // Who asked for it hears of a failure; the next one takes its turn all the same.
    this.upsertLock = writing.then(
      () => void appEventEmitter.emit('search-index-written'),
      () => {},
    )
    return writing
  }

  /** By document, whether its text is in the index; nothing when that can't be read. */
  private async readPresences(
    documents: SearchDocument[],
  ): Promise<Record<string, 0 | 1> | undefined> {
    // One row in any case, so that a failure is not taken for an empty index.
    const [row] = await this.db.select<{ presences: string }>(
      `SELECT json_group_object(doc_id, has_content) AS presences FROM presence
        WHERE doc_id IN (${makePlaceholders(documents)});`,
      documents.map(({ doc_id }) => doc_id),
    )
    return row && JSON.parse(row.presences)
  }

  /** One by one: others get their turns between the texts, which take longest. */
  private async addContents(documents: SearchDocument[]): Promise<void> {
    const oldTexts = await this.migrator?.maybeLoadContentFromOldSearchDB(documents)
    for (const { doc_id, parsed_doc_id, text_content, html_content } of documents) {
      const plainText = text_content || oldTexts?.[parsed_doc_id]
      const text = plainText
        ? toIndexedText(plainText)
        : html_content && (await extractTextContent(html_content))
      if (text) {
        await this.writeInTurn(() => this._updateDocumentContent(doc_id, text))
        await delay(PAUSE_PER_CONTENT_MS)
      }
    }
  }

  /** Rows that say the same already are only read: with a row its whole text is indexed again. */
  private async _updateDocumentMetadata(documents: SearchDocument[]): Promise<void> {
    const columns = 'parsed_doc_id, url, title, author, tags, notes, summary'
    for (const { doc_id, parsed_doc_id, url, title, author, tags, notes, summary } of documents) {
      const values = [parsed_doc_id, url, title, author, tags, notes, summary]
      const places = makePlaceholders(values)
      await this.db.execute(
        `UPDATE documents SET (${columns}) = (${places})
          WHERE ${HAS_DOC_ID} AND (${columns}) IS NOT (${places});`,
        [...values, doc_id, ...values],
      )
      await delay(PAUSE_PER_METADATA_MS)
    }
  }

  /** A text that is in the index already is only read. */
  private _updateDocumentContent(docId: string, text: string): Promise<void> {
    return this.db.executeTogether([
      {
        query: `UPDATE documents SET content = ?1 WHERE ${HAS_DOC_ID} AND content IS NOT ?1;`,
        params: [text, docId],
      },
      { query: 'UPDATE presence SET has_content = 1 WHERE doc_id = ?;', params: [docId] },
    ])
  }

  private async _insertDocuments(documents: SearchDocument[]): Promise<void> {
    if (documents.length === 0) {
      return
    }
    await this.db.executeTogether([
      {
        query: `INSERT INTO documents
          (doc_id, parsed_doc_id, url, title, author, tags, notes, summary)
          VALUES ${makePlaceholders(documents, '(?, ?, ?, ?, ?, ?, ?, ?)')};`,
        params: documents.flatMap((it) => [
          it.doc_id,
          it.parsed_doc_id,
          it.url,
          it.title,
          it.author,
          it.tags,
          it.notes,
          it.summary,
        ]),
      },
      {
        query: `INSERT INTO presence (doc_id, has_content)
          VALUES ${makePlaceholders(documents, '(?, 0)')};`,
        params: documents.map(({ doc_id }) => doc_id),
      },
    ])
  }

  /** A page of matches, of the closest search first; a looser one runs only for what is missing. */
  private async _findMatchingDocuments(
    searchQuery: string[],
    limit: number,
    totalCount: number | Promise<number>,
    firstIndex = 0,
    excludedDocIds: string[] = [],
  ): Promise<SearchResultRow[]> {
    const rows: SearchResultRow[] = []
    for (const [subqueryIndex, subquery] of searchQuery.entries()) {
      if (subqueryIndex < firstIndex) {
        continue
      }
      const found = await this._executeDocumentSearch(subquery, limit - rows.length, [
        ...excludedDocIds,
        ...rows.map(({ doc_id }) => doc_id),
      ])
      rows.push(
        ...found.map((row) => ({
          ...row,
          title_match: markUp(row.title_match),
          author_match: markUp(row.author_match),
          content_match: markUp(row.content_match),
          subqueryIndex,
          subquery,
        })),
      )
      if (rows.length === limit || excludedDocIds.length + rows.length >= (await totalCount)) {
        break
      }
    }
    return rows
  }

  /** Goes on by what was shown, not from its last rank: every write to the index shifts all ranks. */
  private async _executeDocumentSearch(
    matchQuery: string,
    limit: number,
    excludedDocIds: string[],
  ): Promise<MatchingRow[]> {
    const rows = await this.db.select<MatchingRow>(
      `SELECT ${RESULT_COLUMNS} FROM documents
        WHERE documents MATCH ? AND doc_id NOT IN (${makePlaceholders(excludedDocIds)})
        ORDER BY rank LIMIT ${limit};`,
      [
        joinLetters(matchQuery) === matchQuery ? SNIPPET_WORDS : SNIPPET_LETTERS,
        matchQuery,
        ...excludedDocIds,
      ],
    )
    return rows.map(
      (row) =>
        mapValues(row, (it) => (typeof it === 'string' ? fromIndexedText(it) : it)) as MatchingRow,
    )
  }

  private async _countMatchingDocuments(searchQuery: string[]): Promise<number> {
    // What matches the phrase also matches the searches after it.
    const anyOfThem = searchQuery
      .slice(1)
      .map((subquery) => `(${subquery})`)
      .join(' OR ')
    const [row] = await this.db.select<{ totalCount: number }>(
      'SELECT count(*) AS totalCount FROM documents WHERE documents MATCH ?;',
      [anyOfThem],
    )
    if (!row) {
      captureException(new Error('could not count matching documents'))
    }
    return row?.totalCount ?? 0
  }

  // ---- For other clients: nothing of this app calls it ----

  async getDocumentCounts(): Promise<{ total: number; withContent: number }> {
    await this.init()
    const [counts] = await this.db.select<{ total: number; withContent: number }>(
      'SELECT count(*) AS total, total(has_content) AS withContent FROM presence;',
    )
    return counts ?? { total: 0, withContent: 0 }
  }

  /** For a look at what is indexed. */
  async getAllDocuments(): Promise<SearchRow[]> {
    await this.db.init()
    return this.db.select<SearchRow>('SELECT * FROM documents;')
  }
}

const markUp = (snippet: string | null): string | null =>
  snippet && escapeHtml(snippet).replaceAll(MATCH_START, '<mark>').replaceAll(MATCH_END, '</mark>')

const makePlaceholders = (values: unknown[], placeholder = '?') =>
  values.map(() => placeholder).join(', ')

/** The app's one index. */
export const documentSearchEngine = new DocumentSearchEngine(
  createSqliteDatabase,
  new SchemaMigrator(),
)
