/*
 * Keeps bytes on disk in one folder per account, each file under a hash of its name. Reads, writes
 * and single removals get their path from the same helper, which also creates the account's
 * folder. A write first fills a neighbour ending in ".new" and then renames it, so that a reader
 * finds either the old bytes or all of the new ones.
 */
import { createHash } from 'node:crypto'
import { createReadStream, createWriteStream, existsSync, mkdirSync } from 'node:fs'
import { link, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { Readable, Transform } from 'node:stream'
import { pipeline } from 'node:stream/promises'

export class FileTooLargeError extends Error {}

/** The bytes of uploads, books and pictures, by account and name. */
export class FileStore {
  constructor(private readonly folder: string) {}

  async read(accountId: string, name: string): Promise<Buffer | undefined> {
    const path = this.path(accountId, name)
    return existsSync(path) ? await readFile(path) : undefined
  }

  /** For files that memory need not hold. */
  readStream(accountId: string, name: string): Readable | undefined {
    const path = this.path(accountId, name)
    return existsSync(path) ? createReadStream(path) : undefined
  }

  async write(accountId: string, name: string, bytes: Uint8Array): Promise<void> {
    const path = this.path(accountId, name)
    // The flush puts the bytes on the disk before the rename makes them visible; without it a
    // power cut could leave the name on an incomplete file.
    await writeFile(`${path}.new`, bytes, { mode: 0o600, flush: true })
    await rename(`${path}.new`, path)
  }

  async writeStream(
    accountId: string,
    name: string,
    body: ReadableStream<Uint8Array>,
    sizeLimit: number,
  ): Promise<void> {
    const path = this.path(accountId, name)
    let size = 0
    // Counts bytes as they pass, so the body need not be held whole. With a limit of 10, chunks of
    // 6 and 4 pass, and one byte more fails the pipeline.
    const limit = new Transform({
      transform(chunk: Buffer, _encoding, done) {
        size += chunk.length
        done(size > sizeLimit ? new FileTooLargeError() : null, chunk)
      },
    })
    try {
      await pipeline(
        Readable.fromWeb(body as import('node:stream/web').ReadableStream),
        limit,
        createWriteStream(`${path}.new`, { mode: 0o600, flush: true }),
      )
      await rename(`${path}.new`, path)
    } catch (error) {
      // What stood under this name before is untouched. The force option covers a failure before
      // the new file existed.
      await rm(`${path}.new`, { force: true })
      throw error
    }
  }

  /** Under another name the files outlive their account. They take no room of their own. */
  async keepAll(accountId: string, keeper: string): Promise<void> {
    const [from, to] = [accountId, keeper].map((it) => join(this.folder, it)) as [string, string]
    mkdirSync(to, { recursive: true, mode: 0o700 })
    for (const name of existsSync(from) ? await readdir(from) : []) {
      if (!name.endsWith('.new')) {
        // Somebody may delete it just now.
        await link(join(from, name), join(to, name)).catch(() => {})
      }
    }
  }

  async removeAll(accountId: string): Promise<void> {
    await rm(join(this.folder, accountId), { recursive: true, force: true })
  }

  async remove(accountId: string, name: string): Promise<void> {
    await rm(this.path(accountId, name), { force: true })
  }

  /** Names come from outside; what lies on the disk never does. */
  private path(accountId: string, name: string): string {
    const folder = join(this.folder, accountId)
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    // Hex digits cannot lead out of the folder or end in ".new", whatever the name holds. Another
    // hash or length would make stored files impossible to find.
    return join(folder, createHash('sha256').update(name).digest('hex').slice(0, 32))
  }
}
