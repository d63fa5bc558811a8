/*
 * Drives the storage functions of a page in Chromium and checks what is left after reloads, failed
 * starts, a full disk, a deletion and a refused download. One server lasts for all tests here,
 * while each test begins with a page from its own `openBrowser` call. Code inside `page.evaluate`
 * runs in that page and reaches storage through `window.device`; its result comes back to Node as
 * a serialized copy, which the assertions compare. A reload or navigation between two such calls
 * drops the page's memory, so what the later call finds has to come from storage.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { openBrowser } from '../chromium'
import { servePage } from '../servePage'
import type {} from './storagePage'

let served: Awaited<ReturnType<typeof servePage>>
let page: Page

beforeAll(async () => {
  served = await servePage('platform/storagePage.ts')
})
afterAll(() => served.close())
beforeEach(async () => {
  page = await (await openBrowser()).newPage()
  await page.goto(served.address)
})

test('databases outlive a reload, each in a file of its own', async () => {
  await page.evaluate(async () => {
    // `map` calls `openDatabase` detached from `device` and hands it the index and the array as
    // further arguments, so it must neither rely on `this` nor give a second parameter a meaning
    // that an index could trigger.
    const [documents, search] = await Promise.all(
      ['sqlite', 'search.sqlite'].map(window.device.openDatabase),
    )
    // Both tables are called `notes` but differ in their columns. If the two names led to one
    // file, the second CREATE would fail.
    await documents!.run('CREATE TABLE notes (id TEXT PRIMARY KEY, data JSON, bytes BLOB)')
    await search!.run('CREATE VIRTUAL TABLE notes USING fts5(body)')
    // Nobody closes a database before a reload, and not every write is waited for.
    void documents!.run('INSERT INTO notes VALUES (?, ?, ?)', [
      'a',
      '{"size": 1700000000000}',
      new Uint8Array([0, 255]),
    ])
    // Only this write is awaited. The insert into the other database may still be under way when
    // the reload begins, and the test expects its row all the same.
    await search!.run('INSERT INTO notes VALUES (?), (?)', ['the quick fox', 'a lazy dog'])
  })
  await page.reload()

  const found = await page.evaluate(async () => {
    const documents = await window.device.openDatabase('sqlite')
    const search = await window.device.openDatabase('search.sqlite')
    const [note] = await documents.all<{ id: string; size: number; bytes: Uint8Array }>(
      "SELECT id, json_extract(data, '$.size') AS size, bytes FROM notes",
    )
    // The bytes are spread into a plain array, to be compared with `[0, 255]` below.
    return {
      note: { ...note, bytes: [...note!.bytes] },
      matches: await search.all('SELECT body FROM notes WHERE notes MATCH ?', ['lazy']),
    }
  })
  // The size lies beyond 32 bits, so a number cut to that width on its way through the database
  // would show here.
  expect(found).toEqual({
    note: { id: 'a', size: 1_700_000_000_000, bytes: [0, 255] },
    matches: [{ body: 'a lazy dog' }],
  })
})

test('a database that could not start, because its program did not load, starts at the next call', async () => {
  // With `times: 1` just the first request for the worker script is aborted. The first open fails
  // on it and the second finds the script.
  await page.route('**/sqlite/worker.js', (route) => route.abort(), { times: 1 })
  const outcomes = await page.evaluate(async () => {
    // Both outcomes become words, because a rejection would end the whole `evaluate` call before
    // the second attempt.
    const open = () =>
      window.device.openDatabase('sqlite').then(
        () => 'open',
        () => 'failed',
      )
    // The elements are evaluated in order, so the second attempt starts after the first has
    // failed. If the failed start were kept and handed out again, the result would be 'failed'
    // twice.
    return [await open(), await open()]
  })
  expect(outcomes).toEqual(['failed', 'open'])
})

/** Of a file that no database has taken yet. */
const SIZE_OF_HEAD = 4096

test('databases open also where the first start ended while it made their files', async () => {
  // IF NOT EXISTS lets the same function run on a new database and on one that already has the
  // table. No rows are inserted, so the count is 0 in both cases.
  const writeTo = (name: string) =>
    page.evaluate(async (name) => {
      const database = await window.device.openDatabase(name)
      await database.run('CREATE TABLE IF NOT EXISTS notes (id)')
      return database.all('SELECT count(*) AS count FROM notes')
    }, name)
  await writeTo('sqlite')
  // Shows the worker script as a plain document. This has the same origin, hence the same private
  // file system, but the page that had the database open is gone.
  await page.goto(`${served.address}/sqlite/worker.js`)
  // Imitates an interrupted start by deleting the files that are still free. A file of exactly
  // 4096 bytes counts as free, one of 4097 bytes is kept.
  const removed = await page.evaluate(async (SIZE_OF_HEAD) => {
    const root = await navigator.storage.getDirectory()
    const folder = await root.getDirectoryHandle('.ombrel-databases')
    const files = await folder.getDirectoryHandle('.opaque')
    const entries = files as unknown as AsyncIterable<[string, FileSystemFileHandle]>
    const free: string[] = []
    for await (const [name, file] of entries) {
      if ((await file.getFile()).size <= SIZE_OF_HEAD) {
        free.push(name)
      }
    }
    // The names are collected first and removed afterwards, so that the folder does not change
    // while it is being iterated.
    await Promise.all(free.map((name) => files.removeEntry(name)))
    return free.length
  }, SIZE_OF_HEAD)
  // Without this check the test would prove nothing if the folder held no free files: nothing
  // would be removed and both databases would simply open.
  expect(removed).toBeGreaterThan(20)
  await page.goto(served.address)
  // 'sqlite' was opened before the removal, while 'another.sqlite' is new and has to get a file
  // now.
  for (const name of ['sqlite', 'another.sqlite']) {
    expect(await writeTo(name)).toEqual([{ count: 0 }])
  }
})

test('a database that found no room opens as soon as there is some', async () => {
  // What this first database occupies is part of the usage that is measured below.
  await page.evaluate(() => window.device.openDatabase('key-values'))
  const context = page.context()
  // The session belongs to a second page, which stays where it is while the first one navigates
  // away and back.
  const browser = await context.newCDPSession(await context.newPage())
  const { origin } = new URL(served.address)
  await page.goto('about:blank')
  // The new quota is relative to this figure: with a usage of 50,000 bytes it would be 51,000.
  const { usage } = await browser.send('Storage.getUsageAndQuota', { origin })
  // Enough to begin a write, not to finish it.
  await browser.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage + 1000 })
  await page.goto(served.address)
  // Returns the name of the error, so that a full disk can be told from other reasons to fail.
  const open = () =>
    page.evaluate(() =>
      window.device.openDatabase('sqlite').then(
        () => 'open',
        ({ name }: Error) => name,
      ),
    )
  expect([await open(), await open()]).toEqual(['DiskFullError', 'DiskFullError'])
  // Without `quotaSize` the override is lifted. The page is not reloaded, so the same page that
  // failed twice has to succeed now.
  await browser.send('Storage.overrideQuotaForOrigin', { origin })
  expect(await open()).toBe('open')
})

test('a deleted database is gone, also for those who had it open', async () => {
  const outcome = await page.evaluate(async () => {
    const { databaseExists, deleteDatabase, openDatabase } = window.device
    const database = await openDatabase('sqlite')
    await database.run('CREATE TABLE notes (id TEXT)')
    const before = await databaseExists('sqlite')
    await deleteDatabase('sqlite')
    // Uses the connection from before the deletion. If the query still worked, `error` would hold
    // rows instead of a message and the comparison would fail.
    const error = await database.all('SELECT 1').catch((reason: Error) => reason.message)
    // Has to be asked before the next line, because opening the database brings it into being
    // again, this time without tables.
    const after = await databaseExists('sqlite')
    const tables = await (await openDatabase('sqlite')).all('SELECT name FROM sqlite_schema')
    return { before, after, error, tables }
  })
  expect(outcome).toEqual({
    before: true,
    after: false,
    error: 'Database is closed: sqlite',
    tables: [],
  })
})

test.each([
  ['as they are', true],
  ['that let only workers write files', false],
])('texts, secrets and files outlive a reload, in browsers %s', async (_, hasStreams) => {
  // Takes the method away from the current document only. The reload below restores it, so the
  // files are written without it and read back with it in place.
  if (!hasStreams) {
    await page.evaluate(() => {
      delete (FileSystemFileHandle.prototype as Partial<FileSystemFileHandle>).createWritable
    })
  }
  await page.evaluate(async () => {
    const { device } = window
    const folder = `${device.documentsDirectory}books/chapters`
    await device.createDirectory(folder)
    // The name contains a space, a colon and a question mark, and has to come back from
    // `listDirectory` unchanged. Four base64 characters with one padding sign make two bytes,
    // hence the size of 2 below.
    await device.writeFileFromBase64(`${folder}/one: a?`, 'AP8=')
    await device.keyValueStore('cache').set('list', 'x'.repeat(6_000_000))
    // The same key goes into two stores, so that a value leaking from one to the other would show
    // as 'default' below. Neither write is awaited.
    device.fastKeyValueStore('chapters').set('one', '{"id": 1}')
    device.fastKeyValueStore().set('one', 'default')
    // Both secrets are written at the same time, and neither may overwrite the other.
    await Promise.all([
      device.setSecret('sessionid', 'topsecret'),
      device.setSecret('other', 'also secret'),
    ])
    await device.keyValueStore('cache').get('list')
  })
  await page.reload()

  const found = await page.evaluate(async () => {
    const { device } = window
    const folder = `${device.documentsDirectory}books/chapters`
    // Has to finish before the `fastKeyValueStore` reads below, which give their values directly
    // and not as promises.
    await device.loadFastKeyValueStores()
    return {
      names: await device.listDirectory(folder),
      file: await device.readFileAsBase64(`${folder}/one: a?`),
      size: (await device.getFileInfo(`${folder}/one: a?`)).size,
      textLength: (await device.keyValueStore('cache').get('list'))?.length,
      otherStore: await device.keyValueStore('other').get('list'),
      chapter: device.fastKeyValueStore('chapters').get('one'),
      chapters: device.fastKeyValueStore('chapters').keys(),
      secrets: [await device.getSecret('sessionid'), await device.getSecret('other')],
    }
  })
  expect(found).toEqual({
    names: ['one: a?'],
    file: 'AP8=',
    size: 2,
    textLength: 6_000_000,
    otherStore: null,
    chapter: '{"id": 1}',
    chapters: ['one'],
    secrets: ['topsecret', 'also secret'],
  })
})

test('a refused download leaves no file behind', async () => {
  await page.route('**/gone.pdf', (route) => route.fulfill({ status: 404, body: 'no such file' }))
  await page.route('**/there.pdf', (route) => route.fulfill({ body: 'pdf' }))
  const outcome = await page.evaluate(async () => {
    const { documentsDirectory, downloadFile, getFileInfo } = window.device
    // Both downloads have the same target, so anything the refused one left there would be seen by
    // `getFileInfo` in between.
    const uri = `${documentsDirectory}document.pdf`
    const refused = await downloadFile('/gone.pdf', uri)
    const afterRefusal = await getFileInfo(uri)
    await downloadFile('/there.pdf', uri)
    return { refused, afterRefusal, afterDownload: await getFileInfo(uri) }
  })
  // A 404 resolves with its status instead of rejecting. The body of that answer must not end up
  // in the file; the size of 3 is that of 'pdf'.
  expect(outcome).toEqual({
    refused: { status: 404 },
    afterRefusal: { exists: false, size: 0 },
    afterDownload: { exists: true, size: 3 },
  })
})
