/**
 * Lets reads run side by side and every write alone, in the order in which they were asked for. So
 * nobody reads rows that may still be rolled back, and what a read answers is exactly what the
 * changes announced so far have made.
 */
export class ReadWriteLock {
  private lastWrite: Promise<unknown> = Promise.resolve()
  private readonly reads = new Set<Promise<unknown>>()

  read<T>(run: () => Promise<T>): Promise<T> {
    const result = this.lastWrite.then(run)
    const settled = result.then(ignore, ignore)
    this.reads.add(settled)
    settled.then(() => this.reads.delete(settled))
    return result
  }

  write<T>(run: () => Promise<T>): Promise<T> {
    const result = Promise.all([this.lastWrite, ...this.reads]).then(run)
    this.lastWrite = result.then(ignore, ignore)
    return result
  }
}

/** Whoever asked for the run gets its failure; those who wait for their turn need not know. */
const ignore = () => {}
