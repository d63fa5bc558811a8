/*
 * Runs the database and key-value modules against a device that is wiped before each test. A
 * restart is played by loading the modules anew: their state in memory starts empty, while what
 * was committed to the device is still there to be found.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { wipeNodeDevice } from '#/platform/nodeDevice'

/** The app's modules, loaded anew as after a restart. */
async function startApp() {
  // Without this, the second import would hand back the cached modules with their open
  // connections.
  vi.resetModules()
  return { ...(await import('#/platform/sqlite')), ...(await import('#/platform/keyValueStore')) }
}

beforeEach(wipeNodeDevice)

test('a restarted app finds what it had committed, and nothing else', async () => {
  const before = await (await startApp()).openDatabase('sqlite')
  await before.run('CREATE TABLE notes (id TEXT)')
  await before.run('INSERT INTO notes VALUES (?)', ['kept'])
  // Nothing commits this transaction, so its row must be gone after the restart.
  await before.run('BEGIN')
  await before.run('INSERT INTO notes VALUES (?)', ['lost'])

  const after = await (await startApp()).openDatabase('sqlite')
  expect(await after.all('SELECT id FROM notes')).toEqual([{ id: 'kept' }])
})

test('statements of one turn run in order, and a failing one fails alone', async () => {
  const database = await (await startApp()).openDatabase('sqlite')
  // All five are asked for without waiting, so the results rest on their order: the second 'a'
  // breaks the primary key, 'b' still goes in, and the count is 2.
  const outcomes = await Promise.allSettled([
    database.run('CREATE TABLE notes (id TEXT PRIMARY KEY)'),
    database.run('INSERT INTO notes VALUES (?)', ['a']),
    database.run('INSERT INTO notes VALUES (?)', ['a']),
    database.run('INSERT INTO notes VALUES (?)', ['b']),
    database.all('SELECT count(*) AS count FROM notes'),
  ])
  expect(outcomes.map(({ status }) => status === 'fulfilled')).toEqual([
    true,
    true,
    false,
    true,
    true,
  ])
  expect(outcomes.at(-1)).toMatchObject({ value: [{ count: 2 }] })
})

test('a file stays open until its last user closes it', async () => {
  const { openDatabase } = await startApp()
  const [first, second] = await Promise.all([openDatabase('sqlite'), openDatabase('sqlite')])
  await first.close()
  // Closing twice must not use up the other user's hold on the file.
  await first.close()
  await expect(first.all('SELECT 1')).rejects.toThrow('Database is closed: sqlite')
  expect(await second.all('SELECT 1 AS one')).toEqual([{ one: 1 }])
})

test('key-value stores keep apart by name', async () => {
  const { keyValueStore } = await startApp()
  const [cache, settings] = [keyValueStore('cache'), keyValueStore('settings')]
  // Both stores use the key 'a'. The empty string under 'b' must come back as a value, unlike a
  // key that is missing.
  await Promise.all([cache.set('a', '1'), cache.set('b', ''), settings.set('a', '2')])
  expect(await cache.getMany(['a', 'b', 'missing'])).toEqual({ a: '1', b: '' })
  await cache.clear()
  expect([await cache.keys(), await settings.get('a'), await cache.get('a')]).toEqual([
    [],
    '2',
    null,
  ])
})

test.each([
  ['has a damaged page', "SELECT pageno FROM dbstat WHERE name = 'entries' LIMIT 1 OFFSET 3"],
  ['is no database', '1'],
])('a file of key-values that %s is replaced, with what can still be read', async (_, page) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { keyValueStore, openDatabase } = await startApp()
  const keys = Array.from({ length: 99 }, (_, index) => `${index + 100}`)
  const store = keyValueStore('settings')
  // Each value has 900 characters, so the 99 of them spread over many pages and one bad page costs
  // only a few.
  await Promise.all(keys.map((key) => store.set(key, key.repeat(300))))
  const file = await openDatabase('key-values')
  // Fills one whole page with FF bytes: the fourth that dbstat lists for the table, or page 1,
  // which holds the file's header.
  await file.run(
    `UPDATE sqlite_dbpage SET data = unhex(replace(hex(zeroblob(length(data))), '00', 'FF')) WHERE pgno = (${page})`,
  )

  const restarted = (await startApp()).keyValueStore('settings')
  // Two reads at once both meet the damage, and must agree on what was saved.
  const [found, again] = await Promise.all([restarted.getMany(keys), restarted.getMany(keys)])
  expect(again).toEqual(found)
  expect(Object.keys(found).length > 80 || page === '1').toBe(true)
  await restarted.set('100', 'new')
  expect(await restarted.get('100')).toBe('new')
})
