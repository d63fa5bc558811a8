/*
 * Checks the record store against real files in a temporary folder, made anew for each test. Most
 * tests write, close the store and open another on the same path, because just a second start
 * shows what really reached the file. The others watch the file's size or identity to tell whether
 * it was written anew.
 */
import { appendFileSync, existsSync, mkdtempSync, rmSync, statSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { addHtmlInSteps, writeJsonInSteps } from './longJson'
import { RecordStore } from './recordStore'

let folder: string
let path: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'ombrel-records-'))
  path = join(folder, 'records.jsonl')
})
afterEach(() => rmSync(folder, { recursive: true }))

const contents = (store: RecordStore) => Object.fromEntries(store.table('letters'))

test('a write that a kill cut short is gone, whole, and later ones are readable', () => {
  const store = new RecordStore(path)
  store.write([
    ['letters', 'a', 'first'],
    ['letters', 'b', 'line\nbreak ü'],
  ])
  store.write([['letters', 'a']])
  store.close()
  // No line end, as after a kill. The change to `b` is complete in itself but must go with the
  // rest of its line.
  appendFileSync(path, '[["letters","b","half"],["letters","c","wri')

  const restarted = new RecordStore(path)
  expect(contents(restarted)).toEqual({ b: 'line\nbreak ü' })
  // Would be glued to the unfinished line, and lost at the next start, if that were still in the
  // file.
  restarted.write([['letters', 'd', 'new']])
  restarted.close()
  const again = new RecordStore(path)
  expect(contents(again)).toEqual({ b: 'line\nbreak ü', d: 'new' })
  again.close()
})

test('outdated records do not fill the disk', () => {
  const store = new RecordStore(path)
  const long = 'x'.repeat(1_000_000)
  store.write([['letters', 'kept', 1]])
  // Writes 40 MB in all, while the store compacts above 16 MiB once most is outdated.
  for (let round = 0; round < 40; round += 1) {
    store.write([['letters', 'changing', long + round]])
  }
  expect(statSync(path).size).toBeLessThan(20_000_000)
  // Shows that writing goes on in the new file after the old one was replaced.
  store.write([['letters', 'last', 2]])
  store.close()
  const restarted = new RecordStore(path)
  expect(contents(restarted)).toEqual({ kept: 1, changing: `${long}39`, last: 2 })
  restarted.close()
})

test('on a full disk changes are stored all the same, and the file is written anew later', () => {
  // The store measures its pause after a failure with `performance.now()`, so the test has to move
  // that clock.
  vi.useFakeTimers()
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const half = `${path}.new`
  // This device opens normally but fails each write for want of space. The store's clean-up
  // removes the link, so a later attempt gets a real file.
  symlinkSync('/dev/full', half)
  const store = new RecordStore(path)
  const long = 'x'.repeat(9_000_000)
  for (const round of [1, 2, 3]) {
    store.write([['letters', 'changing', long + round]])
  }
  // The second round tries to compact and fails; the third falls within the pause.
  expect(warn).toHaveBeenCalledOnce()
  expect(existsSync(half)).toBe(false)
  expect(statSync(path).size).toBeGreaterThan(27_000_000)
  // Well past the pause of ten minutes. The next write then tries again.
  vi.advanceTimersByTime(3_600_000)
  store.write([['letters', 'last', 2]])
  expect(statSync(path).size).toBeLessThan(10_000_000)
  store.close()
  const restarted = new RecordStore(path)
  expect(contents(restarted)).toEqual({ changing: `${long}3`, last: 2 })
  restarted.close()
  vi.useRealTimers()
})

test('outdated records do not fill the disk of a server that is often restarted', () => {
  // Two bytes per character in UTF-8: sizes counted in characters would miss half of what is
  // outdated.
  const list = 'ü'.repeat(2_000_000)
  for (let day = 0; day < 10; day += 1) {
    const store = new RecordStore(path)
    store.write([
      ['letters', `${day}`, day],
      ['letters', 'list', list + day],
    ])
    store.close()
  }
  expect(statSync(path).size).toBeLessThan(20_000_000)
  const restarted = new RecordStore(path)
  expect(contents(restarted)).toMatchObject({ 0: 0, 9: 9, list: `${list}9` })
  restarted.close()
})

test('a long text that is read and written in pieces stays whole, also a sign that is cut in two', async () => {
  // The three leading characters shift the emoji, so that a cut after 250,000 bytes, or as many
  // UTF-16 units, falls inside one. The quote and the line break need escaping.
  const html = `"\n.${'😀'.repeat(300_000)}`
  // `read` brings the pieces it was decoded in, while `plain` has to be cut up.
  const records = { read: await addHtmlInSteps({ id: 1 }, Buffer.from(html)), plain: { html } }
  const store = new RecordStore(path)
  for (const [key, record] of Object.entries(records)) {
    store.write([
      ['letters', key, record, await writeJsonInSteps(record, 'html')],
      ['others', key, 1],
    ])
  }
  store.close()
  const restarted = new RecordStore(path)
  expect(contents(restarted)).toEqual({ read: { id: 1, html }, plain: { html } })
  restarted.close()
})

test('a file that has only grown is not written anew', () => {
  const store = new RecordStore(path)
  // Compacting puts another file in place, which would change the inode. At 17 MB the file is past
  // the minimum size, but nothing in it is outdated.
  const { ino } = statSync(path)
  store.write([['letters', 'book', 'x'.repeat(17_000_000)]])
  expect(statSync(path).ino).toBe(ino)
  store.close()
})

test('a damaged file is refused rather than half read', () => {
  // The broken line has an end, so it is no write cut short. The first line takes 19 bytes and its
  // line end, hence byte 20.
  appendFileSync(path, '[["letters","a",1]]\n[["lett\n[["letters","b",2]]\n')
  expect(() => new RecordStore(path)).toThrow(/damaged at byte 20/)
})
