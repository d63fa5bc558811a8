/*
 * Describes how a document is stored, which fields it must have and which of them are indexed.
 * `documentFields` is the single source: `makeDocumentsSchema` wraps it into a whole schema,
 * `getSchema` hands that to the database, and `getServerSideSchema` derives the synced form from
 * it. Values made for sorting and filtering sit apart in `localOnly.indexFields`, and the index
 * lists refer to them by path. A field renamed there has to be renamed in those lists too.
 */
import { cloneDeep, isEqual } from 'lodash-es'
import type { RxCollectionCreator, RxJsonSchema } from 'rxdb'
import { defaultCacheReplacementPolicyMonad } from 'rxdb'
import {
  anyNumber,
  booleanInteger,
  type FieldSchema,
  getIndexableInteger,
  getIndexableTimestamp,
  getString,
  getTimestamp,
  integer,
  MAX_TIMESTAMP,
  orType,
  ulidField,
} from '#/database/schemas/schemaFields'
import { isUsingSQLite } from '#/foundations/build/environmentFlags'
import type { Document } from '#/foundations/documents/documentTypes'
import { CommonNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'

/**
 * Up to about this many queries the cache is left alone. Beyond it, queries that still have
 * subscribers stay, and of the others the longest unused go first.
 */
const MAX_CACHED_QUERIES = 300
/**
 * Counts for queries that were created but never run: once the cache is over its limit, those
 * older than a minute are dropped.
 */
const UNUSED_QUERY_LIFETIME_MS = 60_000

/**
 * An infinite length makes `getString` leave out `maxLength`. RxDB wants that limit on a string in
 * an index, so a field of this kind can't join one as it stands.
 */
const text = getString(Number.POSITIVE_INFINITY)
const anyObject: FieldSchema = { type: 'object', additionalProperties: true }

/**
 * Shared by the plain positions and by `readingPosition`, which adds `tts`. The bounds of
 * `scrollDepth` apply to numbers alone, so null passes: 0.5 and null fit, 50 doesn't.
 */
const readingPositionFields: Record<string, FieldSchema> = {
  pageNumber: integer,
  scrollDepth: { type: ['number', 'null'], minimum: 0, maximum: 1 },
  serializedPosition: orType(text, 'null'),
  mobileSerializedPositionElementVerticalOffset: anyNumber,
  mobileSerializedPositionElementHorizontalOffset: anyNumber,
}

/**
 * Serves `currentScrollPosition` and the entries of `savedReadingPositions`. Null is allowed, but
 * a `tts` key is not, so a full `readingPosition` that carries one doesn't fit here.
 */
const readingPosition: FieldSchema = {
  type: ['object', 'null'],
  properties: readingPositionFields,
  additionalProperties: false,
}

/**
 * Has no minimum, so a date before 1970, which is a negative number, fits. The field of the same
 * name in `indexFields` starts at 0 and can't take such a number unchanged.
 */
const publishedDate: FieldSchema = { type: ['integer', 'null'], maximum: MAX_TIMESTAMP }

/**
 * Returned under its own key, to be spread among the properties of an object, as `localOnly` does.
 * Each call builds a new object.
 */
export const getLastLocalUpdateInfoSchema = (): Record<'lastLocalUpdate', FieldSchema> => ({
  lastLocalUpdate: {
    type: 'object',
    properties: { id: ulidField },
    required: ['id'],
    additionalProperties: false,
  },
})

/**
 * Both ends are included, which makes ten possible values.
 */
const randomDigit = getIndexableInteger(0, 9)

/**
 * RxDB needs a known range or length for what it indexes, so numbers here have a minimum and a
 * maximum, texts have a `maxLength`, and null is not allowed. `localOnly` requires these names
 * except `triage_status_is_feed`, so whoever adds one must also fill it at each write. Numbers are
 * whole: a `readingPosition_scrollDepth` of 0.37 doesn't fit.
 */
const indexFields: Record<string, FieldSchema> = {
  author: getString(250),
  category: getString(20),
  childrenCount: getIndexableInteger(),
  firstOpenedAtExists: booleanInteger,
  hasHighlights: booleanInteger,
  hasShortlistTag: booleanInteger,
  isNewOrLater: booleanInteger,
  savedCount: getIndexableInteger(),
  showInUnseenAfter: getIndexableTimestamp(),
  showInSeenAfter: getIndexableTimestamp(),
  last_status_update: getIndexableTimestamp(),
  last_status_update_desc: getIndexableTimestamp(),
  lastOpenedAt: getIndexableTimestamp(),
  length_in_seconds: getIndexableInteger(),
  parsed_doc_id: getIndexableInteger(),
  published_date: getIndexableTimestamp(),
  randomNumber1: randomDigit,
  randomNumber2: randomDigit,
  randomNumber3: randomDigit,
  randomNumber4: randomDigit,
  readingPosition_scrollDepth: getIndexableInteger(),
  saved_at: getIndexableTimestamp(),
  saved_at_desc: getIndexableTimestamp(),
  startedReading: booleanInteger,
  title: getString(350),
  triage_status_exists: booleanInteger,
  triage_status_is_feed: booleanInteger,
}

/**
 * A field that is not named here is thrown away at each write. More fields can be added at any time; where one
 * changes its meaning, or the library has to be fetched anew, `version` goes up.
 */
export const documentFields: Record<keyof Document, FieldSchema> = {
  author: orType(getString(250), 'null'),
  category: getString(20),
  children: { type: 'array', items: ulidField },
  content: getString(20_000),
  context: text,
  currentScrollPosition: readingPosition,
  savedReadingPositions: { type: 'object', patternProperties: { '.*': readingPosition } },
  deleted_at: getTimestamp(),
  favicon_url: orType(getString(4096), 'null'),
  firstOpenedAt: getIndexableTimestamp(),
  generated_summary: getString(2000),
  html: getString(20_000),
  id: ulidField,
  image_url: orType(getString(4096), 'null'),
  isExtensionActivated: booleanInteger,
  isExtensionBarMinimized: booleanInteger,
  is_virtual: booleanInteger,
  isPaginatedMode: booleanInteger,
  language: getString(30),
  last_status_update: getIndexableTimestamp(),
  lastOpenedAt: getTimestamp({ shouldAllowNull: true }),
  lastSeenStatusUpdateAt: getTimestamp({ shouldAllowNull: true }),
  listening_time_seconds: getIndexableInteger(),
  location: text,
  localOnly: {
    type: 'object',
    properties: {
      ...getLastLocalUpdateInfoSchema(),
      allTagsJoined: text,
      indexFields: {
        type: 'object',
        properties: indexFields,
        required: Object.keys(indexFields).filter((name) => name !== 'triage_status_is_feed'),
        additionalProperties: false,
      },
    },
    required: ['lastLocalUpdate', 'allTagsJoined', 'indexFields'],
    additionalProperties: false,
  },
  markdown: getString(20_000),
  non_distributable: booleanInteger,
  notes: text,
  offset: integer,
  overrides: {
    type: 'object',
    properties: {
      author: getString(250),
      generated_summary: getString(2000),
      image_url: getString(4096),
      language: getString(30),
      published_date: publishedDate,
      summary: getString(2000),
      title: getString(350),
      category: getString(20),
    },
    additionalProperties: false,
  },
  parent: ulidField,
  parsed_doc_id: { type: ['integer', 'string', 'null'] },
  published_date: publishedDate,
  reading_status: getString(20),
  readingPosition: {
    type: ['object', 'null'],
    properties: { ...readingPositionFields, tts: anyObject },
    additionalProperties: false,
  },
  saved_at: getIndexableTimestamp(),
  saved_at_history: { type: 'array', items: getTimestamp() },
  saved_from_feed_at: getIndexableTimestamp(),
  sharedAt: getTimestamp({ shouldAllowNull: true }),
  shows_in_feed: booleanInteger,
  site_name: orType(getString(350), 'null'),
  source_id: { type: ['number', 'string', 'null'] },
  source_specific_data: {
    type: 'object',
    properties: { rss_feed: ulidField },
    additionalProperties: true,
  },
  source: getString(50),
  summary: getString(2000),
  tags: {
    type: 'object',
    patternProperties: {
      '.*': {
        type: 'object',
        properties: { name: getString(100), created: getTimestamp(), type: getString(30) },
        required: ['name', 'created'],
        additionalProperties: true,
      },
    },
  },
  text: getString(20_000),
  title: getString(350),
  triage_status: getString(12),
  ttsPosition: {
    type: 'object',
    properties: {
      paraIndex: anyNumber,
      paraTextPos: anyNumber,
      textPos: anyNumber,
      trackPos: anyNumber,
      word: text,
    },
    additionalProperties: true,
  },
  updated: getIndexableTimestamp(),
  url: getString(1000),
  word_count: getIndexableInteger(),
  enrichment_sources: anyObject,
}

/**
 * Turns `category` into `localOnly.indexFields.category`. As `indexFields` is typed with string
 * keys, the compiler accepts any name, so a new one has to be checked against that record by hand.
 */
const indexField = (name: keyof typeof indexFields) => `localOnly.indexFields.${name}`

/**
 * The order within a list matters, because an index is used from its left end: first the fields
 * that a query fixes to one value, then the one it sorts by or limits to a range. A query for one
 * `triage_status` sorted by `last_status_update_desc` can thus read its rows in order from the
 * list that ends in these two, and stop at its limit. Each further list makes writes slower.
 */
export const DocumentIndexesForSQLiteDocumentsStorageOnly: string[][] = [
  [
    indexField('triage_status_exists'),
    'triage_status',
    indexField('showInUnseenAfter'),
    indexField('saved_at_desc'),
  ],
  [
    indexField('triage_status_exists'),
    'triage_status',
    indexField('showInSeenAfter'),
    indexField('saved_at_desc'),
  ],
  [
    indexField('triage_status_exists'),
    indexField('firstOpenedAtExists'),
    indexField('published_date'),
    'source_specific_data.rss_feed',
  ],
  [
    indexField('triage_status_exists'),
    indexField('firstOpenedAtExists'),
    indexField('last_status_update_desc'),
    'source_specific_data.rss_feed',
  ],
  [
    indexField('triage_status_exists'),
    'triage_status',
    indexField('length_in_seconds'),
    indexField('last_status_update_desc'),
  ],
  [
    indexField('triage_status_exists'),
    indexField('lastOpenedAt'),
    indexField('last_status_update_desc'),
  ],
  [
    indexField('triage_status_exists'),
    indexField('category'),
    indexField('last_status_update_desc'),
  ],
  [indexField('triage_status_exists'), 'triage_status', indexField('last_status_update_desc')],
  [
    'saved_from_feed_at',
    indexField('triage_status_exists'),
    'triage_status',
    indexField('showInUnseenAfter'),
    indexField('saved_at_desc'),
  ],
  [
    indexField('triage_status_exists'),
    'saved_at',
    indexField('isNewOrLater'),
    indexField('saved_at_desc'),
  ],
  [
    indexField('triage_status_exists'),
    indexField('length_in_seconds'),
    indexField('isNewOrLater'),
    indexField('last_status_update_desc'),
  ],
  [indexField('triage_status_exists'), indexField('hasHighlights'), indexField('lastOpenedAt')],
  [indexField('parsed_doc_id')],
  ['parent'],
]

/**
 * Decided once, when the module loads. Without SQLite the schema names no index at all, and
 * queries must work without them.
 */
export const DocumentIndexesForDocumentsJSONSchema: string[][] = isUsingSQLite
  ? DocumentIndexesForSQLiteDocumentsStorageOnly
  : []

// biome-ignore lint/suspicious/noExplicitAny: the platform's own type wants every key of the record
type AnySchema = RxJsonSchema<any>

/**
 * The copy keeps the constants above from being changed through a schema that was handed out.
 * Inside one copy, fields made from the same constant, such as `context` and `notes`, still share
 * one object, so a change to one of them shows in the other.
 */
const makeDocumentsSchema = (): AnySchema =>
  cloneDeep({
    version: 0,
    primaryKey: 'id',
    type: 'object',
    properties: documentFields,
    required: ['category', 'localOnly', 'saved_at'],
    additionalProperties: false,
    indexes: DocumentIndexesForDocumentsJSONSchema,
  }) as AnySchema

export const documentsSchema = {
  // The key `documents` becomes the name of the collection. The cache policy stands beside the
  // schema, not in it, as it concerns queries and not what is stored.
  getSchema: (): { documents: RxCollectionCreator } => ({
    documents: {
      schema: makeDocumentsSchema(),
      cacheReplacementPolicy: defaultCacheReplacementPolicyMonad(
        MAX_CACHED_QUERIES,
        UNUSED_QUERY_LIFETIME_MS,
      ),
    },
  }),

  /** The record as the server describes it: without what never leaves the device, with real booleans. */
  getServerSideSchema(): AnySchema {
    const schema = makeDocumentsSchema()
    // Takes a whole entry so that it can filter `Object.entries` directly, but looks at the name
    // alone. That is why the required names below come with a null.
    const isSynced = ([name]: [string, unknown]) =>
      !(CommonNonSyncingProperties as readonly string[]).includes(name)
    // The schema is a copy, so a boolean field is found by its content and not by identity. The
    // marker is part of that content: a plain integer from 0 to 1 stays an integer. Only fields at
    // the top are converted. `required` is filtered like the properties, which leaves `category`
    // and `saved_at`.
    return {
      ...schema,
      properties: Object.fromEntries(
        Object.entries(schema.properties)
          .filter(isSynced)
          .map(([name, field]) => [
            name,
            isEqual(field, booleanInteger) ? { type: 'boolean' } : field,
          ]),
      ),
      required: schema.required?.filter((name) => isSynced([String(name), null])),
      keyCompression: true,
    }
  },
}
