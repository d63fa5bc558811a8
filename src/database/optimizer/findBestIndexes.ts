import { isEqual, mapValues, round, sortBy, uniq, uniqWith } from 'lodash-es'
import { fillWithDefaultSettings, normalizeMangoQuery, now, prepareQuery } from 'rxdb'
import { wrappedKeyCompressionStorage } from 'rxdb/plugins/key-compression'
import { TRIAL_DATABASE_NAME } from '#/database/databaseFile'
import { documentsSchema } from '#/database/schemas/documentsSchema'
import { getDatabaseStorage } from '#/database/storage/sqliteStorage'
import type { MangoQuery } from '#/foundations/stateTypes'
import { deleteDatabase } from '#/platform/sqlite'

/** Finds out by trying: copies of the documents in a file of their own, and a clock on every index. */

type Index = string[]

interface Timing {
  /** Empty: without any index. */
  index: Index
  /** The middle one of all runs. */
  milliseconds: number
}

export type BestIndexes = Record<
  string,
  { documentsFound: number; best: Timing; fastestFirst: Timing[] }
>

interface Trial {
  runs: number
  queries: Record<string, MangoQuery>
  testData: object[]
}

/** With these limits a query has at most 40 indexes to try. */
const MAX_FIELDS = 4
const MAX_INDEX_LENGTH = 3
/** A field's name becomes part of the statement that makes its index. */
const PLAIN_FIELD = /^[a-z]\w*(\.\w+)*$/i

const fieldsOf = (selector: object): string[] =>
  Object.entries(selector).flatMap(([key, value]) =>
    key === '$and' ? value.flatMap(fieldsOf) : key,
  )

function arrange(fields: string[], maxLength: number): Index[] {
  return maxLength === 0
    ? []
    : fields.flatMap((first) => {
        const others = fields.filter((field) => field !== first)
        return [[first], ...arrange(others, maxLength - 1).map((rest) => [first, ...rest])]
      })
}

/** Every order of every choice among the fields that the query sorts and selects by. */
export function getCandidateIndexes({ selector = {}, sort = [] }: MangoQuery): Index[] {
  const fields = uniq([...sort.flatMap(Object.keys), ...fieldsOf(selector)])
  const usable = fields.filter((field) => PLAIN_FIELD.test(field) && field !== 'id')
  return arrange(usable.slice(0, MAX_FIELDS), MAX_INDEX_LENGTH)
}

const getSchema = () => fillWithDefaultSettings(documentsSchema.getSchema().documents.schema)

/** Opens the same table each time; indexes that it lacks are added. */
const openCopies = (indexes: Index[]) =>
  wrappedKeyCompressionStorage({ storage: getDatabaseStorage() }).createStorageInstance({
    databaseInstanceToken: TRIAL_DATABASE_NAME,
    databaseName: TRIAL_DATABASE_NAME,
    collectionName: 'copies',
    schema: { ...getSchema(), indexes },
    options: {},
    multiInstance: false,
    devMode: false,
  })

type Copies = Awaited<ReturnType<typeof openCopies>>

async function withCopies<T>(indexes: Index[], use: (copies: Copies) => Promise<T>): Promise<T> {
  const copies = await openCopies(indexes)
  try {
    return await use(copies)
  } finally {
    await copies.close()
  }
}

async function time(copies: Copies, query: MangoQuery, index: Index, runs: number) {
  const filled = normalizeMangoQuery(copies.schema, query as never)
  const prepared = prepareQuery(getSchema(), filled)
  const ask = () =>
    copies.query({ ...prepared, query: { ...filled, index: index.length ? index : undefined } })
  // The first answer also waits for the index to be made and read.
  const { documents } = await ask()
  const durations: number[] = []
  for (let run = 0; run < runs; run++) {
    const start = performance.now()
    await ask()
    durations.push(performance.now() - start)
  }
  return {
    documentsFound: documents.length,
    timing: { index, milliseconds: round(sortBy(durations)[runs >> 1]!, 2) },
  }
}

async function runTrial({ runs, queries, testData }: Trial): Promise<BestIndexes> {
  const candidates = mapValues(queries, getCandidateIndexes)
  const results: BestIndexes = {}
  await withCopies([], async (copies) => {
    const stored = { _deleted: false, _attachments: {}, _rev: '1-copy', _meta: { lwt: now() } }
    await copies.bulkWrite(
      testData.map((doc) => ({ document: { ...doc, ...stored } })),
      'trial',
    )
    for (const [name, query] of Object.entries(queries)) {
      const { documentsFound, timing } = await time(copies, query, [], runs)
      results[name] = { documentsFound, best: timing, fastestFirst: [timing] }
    }
  })
  await withCopies(uniqWith(Object.values(candidates).flat(), isEqual), async (copies) => {
    for (const [name, result] of Object.entries(results)) {
      for (const index of candidates[name]!) {
        result.fastestFirst.push((await time(copies, queries[name]!, index, runs)).timing)
      }
      result.fastestFirst = sortBy(result.fastestFirst, 'milliseconds')
      result.best = result.fastestFirst[0]!
    }
  })
  return results
}

let lastTrial: Promise<unknown> = Promise.resolve()

/** One trial after the other: two at once would share the file and spoil each other's times. */
export function findBestIndexes(trial: Trial): Promise<BestIndexes> {
  const removeCopies = () => deleteDatabase(TRIAL_DATABASE_NAME)
  const result = lastTrial.then(removeCopies).then(() => runTrial(trial).finally(removeCopies))
  // Its caller hears of the failure.
  lastTrial = result.catch(() => {})
  return result
}
