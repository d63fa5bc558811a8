import { isEqual } from 'lodash-es'
import type { CacheManager } from '#/database/cache'
import { serverClock } from '#/foundations/serverClock'

interface Kept {
  /** Where an unfinished pass through the whole list goes on, and when it first began. */
  ongoingFullLoadAll?: { nextCursor: string; requestStartDatetime: number }
  /** When the last complete pass began. */
  lastLoadAllDatetime?: number
  /** Where an unfinished pass through what has changed goes on. */
  ongoingLoadUpdatesCursor?: string
  ongoingLoadUpdatesStartDatetime?: number
  missingIds?: string[]
}

export interface LoadAllPass {
  cursorToStartAt?: string
  updatedSince?: number
  /** What has changed on the server since then is not certain to be on the device. */
  startedAt: number
}

/**
 * What a store has still to load: the rest of its list, and single items. It is kept beside them, so
 * that the next start goes on where this one ends.
 */
export class Backlog {
  private readonly missingIds = new Set<string>()
  private kept: Kept = {}
  private recalling: Promise<void> | undefined

  constructor(private readonly cache: CacheManager) {}

  /** Single items that were asked for and are not on the device. */
  get missing(): string[] {
    return [...this.missingIds]
  }

  /** What has come just now is in the list that is kept until it is indexed, too. */
  get hasLoadedAll(): boolean {
    return this.hasLoadedList && !this.kept.missingIds && this.missingIds.size === 0
  }

  get hasLoadedAny(): boolean {
    return Boolean(this.kept.lastLoadAllDatetime ?? this.kept.ongoingFullLoadAll)
  }

  add(ids: string[]): void {
    for (const id of ids) {
      this.missingIds.add(id)
    }
  }

  remove(id: string): void {
    this.missingIds.delete(id)
  }

  async choosePass(): Promise<LoadAllPass> {
    await this.recall()
    // By a clock that runs ahead, what is finished next would count as known.
    const now = Math.min(Date.now(), serverClock.now() ?? Date.now())
    const { ongoingFullLoadAll: unfinished, lastLoadAllDatetime: updatedSince } = this.kept
    if (unfinished) {
      return { cursorToStartAt: unfinished.nextCursor, startedAt: unfinished.requestStartDatetime }
    }
    if (updatedSince === undefined) {
      return { startedAt: now }
    }
    const { ongoingLoadUpdatesCursor, ongoingLoadUpdatesStartDatetime } = this.kept
    return ongoingLoadUpdatesCursor
      ? {
          cursorToStartAt: ongoingLoadUpdatesCursor,
          startedAt: ongoingLoadUpdatesStartDatetime ?? updatedSince,
          updatedSince,
        }
      : { startedAt: now, updatedSince }
  }

  async keepResumePoint(
    { startedAt, updatedSince }: LoadAllPass,
    nextCursor: string | undefined,
  ): Promise<void> {
    if (updatedSince === undefined) {
      await this.keep(
        'ongoingFullLoadAll',
        nextCursor ? { nextCursor, requestStartDatetime: startedAt } : undefined,
      )
    } else {
      await this.keep('ongoingLoadUpdatesStartDatetime', nextCursor ? startedAt : undefined)
      await this.keep('ongoingLoadUpdatesCursor', nextCursor)
    }
  }

  async endPass({ startedAt }: LoadAllPass): Promise<void> {
    await this.keep('lastLoadAllDatetime', startedAt)
  }

  /** Gives whether everything has been loaded by that, or no longer is. */
  async keepMissingIds(): Promise<boolean> {
    await this.recall()
    const hadLoadedAll = this.hasLoadedList && !this.kept.missingIds
    await this.keep('missingIds', this.missingIds.size > 0 ? this.missing : undefined)
    return hadLoadedAll !== this.hasLoadedAll
  }

  /** Once what was kept has been removed. */
  forget(): void {
    this.kept = {}
    this.missingIds.clear()
    this.recalling = undefined
  }

  recall(): Promise<void> {
    this.recalling ??= this.cache.getItems(KEYS).then(
      (kept) => {
        this.kept = kept
        this.add(this.kept.missingIds ?? [])
      },
      (error) => {
        this.recalling = undefined
        throw error
      },
    )
    return this.recalling
  }

  private get hasLoadedList(): boolean {
    const { lastLoadAllDatetime, ongoingFullLoadAll, ongoingLoadUpdatesCursor } = this.kept
    return Boolean(lastLoadAllDatetime) && !ongoingFullLoadAll && !ongoingLoadUpdatesCursor
  }

  private async keep<Key extends keyof Kept>(key: Key, value: Kept[Key]): Promise<void> {
    if (isEqual(this.kept[key], value)) {
      return
    }
    await (value === undefined ? this.cache.removeItem(key) : this.cache.setItem(key, value))
    this.kept[key] = value
  }
}

const KEYS = [
  'ongoingFullLoadAll',
  'lastLoadAllDatetime',
  'ongoingLoadUpdatesCursor',
  'ongoingLoadUpdatesStartDatetime',
  'missingIds',
] as const satisfies (keyof Kept)[]
