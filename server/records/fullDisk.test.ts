import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { RecordStore } from './recordStore'

const disk = vi.hoisted(() => ({ isFull: false }))
vi.mock('node:fs', async (importOriginal) => {
  const fs = await importOriginal<typeof import('node:fs')>()
  const writeSync = (file: number, bytes: Uint8Array, offset = 0) => {
    if (disk.isFull && offset > 0) {
      throw new Error('ENOSPC')
    }
    return disk.isFull
      ? fs.writeSync(file, bytes.subarray(0, 10))
      : fs.writeSync(file, bytes, offset)
  }
  return { ...fs, writeSync }
})

test('a write for which there was only half the room leaves nothing', () => {
  const path = join(mkdtempSync(join(tmpdir(), 'full-disk-')), 'records.jsonl')
  const store = new RecordStore(path)
  store.write([['table', 'a', 1]])
  disk.isFull = true
  expect(() => store.write([['table', 'b', 'too long for what is left']])).toThrow('ENOSPC')
  disk.isFull = false
  store.write([['table', 'c', 3]])
  store.close()
  expect([...new RecordStore(path).table('table')]).toEqual([
    ['a', 1],
    ['c', 3],
  ])
})
