import { EventEmitter2 } from 'eventemitter2'
import { Cache } from '#/database/cache'
import { accountWork, followsFromAccountEnd } from '#/foundations/accountWork'
import { isMobile } from '#/foundations/build/environmentFlags'
import { delay } from '#/foundations/delay'
import { type CorvalenLogger, makeLogger } from '#/foundations/logger'
import { ItemFetcher, type ItemStoreOptions } from '#/syncing/background/items/ItemFetcher'
import { ItemStoreEvent } from '#/syncing/gates/backgroundPortalEvents'

const CacheKey = {
  /** Where an unfinished pass through the whole list goes on, and when it first began. */
  OngoingFullLoadAll: 'ongoingFullLoadAll',
  /** When the last complete pass began. */
  LastLoadAll: 'lastLoadAllDatetime',
  /** Where an unfinished pass through what has changed goes on. */
  OngoingUpdatesCursor: 'ongoingLoadUpdatesCursor',
  OngoingUpdatesStart: 'ongoingLoadUpdatesStartDatetime',
} as const

/** Lets the screen draw while a long page is stored. */
const PAUSE_PER_ITEM_MS = isMobile ? 5 : 1

interface LoadAllPass {
  cursorToStartAt?: string
  updatedSince?: number
  /** What has changed on the server since then is not certain to be on the device. */
  startedAt: number
}

/** Keeps the items of one list endpoint on the device, and tells of every arrival. */
export class CacheBackedStore<Item extends object> extends EventEmitter2 {
  readonly name: string
  hasLoadedAll = false
  hasLoadedAny = false

  private readonly idPropertyName: keyof Item
  private readonly fetcher: ItemFetcher<Item>
  private readonly cache: ReturnType<typeof Cache.createInstance>
  private readonly logger: CorvalenLogger
  private ongoingPass: Promise<void> | undefined
  /** What was asked for before the last of them is not kept: it may be somebody else's by now. */
  private clearingCount = 0

  constructor(options: ItemStoreOptions) {
    super({ ignoreErrors: true })
    this.name = options.name
    this.idPropertyName = (options.idPropertyName ?? 'id') as keyof Item
    this.fetcher = new ItemFetcher(options)
    this.cache = Cache.createInstance({ name: `store__${options.name}`, file: 'contents' })
    this.logger = makeLogger(`${options.name} store`)
  }

  /** What can't be had is missing from the answer; failures are only logged. */
  async loadByIds(idsToLoad: string[], shouldBypassCache = false): Promise<Record<string, Item>> {
    if (idsToLoad.length === 0) {
      throw new Error('No IDs given')
    }
    const { clearingCount } = this
    try {
      const itemsById = shouldBypassCache
        ? {}
        : ((await this.tryStorage(() => this.readFromCache(idsToLoad))) ?? {})
      const cachedItems = Object.values(itemsById)
      if (cachedItems.length > 0) {
        this.emit(ItemStoreEvent.ReceivedById, { items: cachedItems, missingIds: [] })
      }
      const idsToFetch = idsToLoad.filter((id) => !Object.hasOwn(itemsById, id))
      if (idsToFetch.length > 0) {
        const fetchedItems = await this.fetcher.fetchItemsById({
          idsToFetch,
          onItemPageReceived: async (items, requestedIds) => {
            await this.tryStorage(() => this.upsertIntoCache(items, clearingCount))
            if (items.length > 0) {
              this.emit(ItemStoreEvent.ReceivedFromServer, { items })
            }
            const receivedIds = new Set(items.map((item) => this.getId(item)))
            const missingIds = requestedIds.filter((id) => !receivedIds.has(id))
            this.emit(ItemStoreEvent.ReceivedById, { items, missingIds })
          },
        })
        Object.assign(itemsById, this.keyById(fetchedItems))
      }
      return itemsById
    } catch (error) {
      this.logger.error('Error while loading by IDs', { error: String(error), ids: idsToLoad })
      return {}
    }
  }

  /** Pages through the whole list the first time, and from then on through what has changed. */
  loadAll(): Promise<void> {
    if (!this.ongoingPass) {
      const pass = this.runLoadAllPass().finally(() => {
        if (this.ongoingPass === pass) {
          this.ongoingPass = undefined
        }
      })
      this.ongoingPass = pass
    }
    return this.ongoingPass
  }

  /** A pass through the list ends there: the next one begins it anew. */
  async clearCache(): Promise<void> {
    this.clearingCount++
    await this.cache.clear()
    this.ongoingPass = undefined
    this.hasLoadedAll = false
  }

  private async runLoadAllPass(): Promise<void> {
    const { clearingCount } = this
    const { cursorToStartAt, updatedSince, startedAt } = await this.choosePass()
    await this.fetcher.fetchItemsByCursor({
      cursorToStartAt,
      updatedSince,
      onItemPageReceived: async (items, _requestedIds, nextCursor) => {
        await this.upsertIntoCache(items, clearingCount)
        this.assertIsNotCleared(clearingCount)
        this.hasLoadedAny = true
        this.emitLoadedStatusChangedEvent()
        // The next page waits until this one is indexed: pages would pile up in memory, and one that
        // the end of the app cut short must come again.
        if (items.length > 0) {
          await this.emitAsync(ItemStoreEvent.ReceivedFromServer, { items })
          this.assertIsNotCleared(clearingCount)
        }
        await this.keepResumePoint({
          isFullPass: updatedSince === undefined,
          nextCursor,
          startedAt,
        })
      },
    })
    this.assertIsNotCleared(clearingCount)
    this.hasLoadedAll = true
    this.emitLoadedStatusChangedEvent()
    await this.cache.setItem(CacheKey.LastLoadAll, startedAt)
  }

  private async choosePass(): Promise<LoadAllPass> {
    const now = Date.now()
    const unfinished = await this.cache.getItem(CacheKey.OngoingFullLoadAll)
    if (unfinished) {
      const { nextCursor, requestStartDatetime } = unfinished as {
        nextCursor: string
        requestStartDatetime: number
      }
      return { cursorToStartAt: nextCursor, startedAt: requestStartDatetime }
    }
    const updatedSince = (await this.cache.getItem(CacheKey.LastLoadAll)) as number | null
    if (updatedSince === null) {
      return { startedAt: now }
    }
    const cursor = (await this.cache.getItem(CacheKey.OngoingUpdatesCursor)) as string | null
    if (!cursor) {
      return { startedAt: now, updatedSince }
    }
    const firstStart = (await this.cache.getItem(CacheKey.OngoingUpdatesStart)) as number | null
    return { cursorToStartAt: cursor, startedAt: firstStart ?? updatedSince, updatedSince }
  }

  private async keepResumePoint({
    isFullPass,
    nextCursor,
    startedAt,
  }: {
    isFullPass: boolean
    nextCursor: string | undefined
    startedAt: number
  }): Promise<void> {
    if (isFullPass) {
      await (nextCursor
        ? this.cache.setItem(CacheKey.OngoingFullLoadAll, {
            nextCursor,
            requestStartDatetime: startedAt,
          })
        : this.cache.removeItem(CacheKey.OngoingFullLoadAll))
    } else if (nextCursor) {
      await this.cache.setItem(CacheKey.OngoingUpdatesStart, startedAt)
      await this.cache.setItem(CacheKey.OngoingUpdatesCursor, nextCursor)
    } else {
      await this.cache.removeItem(CacheKey.OngoingUpdatesCursor)
      await this.cache.removeItem(CacheKey.OngoingUpdatesStart)
    }
  }

  private assertIsNotCleared(clearingCount: number): void {
    if (clearingCount !== this.clearingCount) {
      throw new Error('The store was cleared meanwhile')
    }
  }

  private async upsertIntoCache(items: Item[], clearingCount: number): Promise<void> {
    const startedAt = performance.now()
    for (const item of items) {
      if (clearingCount !== this.clearingCount) {
        return
      }
      await this.cache.setItem(makeItemCacheKey(this.getId(item)), item)
      await delay(PAUSE_PER_ITEM_MS)
    }
    const duration = Math.round(performance.now() - startedAt)
    this.logger.debug(`upsertIntoCache took ${duration}ms`, { itemCount: items.length })
  }

  /** What somebody waits for is handed on also where it can't be kept, as on a full device. */
  private async tryStorage<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
    try {
      return await work()
    } catch (error) {
      if (followsFromAccountEnd(error)) {
        throw error
      }
      this.logger.error('The storage on this device failed', { error: String(error) })
      return undefined
    }
  }

  private async readFromCache(ids: string[]): Promise<Record<string, Item>> {
    const itemsByKey = await accountWork.run(() => this.cache.getItems(ids.map(makeItemCacheKey)))
    return this.keyById(Object.values(itemsByKey) as Item[])
  }

  private emitLoadedStatusChangedEvent(): void {
    const { hasLoadedAll, hasLoadedAny } = this
    this.emit(ItemStoreEvent.LoadedStateChanged, { hasLoadedAll, hasLoadedAny })
  }

  private readonly getId = (item: Item): string => String(item[this.idPropertyName])

  private readonly keyById = (items: Item[]): Record<string, Item> =>
    Object.fromEntries(items.map((item) => [this.getId(item), item]))
}

const makeItemCacheKey = (id: string): string => `item__${id}`
