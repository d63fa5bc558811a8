import { makeLogger } from '#/foundations/logger'
import { background } from '#/syncing/gates/background'

const logger = makeLogger('unindexedDocuments')

const CACHE_KEY = 'searchUnindexedIds'

/**
 * The documents whose last change has not reached the index. They are kept on the device: should the
 * app end first, nothing else would ever tell the index of that change.
 */
export class UnindexedDocuments {
  /** With the number of their changes that wait. */
  private readonly counts = new Map<string, number>()
  private isSaveDue = false

  async readLeftOver(): Promise<string[]> {
    return ((await background.getCacheItem(CACHE_KEY)) as string[] | null) ?? []
  }

  add(id: string): void {
    this.count(id, 1)
  }

  remove(id: string): void {
    this.count(id, -1)
  }

  private count(id: string, step: number): void {
    const count = (this.counts.get(id) ?? 0) + step
    if (count > 0) {
      this.counts.set(id, count)
    } else {
      this.counts.delete(id)
    }
    if (!this.isSaveDue) {
      this.isSaveDue = true
      // Once for all documents of a write.
      void Promise.resolve().then(() => this.save())
    }
  }

  private async save(): Promise<void> {
    this.isSaveDue = false
    try {
      await background.setCacheItem(CACHE_KEY, [...this.counts.keys()])
    } catch (error) {
      // The changes are indexed all the same, unless the app ends first.
      logger.warn('Could not keep the ids', { error })
    }
  }
}
