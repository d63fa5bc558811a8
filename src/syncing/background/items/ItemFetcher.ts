import { accountWork } from '#/foundations/accountWork'
import { isHarrowin } from '#/foundations/build/environmentFlags'
import { type CorvalenLogger, makeLogger } from '#/foundations/logger'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import { ANSWER_LIMIT_MS, withTimeLimit } from '#/foundations/network/withTimeLimit'

export interface ItemStoreOptions {
  /** Names the store's logger and its storage. */
  name: string
  /** Below "/ombrel/api/". */
  endpointPath: string
  /** The server may know fewer items than it is asked for. */
  couldServerReturnFewerItemsThanRequested?: boolean
  /** The field that identifies an item, in answers as in the filter of requests. */
  idPropertyName?: string
}

interface ItemPage<Item> {
  data: Item[]
  meta: { page: { next_cursor?: string } }
  errors?: unknown[]
}

export type OnItemPageReceived<Item> = (
  items: Item[],
  requestedIds: string[],
  nextCursor: string | undefined,
) => unknown

/** Before it answers, the server prepares each text that is asked for by name to be listened to. */
const PREPARATION_PER_ITEM_MS = 1000
/** A page holds the texts of hundreds of documents, and the line may be slow. */
const READING_LIMIT_MS = 600_000

/** Keeps request addresses under the length that platforms allow. */
const MAX_ID_LIST_LENGTH = 3500
const ENCODED_COMMA = '%2C'

/** Pages items out of one list endpoint of the server. */
export class ItemFetcher<Item> {
  private readonly options: ItemStoreOptions
  private readonly idPropertyName: string
  private readonly logger: CorvalenLogger
  /** By the sorted ids: the same items are never fetched twice at a time. */
  private readonly ongoingFetches = new Map<string, Promise<Item[]>>()

  constructor(options: ItemStoreOptions) {
    this.options = options
    this.idPropertyName = options.idPropertyName ?? 'id'
    this.logger = makeLogger(`${options.name} item fetcher`)
  }

  /**
   * Gives all items once every page was handled. A caller that asks for ids which are being fetched
   * already shares that fetch: its own callback isn't called.
   */
  async fetchItemsById({
    idsToFetch,
    onItemPageReceived,
  }: {
    idsToFetch: string[]
    onItemPageReceived: OnItemPageReceived<Item>
  }): Promise<Item[]> {
    if (idsToFetch.length === 0) {
      throw new Error('No IDs given')
    }
    const sortedIds = [...idsToFetch].sort()
    const key = sortedIds.join(',')
    const ongoingFetch = this.ongoingFetches.get(key)
    if (ongoingFetch) {
      this.logger.debug('ongoing fetchItemsById already happening, bailing')
      return ongoingFetch
    }

    const fetching = this.fetchInBatches(sortedIds, onItemPageReceived)
    this.ongoingFetches.set(key, fetching)
    try {
      return await fetching
    } catch (error) {
      this.logger.error('Error while loading by IDs', { error: String(error), ids: sortedIds })
      throw error
    } finally {
      this.ongoingFetches.delete(key)
    }
  }

  private async fetchInBatches(
    sortedIds: string[],
    onItemPageReceived: OnItemPageReceived<Item>,
  ): Promise<Item[]> {
    const batches = splitIdsByLength(sortedIds)
    if (batches.length > 1) {
      this.logger.debug('Splitting IDs to load to prevent max URI length from being overflowed', {
        batchSizes: batches.map((batch) => batch.length),
        limit: MAX_ID_LIST_LENGTH,
      })
    }
    const allItems: Item[] = []
    for (const ids of batches) {
      await this.fetchItemsPaginated({
        ids,
        onItemPageReceived: async (items, requestedIds, nextCursor) => {
          await onItemPageReceived(items, requestedIds, nextCursor)
          allItems.push(...items)
        },
      })
    }
    return allItems
  }

  async fetchItemsByCursor(options: {
    cursorToStartAt?: string
    updatedSince?: number
    onItemPageReceived: OnItemPageReceived<Item>
  }): Promise<void> {
    await this.fetchItemsPaginated(options)
  }

  async fetchItemsPaginated({
    ids = [],
    cursorToStartAt,
    updatedSince,
    onItemPageReceived,
  }: {
    ids?: string[]
    cursorToStartAt?: string
    updatedSince?: number
    onItemPageReceived: OnItemPageReceived<Item>
  }): Promise<void> {
    let cursor = cursorToStartAt
    let receivedCount = 0
    do {
      const page = await this.fetchPage({ cursor, ids, updatedSince })
      receivedCount += page.data.length
      cursor = page.meta.page.next_cursor
      if (page.errors?.length) {
        this.logger.warn('fetch received some errors', { cursor, ids, errors: page.errors })
        throw new Error(`fetch received some errors: ${JSON.stringify(page.errors)}`)
      }
      const isIncomplete = receivedCount < ids.length && !cursor
      if (isIncomplete && !this.options.couldServerReturnFewerItemsThanRequested) {
        this.logger.warn('fetch: server returned fewer items than requested (and no errors)', {
          ids,
          idCount: ids.length,
          receivedCount,
          updatedSince,
        })
      }
      await onItemPageReceived(page.data, ids, cursor)
    } while (cursor)
  }

  async fetchPage({
    cursor,
    ids,
    updatedSince,
  }: {
    cursor?: string
    ids: string[]
    updatedSince?: number
  }): Promise<ItemPage<Item>> {
    const query = new URLSearchParams()
    if (ids.length > 0) {
      query.append(`filter[${this.idPropertyName}]`, ids.join(','))
    }
    if (updatedSince !== undefined) {
      query.append('filter[updated_at][gt]', String(updatedSince))
    }
    if (cursor) {
      query.append('page[cursor]', cursor)
    }
    if (isHarrowin()) {
      query.append('harrowin', 'true')
    }
    const path = this.options.endpointPath.replace(/^\/|\/$/g, '')
    const url = `${getServerBaseUrl()}/ombrel/api/${path}?${query}`

    const startedAt = performance.now()
    const limitMs = ANSWER_LIMIT_MS + ids.length * PREPARATION_PER_ITEM_MS
    const { page, status } = await withTimeLimit(limitMs, async (signal, end, allow) => {
      try {
        const response = await requestWithAuth(url, {
          credentials: 'include',
          method: 'GET',
          signal,
        })
        allow(READING_LIMIT_MS)
        // An answer that a sign-out breaks off is no bad answer.
        const page: ItemPage<Item> | null = await accountWork.run(() =>
          response.json().catch(() => null),
        )
        return { page, status: response.status }
      } finally {
        end()
      }
    })
    if (!page) {
      this.logger.error('fetchPage: failed to parse response body', {
        cursor,
        ids,
        status,
        url,
      })
      throw new Error('fetchPage: failed to parse response body')
    }
    const duration = (performance.now() - startedAt).toFixed(3)
    this.logger.debug(`Fetching page ${cursor} took ${duration}ms`)
    return page
  }
}

/** The batch begun last comes first. */
function splitIdsByLength(ids: string[]): string[][] {
  const batches: string[][] = []
  let length = 0
  for (const id of ids) {
    if (batches[0] && length + id.length < MAX_ID_LIST_LENGTH) {
      batches[0].push(id)
      length += ENCODED_COMMA.length + id.length
    } else {
      batches.unshift([id])
      length = id.length
    }
  }
  return batches
}
