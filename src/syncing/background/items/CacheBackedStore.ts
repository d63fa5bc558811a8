import { EventEmitter2 } from 'eventemitter2'
import { Cache } from '#/database/cache'
import { accountWork, followsFromAccountEnd } from '#/foundations/accountWork'
import { isMobile } from '#/foundations/build/environmentFlags'
import { delay } from '#/foundations/delay'
import { type CorvalenLogger, makeLogger } from '#/foundations/logger'
import { DiskFullError } from '#/platform/sqlite/errors'
import { Backlog } from '#/syncing/background/items/Backlog'
import { ItemFetcher, type ItemStoreOptions } from '#/syncing/background/items/ItemFetcher'
import { ItemStoreEvent } from '#/syncing/gates/backgroundPortalEvents'

/** Lets the screen draw while a long page is stored. */
const PAUSE_PER_ITEM_MS = isMobile ? 5 : 1

const ROOM_CHECK_KEY = 'roomCheck'
/** About as much as a page of items takes. */
const NEEDED_ROOM = 4_000_000

interface CacheBackedStoreOptions<Item> extends ItemStoreOptions {
  /** What the server has not finished is told of, but not kept: it is still to come. */
  isFinished?: (item: Item) => boolean
}

/** Keeps the items of one list endpoint on the device, and tells of every arrival. */
export class CacheBackedStore<Item extends object> extends EventEmitter2 {
  readonly name: string
  readonly backlog: Backlog

  private readonly options: CacheBackedStoreOptions<Item>
  private readonly idPropertyName: keyof Item
  private readonly fetcher: ItemFetcher<Item>
  private readonly cache: ReturnType<typeof Cache.createInstance>
  private readonly logger: CorvalenLogger
  private ongoingPass: Promise<void> | undefined
  /** What was asked for before the last of them is not kept: it may be somebody else's by now. */
  private clearingCount = 0
  private isFull = false

  constructor(options: CacheBackedStoreOptions<Item>) {
    super({ ignoreErrors: true })
    this.options = options
    this.name = options.name
    this.idPropertyName = (options.idPropertyName ?? 'id') as keyof Item
    this.fetcher = new ItemFetcher(options)
    this.cache = Cache.createInstance({ name: `store__${options.name}`, file: 'contents' })
    this.backlog = new Backlog(this.cache)
    this.logger = makeLogger(`${options.name} store`)
  }

  /** What an earlier run has loaded counts once the backlog was recalled. */
  get hasLoadedAll(): boolean {
    return this.backlog.hasLoadedAll
  }

  get hasLoadedAny(): boolean {
    return this.backlog.hasLoadedAny
  }

  /** What can't be had is missing from the answer; failures are only logged. */
  async loadByIds(idsToLoad: string[], shouldBypassCache = false): Promise<Record<string, Item>> {
    if (idsToLoad.length === 0) {
      throw new Error('No IDs given')
    }
    const { clearingCount } = this
    const tellings: Promise<unknown>[] = []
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
        // Else nothing is known to be missing.
        if (!this.options.couldServerReturnFewerItemsThanRequested) {
          this.backlog.add(idsToFetch)
        }
        const fetchedItems = await this.fetcher.fetchItemsById({
          idsToFetch,
          onItemPageReceived: async (items, requestedIds) => {
            await this.tryStorage(() => this.upsertIntoCache(items, clearingCount))
            if (items.length > 0) {
              tellings.push(this.emitAsync(ItemStoreEvent.ReceivedFromServer, { items }))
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
    } finally {
      // Nobody waits for that. Should the app end before they are indexed, they come again.
      void Promise.allSettled(tellings).then(() => this.keepMissingIds())
    }
  }

  /** These need not come any more. */
  async giveUp(ids: string[]): Promise<void> {
    for (const id of ids) {
      this.backlog.remove(id)
    }
    await this.keepMissingIds()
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
    this.backlog.forget()
  }

  /**
   * Fails while the device is full. Only after a write that failed for it is this tried out: to fetch
   * texts for nothing would cost the person more.
   */
  async assertHasRoom(): Promise<void> {
    if (this.isFull) {
      await this.cache.setItem(ROOM_CHECK_KEY, ' '.repeat(NEEDED_ROOM))
      await this.cache.removeItem(ROOM_CHECK_KEY)
      this.isFull = false
    }
  }

  /** For items that the device has, but had no room to make use of. */
  loadAgainWithRoom(items: Item[]): void {
    this.isFull = true
    this.backlog.add(items.map(this.getId))
  }

  private async runLoadAllPass(): Promise<void> {
    const { backlog, clearingCount } = this
    const pass = await backlog.choosePass()
    await this.fetcher.fetchItemsByCursor({
      ...pass,
      onItemPageReceived: async (items, _requestedIds, nextCursor) => {
        await this.upsertIntoCache(items, clearingCount)
        this.assertIsNotCleared(clearingCount)
        // The next page waits until this one is indexed: pages would pile up in memory, and one that
        // the end of the app cut short must come again.
        if (items.length > 0) {
          await this.emitAsync(ItemStoreEvent.ReceivedFromServer, { items })
          this.assertIsNotCleared(clearingCount)
        }
        await backlog.keepMissingIds()
        await backlog.keepResumePoint(pass, nextCursor)
        this.emitLoadedStatusChangedEvent()
      },
    })
    this.assertIsNotCleared(clearingCount)
    await backlog.endPass(pass)
    this.emitLoadedStatusChangedEvent()
  }

  private async keepMissingIds(): Promise<void> {
    try {
      if (await this.backlog.keepMissingIds()) {
        this.emitLoadedStatusChangedEvent()
      }
    } catch {
      // They are known for as long as the app runs.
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
      const id = this.getId(item)
      if (this.options.isFinished?.(item) === false) {
        this.backlog.add([id])
        continue
      }
      try {
        await this.cache.setItem(makeItemCacheKey(id), item)
      } catch (error) {
        this.isFull = error instanceof DiskFullError
        throw error
      }
      this.backlog.remove(id)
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
    const { options } = this
    const itemsByKey = await accountWork.run(() =>
      this.cache.getItems<Item>(ids.map(makeItemCacheKey)),
    )
    // Earlier versions of the app kept unfinished ones, too.
    return this.keyById(
      Object.values(itemsByKey).filter((item) => options.isFinished?.(item) !== false),
    )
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
