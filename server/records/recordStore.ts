import {
  closeSync,
  fdatasyncSync,
  fsyncSync,
  ftruncateSync,
  mkdirSync,
  openSync,
  readSync,
  renameSync,
  rmSync,
  writeSync,
} from 'node:fs'
import { dirname } from 'node:path'
import { log } from '../log'
import { type JsonPieces, lengthOf, toBlocks, writeList } from './longJson'

/** A record without a value is removed. A large value brings its JSON along, written beforehand. */
export type Change = [table: string, key: string, value?: unknown, json?: JsonPieces]

/** Below this size the file is left alone, however much of it is outdated. */
const SMALLEST_FILE_TO_COMPACT = 16 * 1024 * 1024

/** After a failure, most often for want of space. */
const COMPACT_AGAIN_AFTER_MS = 600_000

const PIECE_SIZE = 1024 * 1024

const NEW_LINE = 0x0a

/**
 * Named tables of JSON records, held in memory and kept in one file.
 *
 * Each transaction is one line at the end of the file, so it is stored whole or not at all: a line
 * that a kill cut short is dropped at the next start. When most of the file is outdated it is
 * written anew beside the old one and takes its place in one step.
 */
export class RecordStore {
  private readonly tables = new Map<string, Map<string, unknown>>()
  private file: number
  private size = 0
  /** Roughly: what was in use when the file was opened or written anew, and the records added since. */
  private sizeInUse = 0
  private compactsFrom = 0

  constructor(private readonly path: string) {
    mkdirSync(dirname(path), { recursive: true })
    this.file = openSync(path, 'a+', 0o600)
    this.load()
    ftruncateSync(this.file, this.size)
  }

  /** The records of a table in the order of their first write. They are shared: never change one. */
  table<T>(name: string): ReadonlyMap<string, T> {
    return this.writableTable(name) as ReadonlyMap<string, T>
  }

  /** Stores all changes or, when writing fails, none. */
  write(changes: Change[]): void {
    if (changes.length === 0) {
      return
    }
    const records = changes.map(writeChange)
    const line = toBlocks([...writeList(records), '\n'])
    try {
      for (const block of line) {
        writeWhole(this.file, block)
      }
      // Devices forget what the server has taken. A power cut must not take it back.
      fdatasyncSync(this.file)
    } catch (error) {
      // Half a line in the middle of the file would make the later ones unreadable.
      ftruncateSync(this.file, this.size)
      throw error
    }
    this.size += lengthOf(line)
    for (const [index, [table, key]] of changes.entries()) {
      this.sizeInUse += this.table(table).has(key) ? 0 : lengthOf(records[index]!)
    }
    this.apply(changes)
    const isDue = this.size > Math.max(SMALLEST_FILE_TO_COMPACT, 2 * this.sizeInUse)
    if (isDue && performance.now() >= this.compactsFrom) {
      try {
        this.compact()
      } catch (error) {
        // The changes are stored, and the old file serves as well.
        this.compactsFrom = performance.now() + COMPACT_AGAIN_AFTER_MS
        log.warn('The records could not be written anew', { reason: (error as Error).message })
      }
    }
  }

  /** Removes whole tables, and what they held from the file too. */
  dropTables(isDropped: (name: string) => boolean): void {
    for (const name of [...this.tables.keys()].filter(isDropped)) {
      this.tables.delete(name)
    }
    this.compact()
  }

  close(): void {
    closeSync(this.file)
  }

  private writableTable(name: string): Map<string, unknown> {
    let table = this.tables.get(name)
    if (!table) {
      table = new Map()
      this.tables.set(name, table)
    }
    return table
  }

  private apply(changes: Change[]): void {
    for (const [table, key, value] of changes) {
      if (value === undefined) {
        this.writableTable(table).delete(key)
      } else {
        this.writableTable(table).set(key, value)
      }
    }
  }

  private load(): void {
    let outdated = 0
    for (const line of readLines(this.file)) {
      for (const change of parseLine(line.toString(), this.path, this.size)) {
        const [table, key, value] = change
        const replaced = this.table(table).get(key)
        outdated += replaced === undefined ? 0 : sizeOf([table, key, replaced])
        outdated += value === undefined ? sizeOf(change) : 0
        this.apply([change])
      }
      this.size += line.length + 1
    }
    this.sizeInUse = this.size - outdated
  }

  private compact(): void {
    const newPath = `${this.path}.new`
    const newFile = openSync(newPath, 'w', 0o600)
    let size = 0
    try {
      for (const [name, records] of this.tables) {
        for (const [key, value] of records) {
          const line = Buffer.from(`${JSON.stringify([[name, key, value]])}\n`)
          writeWhole(newFile, line)
          size += line.length
        }
      }
      fsyncSync(newFile)
      renameSync(newPath, this.path)
    } catch (error) {
      // Half a file would keep the space that was missing.
      rmSync(newPath, { force: true })
      throw error
    } finally {
      closeSync(newFile)
    }
    closeSync(this.file)
    this.file = openSync(this.path, 'a', 0o600)
    this.size = size
    this.sizeInUse = size
  }
}

function writeChange(change: Change): JsonPieces {
  const [table, key, , json] = change
  return json
    ? [JSON.stringify([table, key]).slice(0, -1), ',', ...json, ']']
    : [JSON.stringify(change)]
}

const sizeOf = (change: Change) => Buffer.byteLength(JSON.stringify(change))

/** All lines that have an end. The file may be larger than what can be read at once. */
function* readLines(file: number): Generator<Buffer> {
  let begun: Buffer[] = []
  for (let position = 0; ; ) {
    const buffer = Buffer.allocUnsafe(PIECE_SIZE)
    const piece = buffer.subarray(0, readSync(file, buffer, 0, PIECE_SIZE, position))
    if (piece.length === 0) {
      return
    }
    position += piece.length
    let start = 0
    for (let end = piece.indexOf(NEW_LINE); end >= 0; end = piece.indexOf(NEW_LINE, start)) {
      yield Buffer.concat([...begun, piece.subarray(start, end)])
      begun = []
      start = end + 1
    }
    begun.push(piece.subarray(start))
  }
}

function writeWhole(file: number, bytes: Uint8Array): void {
  for (let written = 0; written < bytes.length; ) {
    written += writeSync(file, bytes, written)
  }
}

function parseLine(line: string, path: string, position: number): Change[] {
  try {
    return JSON.parse(line)
  } catch {
    throw new Error(
      `${path} is damaged at byte ${position}. Restore it from a copy, or delete it to start with a fresh sample library.`,
    )
  }
}
