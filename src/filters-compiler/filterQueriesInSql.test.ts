/*
 * Runs filter queries on a few sample documents twice, as SQL in a database and in memory, and
 * expects the same ids from both. The documents get their index fields when the module loads;
 * `beforeAll` then fixes the clock and stores them as JSON. Each query is converted to a selector
 * and compiled into one condition, which carries both the SQL and the matcher. A second test sorts
 * posts in memory with the compare function made from a converted query's sort rules.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { compileSelector } from '#/database/storage/conditions'
import { mangoQuerySortToSQL } from '#/database/storage/preparedQuery'
import { computeIndexFields } from '#/database/writes/indexFields'
import { convertQueryToDatabaseQuery } from '#/filters-compiler/convertQueryToDatabaseQuery'
import type { Document } from '#/foundations/documents/documentTypes'
import { openDatabase } from '#/platform/sqlite'
import type { SqliteDatabase } from '#/platform/sqlite/types'

/**
 * Without a zone the text is read as local time, and noon keeps it clear of both ends of the day.
 */
const day = (text: string) => Date.parse(`${text}T12:00:00`)
const tag = (name: string) => ({ [name.toLowerCase()]: { name, created: 0 } })

/**
 * `mark` is a highlight and stands in no expected list. `post` has no title, author or word count,
 * so it shows what negated conditions make of missing fields.
 */
const library: Record<string, Partial<Document>> = {
  news: {
    title: 'Über die Stadt (1)',
    author: 'Ada',
    language: 'de-AT',
    triage_status: 'new',
    saved_at: day('2024-03-12'),
    published_date: day('2024-03-01'),
    word_count: 265,
    tags: tag('To do.now'),
  },
  guide: {
    title: '100% of_it',
    author: 'Robert Louis Stevenson-Šíp',
    url: 'https://a.example/guide',
    triage_status: 'later',
    saved_at: day('2024-03-01'),
    word_count: 26500,
    firstOpenedAt: 5,
    tags: { ...tag('shortlist'), ...tag('Deep') },
    children: ['mark'],
    notes: 'mine',
  },
  post: {
    category: 'rss',
    language: 'en',
    triage_status: 'feed',
    saved_at: day('2024-03-12'),
    published_date: day('2024-03-12'),
    overrides: { category: 'pdf', language: 'fr-419' },
    readingPosition: { scrollDepth: 0.5 },
    tags: {},
  },
  mark: { category: 'highlight', parent: 'guide', content: 'x', saved_at: day('2024-03-12') },
}

let database: SqliteDatabase
/**
 * The default category serves `news` and `guide`, which name none. Tag keys are joined with bars
 * at both ends as well: `guide` gets "|||shortlist|||deep|||".
 */
const records: Record<string, unknown>[] = Object.entries(library).map(([id, fields]) => {
  const document = { id, category: 'article', saved_at: 0, ...fields } as Document
  const tagKeys = Object.keys(document.tags ?? {})
  return {
    ...document,
    localOnly: {
      allTagsJoined: `|||${tagKeys.join('|||')}|||`,
      indexFields: computeIndexFields(document),
    },
  }
})

beforeAll(async () => {
  // With this clock "yesterday" is 2024-03-12 and "last week" is 2024-03-06. Just `Date` is faked,
  // so timers still run while the database is awaited.
  vi.useFakeTimers({ now: day('2024-03-13'), toFake: ['Date'] })
  database = await openDatabase('filter-queries')
  await database.run('CREATE TABLE documents (id TEXT, data TEXT)')
  // One insert is awaited before the next, so rowid follows the order of `records` and the SQL
  // result can be compared with the filtered array.
  for (const record of records) {
    const params = [String(record.id), JSON.stringify(record)]
    await database.run('INSERT INTO documents VALUES (?, ?)', params)
  }
})
afterAll(async () => {
  await database.close()
  vi.useRealTimers()
})

// `title:"_"` and `title:"0% of_"` hold wildcards of SQL's LIKE, which must count as plain
// characters. `author:"Robert Louis Stevenson-Jones"` agrees with `guide` in the first 20 letters
// and must still find nothing.
test.each([
  ['*', ['news', 'guide', 'post']],
  ['title:"STADT (1)"', ['news']],
  ['title:"0% of_"', ['guide']],
  ['title:"_"', ['guide']],
  ['author__not:ada', ['guide', 'post']],
  ['author:stevenson', ['guide']],
  ['author:"Robert Louis Stevenson"', ['guide']],
  ['author:"robert louis stevenson-ŠÍP"', ['guide']],
  ['author:"Robert Louis Stevenson-Jones"', []],
  ['author__exact:"robert louis stevenson-šíp"', ['guide']],
  ['author__exact:"Robert Louis Stevenson"', []],
  ['author__not:stevenson', ['news', 'post']],
  ['language:german', ['news']],
  ['language__not:german', ['guide', 'post']],
  ['language:de-at', ['news']],
  ['language:de-AT', ['news']],
  // The post's language was corrected.
  ['language:french', ['post']],
  ['language:en', []],
  ['language__not:fr', ['news', 'guide']],
  ['category:pdf', ['post']],
  ['type:rss', ['post']],
  ['domain:a.example', ['guide']],
  ['domain__not:a.example', ['news', 'post']],
  ['in:inbox OR in:later', ['news', 'guide']],
  ['in:later OR in:later', ['guide']],
  ['tag:"to do.now"', ['news']],
  ['tag__not:deep', ['news', 'post']],
  ['tag__contains:DO', ['news']],
  ['tag:shortlist AND (in:inbox OR in:later)', ['guide']],
  ['has:tags', ['news', 'guide']],
  ['has__not:tags', ['post']],
  ['feed:false NOT has:highlights', ['news']],
  ['feed:true NOT (tag:deep OR has:notes)', ['post']],
  ['has:notes', ['guide']],
  ['seen:true', ['guide']],
  ['unseen:true', ['news', 'post']],
  ['minutes__lte:1', ['news', 'post']],
  ['progress__gt:5', ['post']],
  ['saved:yesterday', ['news', 'post']],
  ['saved__before:last week', ['guide']],
  ['saved__not:yesterday', ['guide']],
  ['published__not:2024-03-01', ['guide', 'post']],
  // Documents without an address, a language, a date or a length are no exception.
  ['feed:false NOT domain:b.example', ['news', 'guide']],
  ['feed:false NOT language:german', ['guide']],
  ['feed:false NOT language__not:german', ['news']],
  ['feed:false NOT published__after:2024-02-01', ['guide']],
  ['saved__after:2020-01-01 NOT words__gt:1000', ['news', 'post']],
  ['in:feed NOT has:links', ['post']],
  ['has:links', ['news', 'guide', 'post']],
])('%s selects the same in SQL and in memory', async (query, ids) => {
  const { errorMessage, mangoQuery } = convertQueryToDatabaseQuery({ query })
  expect(errorMessage).toBe(undefined)
  const condition = compileSelector('id', mangoQuery!.selector)!
  const rows = await database.all(
    `SELECT id FROM documents WHERE ${condition.sql} ORDER BY rowid`,
    condition.params,
  )
  const inMemory = records.filter((record) => condition.matches(record))
  // Both results are held against the written list, not against each other, since the same mistake
  // on both sides would go unnoticed.
  expect(rows.map(({ id }) => id)).toEqual(ids)
  expect(inMemory.map(({ id }) => id)).toEqual(ids)
})

test.each([
  ['desc', ['late', 'early', 'day before']],
  ['asc', ['day before', 'early', 'late']],
] as const)('posts of one day are sorted by their times, %s', (order, ids) => {
  // The array index doubles as the saving time: "early" has 1 and "late" has 2, while both are
  // published at midnight UTC of March 12.
  const posts = ['day before', 'early', 'late'].map((id, saved_at) => {
    const published_date = Date.UTC(2024, 2, saved_at === 0 ? 11 : 12)
    const post = { id, category: 'rss', saved_at, published_date } as Document
    return { ...post, localOnly: { indexFields: computeIndexFields(post) } }
  })
  const sortRules = [{ id: '1', key: 'published_date', order } as const]
  const { sort } = convertQueryToDatabaseQuery({ query: '*', sortRules }).mangoQuery!
  // The id comes last, for complete ties. If it decided here, "early" would precede "late" in
  // descending order too, so that case proves that the saving time is compared first.
  const { compare } = mangoQuerySortToSQL('id', [...sort!, { id: 'asc' }])
  expect(posts.sort(compare).map(({ id }) => id)).toEqual(ids)
})
