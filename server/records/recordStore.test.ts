import { appendFileSync, mkdtempSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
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
  appendFileSync(path, '[["letters","b","half"],["letters","c","wri')

  const restarted = new RecordStore(path)
  expect(contents(restarted)).toEqual({ b: 'line\nbreak ü' })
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
  for (let round = 0; round < 40; round += 1) {
    store.write([['letters', 'changing', long + round]])
  }
  expect(statSync(path).size).toBeLessThan(20_000_000)
  store.write([['letters', 'last', 2]])
  store.close()
  const restarted = new RecordStore(path)
  expect(contents(restarted)).toEqual({ kept: 1, changing: `${long}39`, last: 2 })
  restarted.close()
})

test('a damaged file is refused rather than half read', () => {
  appendFileSync(path, '[["letters","a",1]]\n[["lett\n[["letters","b",2]]\n')
  expect(() => new RecordStore(path)).toThrow(/damaged at byte 20/)
})
