/*
 * Registers an SQLite VFS that carries out file operations with synchronous node:fs calls, and
 * returns the name under which databases can be opened on it. `xOpen` stores a descriptor under
 * SQLite's file pointer, the other file methods look it up there, and `xClose` removes it.
 * Writing, truncating and deleting call `beforeWrite` first, so whatever that does happens while
 * the disk is still unchanged.
 */
import {
  closeSync,
  existsSync,
  fstatSync,
  ftruncateSync,
  openSync,
  readSync,
  rmSync,
  writeSync,
} from 'node:fs'

const NAME = 'plain-files'

/**
 * SQLite's own build for Node keeps databases in memory only. This lets it work on files, in the way
 * in which it does in the browser: one connection holds a file, and nothing but writes reaches it.
 * `beforeWrite` is called before each of them.
 */
export function openOnFiles(
  // biome-ignore lint/suspicious/noExplicitAny: the package describes its structures wrongly
  { capi, wasm, vfs }: any,
  beforeWrite: () => void,
): string {
  const descriptors = new Map<number, number>()
  const descriptorOf = (file: number) => descriptors.get(file)!
  // The view is taken anew each time, because WebAssembly memory that grows gets another buffer
  // and leaves old views detached.
  const bytesAt = (pointer: number, length: number) =>
    wasm.heap8u().subarray(pointer, pointer + length)
  const ok = () => 0
  // SQLite understands result codes, not exceptions, so a throw becomes `failure`. Work that
  // returns nothing counts as 0, which is success.
  const unless = (failure: number, work: () => unknown) => {
    try {
      return Number(work() ?? 0)
    } catch {
      return failure
    }
  }

  const io = new capi.sqlite3_io_methods()
  // Version 1 has no shared-memory methods. SQLite can then use a write-ahead log only in
  // exclusive locking mode.
  io.$iVersion = 1
  const system = new capi.sqlite3_vfs()
  // `xCurrentTimeInt64` exists from version 2 on; with 1, SQLite would not call it.
  system.$iVersion = 2
  // SQLite allocates this much for each open file. The bare structure is enough, since the
  // descriptors are kept in the map.
  system.$szOsFile = capi.sqlite3_file.structInfo.sizeof
  system.$mxPathname = 1024
  const standard = new capi.sqlite3_vfs(capi.sqlite3_vfs_find(null))
  system.$xRandomness = standard.$xRandomness
  standard.dispose()

  vfs.installVfs({
    io: {
      struct: io,
      methods: {
        xClose: (file: number) => {
          closeSync(descriptorOf(file))
          descriptors.delete(file)
          return 0
        },
        xRead: (file: number, target: number, length: number, offset: bigint) =>
          unless(capi.SQLITE_IOERR_READ, () => {
            const bytes = bytesAt(target, length)
            const count = readSync(descriptorOf(file), bytes, 0, length, Number(offset))
            // SQLite requires the rest of a short read to be zeroed. If 100 bytes are asked for
            // and 40 are there, bytes 40 to 99 become 0 and the short-read code is returned.
            bytes.fill(0, count)
            return count < length ? capi.SQLITE_IOERR_SHORT_READ : 0
          }),
        xWrite: (file: number, source: number, length: number, offset: bigint) =>
          unless(capi.SQLITE_IOERR_WRITE, () => {
            beforeWrite()
            writeSync(descriptorOf(file), bytesAt(source, length), 0, length, Number(offset))
          }),
        xTruncate: (file: number, size: bigint) =>
          unless(capi.SQLITE_IOERR_TRUNCATE, () => {
            beforeWrite()
            ftruncateSync(descriptorOf(file), Number(size))
          }),
        // What was written outlives the process; only a loss of power could take it.
        xSync: ok,
        xFileSize: (file: number, answer: number) => {
          wasm.poke64(answer, BigInt(fstatSync(descriptorOf(file)).size))
          return 0
        },
        xLock: ok,
        xUnlock: ok,
        xCheckReservedLock: (_file: number, answer: number) => {
          wasm.poke32(answer, 0)
          return 0
        },
        // Tells SQLite that the request is not handled here, so that it goes on with its default.
        xFileControl: () => capi.SQLITE_NOTFOUND,
        xSectorSize: () => 4096,
        xDeviceCharacteristics: () => capi.SQLITE_IOCAP_UNDELETABLE_WHEN_OPEN,
      },
    },
    vfs: {
      struct: system,
      name: NAME,
      methods: {
        xAccess: (_vfs: number, path: number, _flags: number, answer: number) => {
          wasm.poke32(answer, existsSync(wasm.cstrToJs(path)) ? 1 : 0)
          return 0
        },
        xDelete: (_vfs: number, path: number) =>
          unless(capi.SQLITE_IOERR_DELETE, () => {
            beforeWrite()
            rmSync(wasm.cstrToJs(path), { force: true })
          }),
        // A copy that fills the whole buffer counts as too long, as there may be no room left for
        // the closing zero.
        xFullPathname: (_vfs: number, path: number, length: number, answer: number) =>
          wasm.cstrncpy(answer, path, length) < length ? 0 : capi.SQLITE_CANTOPEN,
        xOpen: (_vfs: number, name: number, file: number, flags: number, answer: number) =>
          unless(capi.SQLITE_CANTOPEN, () => {
            const path = wasm.cstrToJs(name)
            const canCreate = Boolean(flags & capi.SQLITE_OPEN_CREATE)
            // 'w+' empties a file, so it is used only where none exists and SQLite allows creating
            // one. For a missing file that may not be created, 'r+' throws and the open fails.
            descriptors.set(file, openSync(path, existsSync(path) || !canCreate ? 'r+' : 'w+'))
            const record = new capi.sqlite3_file(file)
            // Set only after the file has opened: SQLite calls `xClose` on a file that has methods
            // even if its opening failed, and there would be no descriptor to close.
            record.$pMethods = io.pointer
            record.dispose()
            if (answer) wasm.poke32(answer, flags)
          }),
        xGetLastError: ok,
        xSleep: ok,
        xCurrentTimeInt64: (_vfs: number, answer: number) => {
          // SQLite counts milliseconds from the Julian epoch, which lies 2,440,587.5 days of
          // 86,400,000 ms before 1970.
          wasm.poke64(answer, 210_866_760_000_000n + BigInt(Date.now()))
          return 0
        },
      },
    },
  })
  return NAME
}
