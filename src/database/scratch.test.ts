/*
 * Times the database with 20,000 documents and prints the results; nothing is asserted, so it
 * fails only on an error or when time runs out. The steps build on each other: documents go in
 * through RxDB, their stored rows are copied into a second file with plain SQL, and then queries
 * and single saves are timed on the first file. `t` is set anew before each measured step.
 */
import { test } from 'vitest'
import { database } from '#/database/database'
import { makeLiveCount } from '#/database/liveCount'
import { makeLiveFind } from '#/database/liveRecords'
import { optimizeMangoQuery } from '#/database/queries'
import { handleStateUpdateSideEffects } from '#/database/upperRoomCalls'
import { openDatabase } from '#/platform/sqlite'

const lorem = 'Lorem ipsum dolor sit amet, consectetur adipiscing elit, sed do eiusmod tempor incididunt ut labore. '
/**
 * Everything follows from the number, so a document can be made again later. Number 4001 is an
 * article by Author 101 with the status `later` and no tags. The id has 4 + 22 = 26 characters,
 * the limit of `ulidField`.
 */
const makeDoc = (i: number) => ({
  id: `01hx${String(i).padStart(22, '0')}`, category: i % 5 ? 'article' : 'rss', author: `Author ${i % 300}`, title: `Title ${i}`,
  saved_at: 1700000000000 + i * 60000, last_status_update: 1700000000000 + i * 1000, triage_status: ['new', 'later', 'archive', 'feed'][i % 4],
  summary: lorem.repeat(4), url: `https://example.com/${i}`, word_count: 1000 + i, tags: i % 3 ? {} : { news: { name: 'News', created: 1700000000000 } },
  image_url: 'https://example.com/image.png', site_name: 'example', readingPosition: { scrollDepth: 0.1 }, parsed_doc_id: i, source: 'x', updated: 1700000000000,
})

test('bench', async () => {
  handleStateUpdateSideEffects.register(async () => ({ userEvent: undefined }))
  await database.initialize()
  const { documents } = database.collections
  const N = 20000
  let t = performance.now()
  const raw = database.getInstance().collections.documents!
  for (let i = 0; i < N; i += 1000) {
    await raw.bulkInsert(Array.from({ length: 1000 }, (_, j) => ({...makeDoc(i + j), localOnly: {lastLocalUpdate: {id: 'x'}}})))
  }
  console.log('raw bulkInsert 20000', performance.now() - t)
  // plain
  const db = await openDatabase('sqlite')
  const rows: any[] = await db.all('SELECT id, revision, deleted, lastWriteTime, data FROM "documents-0"')
  console.log('avg size', rows.reduce((s, r) => s + r.data.length, 0) / rows.length)
  // Gives the statements of the table and its indexes, so that the second file bears the same cost
  // per row. Indexes that SQLite makes by itself have no statement and are left out.
  const idx: any[] = await db.all(`SELECT sql FROM sqlite_schema WHERE tbl_name='documents-0' AND sql IS NOT NULL`)
  const plain = await openDatabase('plain')
  for (const { sql } of idx) await plain.run(sql)
  t = performance.now()
  for (let i = 0; i < N; i += 199) {
    // Five statements of 199 rows form one transaction of 995 rows. The last begins at row 19,900
    // and holds the remaining 100, which is why the commit also checks for the end.
    if (i % 995 === 0) await plain.run('BEGIN')
    const part = rows.slice(i, i + 199)
    await plain.run(`INSERT INTO "documents-0" (id, revision, deleted, lastWriteTime, data) VALUES ${part.map(() => '(?,?,?,?,?)').join(',')}`, part.flatMap((r) => [r.id, r.revision, r.deleted, r.lastWriteTime, r.data]))
    if ((i + 199) % 995 === 0 || i + 199 >= N) await plain.run('COMMIT')
  }
  console.log('plain insert', performance.now() - t)
  const query = { selector: { triage_status: 'later', 'localOnly.indexFields.triage_status_exists': true }, sort: [{ 'localOnly.indexFields.last_status_update_desc': 'asc' as const }], limit: 20 }
  // `updateStatistics` ends each round, so the second and third rounds show the queries after it
  // has run.
  for (let k = 0; k < 3; k++) {
  t = performance.now(); await documents.find(query); console.log('find first page', performance.now() - t)
  t = performance.now(); await documents.find({ ...query, skip: 2000 }); console.log('find page 100', performance.now() - t)
  t = performance.now(); console.log(await documents.count(query), 'count', performance.now() - t)
  t = performance.now(); await documents.find({ ...query, selector: { title: { $regex: 'e 1999' } }, limit: 0 }); console.log('like', performance.now() - t)
  t = performance.now(); await (raw.storageInstance as any).originalStorageInstance.updateStatistics(); console.log('analyze', performance.now() - t)
  }
  // Its status is `later`, so the live queries below select by a value that this document has.
  const id = makeDoc(4001).id
  for (const live of [false, true]) {
    const runs: any[] = []
    if (live) {
      const opt = optimizeMangoQuery(raw, query)
      let resolve: any; const p = new Promise((r) => { resolve = r })
      runs.push(makeLiveFind(raw, { ...opt, limit: 2000 }, { limitBuffer: 10 }).listen({ onResult: resolve, onError: console.error }))
      for (let k = 0; k < 50; k++) runs.push(makeLiveCount(raw, { selector: opt.selector }).listen({ onResult() {}, onError: console.error }))
      // Waits for the first result of the live list, so that its start is not counted among the
      // saves.
      await p
    }
    t = performance.now()
    // The depth runs from 0 to 0.199, so each save differs from the one before it.
    for (let k = 0; k < 200; k++) await documents.findOneAndIncrementalModify(id, (d) => ({ ...d, readingPosition: { scrollDepth: k / 1000 } }), { eventName: 'document-progress-position-updated' })
    console.log('position save', live, (performance.now() - t) / 200)
    runs.forEach((r) => r.stop())
  }
  t = performance.now()
  const row: any = (await db.all('SELECT * FROM "documents-0" WHERE id=?', [id]))[0]
  // Writes the same row back unchanged, as a measure of what SQLite alone needs for a save.
  for (let k = 0; k < 200; k++) await db.run('UPDATE "documents-0" SET revision=?, deleted=?, lastWriteTime=?, data=? WHERE id=?', [row.revision, 0, row.lastWriteTime, row.data, id])
  console.log('bare update', (performance.now() - t) / 200)
  await database.clear()
}, 200000)
