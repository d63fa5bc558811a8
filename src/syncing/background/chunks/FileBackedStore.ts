import { intersection, isEmpty, keyBy, partition } from 'lodash-es'
import { delay } from '#/foundations/delay'
import { type CorvalenLogger, makeLogger } from '#/foundations/logger'
import { captureMessage } from '#/platform/crashReporter'
import { fastKeyValueStore } from '#/platform/fastKeyValueStore'
import type { FastKeyValueStore } from '#/platform/fastKeyValueStore/types'
import {
  createDirectory,
  deleteFile,
  documentsDirectory,
  listDirectory,
  readFileAsBase64,
  writeFileFromBase64,
} from '#/platform/files'
import { sha256 } from '#/platform/sha256'
import { ItemFetcher, type ItemStoreOptions } from '#/syncing/background/items/ItemFetcher'

export interface FileBackedItem {
  /** Names the item's file. */
  id: string
  /** Base64; empty while the server is still preparing the item. */
  data: string
  /** Of an item from the disk. Who uses the data compares them: for all at once it would take long. */
  data_hash?: string
}

type ItemsById<Item> = Record<string, Item>

/** Lets the screen draw while many items are stored. */
const PAUSE_PER_ITEM_MS = 5

/** Keeps the bulk of each item in a file of its own, and the rest in a fast key-value store. */
export class FileBackedStore<Item extends FileBackedItem> {
  readonly name: string

  private readonly fetcher: ItemFetcher<Item>
  private readonly metadata: FastKeyValueStore
  private readonly directory: string
  private readonly logger: CorvalenLogger
  private readonly onItemsLoaded: ((itemsById: ItemsById<Item>) => void) | undefined
  /** Their files may lack metadata only because that comes last. */
  private readonly idsBeingWritten = new Set<string>()
  /** Fetched and handed out, but not yet on the disk. */
  private readonly unwritten = new Map<string, Item>()
  private writing: Promise<void> = Promise.resolve()

  constructor(
    options: ItemStoreOptions & { onItemsLoaded?: (itemsById: ItemsById<Item>) => void },
  ) {
    this.name = options.name
    this.fetcher = new ItemFetcher(options)
    this.metadata = fastKeyValueStore(`store__${options.name}`)
    this.directory = `${documentsDirectory}fileBackedStores/${options.name}`
    this.logger = makeLogger(`${options.name} store`)
    this.onItemsLoaded = options.onItemsLoaded
  }

  /**
   * What can be neither read nor fetched is missing from the answer. Fetched items are stored behind
   * it: a reader would wait longer for a book's files to be written than for the book.
   */
  async loadByIds(ids: string[], shouldBypassCache = false): Promise<ItemsById<Item>> {
    const itemsById: ItemsById<Item> = shouldBypassCache
      ? {}
      : keyBy(
          ids.flatMap((id) => this.unwritten.get(id) ?? []),
          'id',
        )
    await createDirectory(this.directory)
    const { idsWithMetadata, idsWithoutMetadata } = await this.getAllIdsOnDisk()
    if (idsWithoutMetadata.length > 0) {
      captureMessage('FileBackedStore: Some items have a file but no metadata', {
        idsWithoutMetadata,
        idsWithMetadataCount: idsWithMetadata.length,
      })
      const lostIds = shouldBypassCache ? [] : intersection(ids, idsWithoutMetadata)
      if (lostIds.length > 0) {
        captureMessage(
          'FileBackedStore: Some items lost metadata, have to redownload from server',
          { lostIds, requestedIds: ids },
        )
      }
      this.logger.debug(
        'Some chunk files have no metadata, perhaps left over from cache clear. Deleting..',
      )
      await this.deleteFilesById(idsWithoutMetadata)
    }

    const stored = new Set(shouldBypassCache ? [] : idsWithMetadata)
    const [idsOnDisk, idsToFetch] = partition(
      [...new Set(ids)].filter((id) => !Object.hasOwn(itemsById, id)),
      (id) => stored.has(id),
    )
    if (idsOnDisk.length > 0 || !isEmpty(itemsById)) {
      Object.assign(itemsById, await this.readItemsFromDisk(idsOnDisk))
      this.onItemsLoaded?.(itemsById)
      const unreadableIds = idsOnDisk.filter((id) => !Object.hasOwn(itemsById, id))
      if (unreadableIds.length > 0) {
        await this.forgetUnreadableItems(unreadableIds)
        idsToFetch.push(...unreadableIds)
      }
    }

    if (idsToFetch.length > 0) {
      const fetchedItems = await this.fetcher.fetchItemsById({
        idsToFetch,
        onItemPageReceived: (items) => {
          void this.writeItemsToDisk(items)
          Object.assign(itemsById, keyBy(items, 'id'))
          this.onItemsLoaded?.(itemsById)
        },
      })
      Object.assign(itemsById, keyBy(fetchedItems, 'id'))
    }
    return itemsById
  }

  /** Settles when all that was fetched so far is on the disk. */
  whenWritten(): Promise<void> {
    return this.writing
  }

  async clearCache(): Promise<void> {
    this.unwritten.clear()
    await this.writing
    this.metadata.clear()
    await deleteFile(this.directory)
  }

  async deleteFilesById(ids: string[]): Promise<void> {
    for (const id of ids) {
      await deleteFile(this.makeFileUri(id))
    }
  }

  async getAllIdsOnDisk(): Promise<{ idsWithMetadata: string[]; idsWithoutMetadata: string[] }> {
    const names = await listDirectory(this.directory)
    const finishedIds = names.filter((id) => !this.idsBeingWritten.has(id))
    const [idsWithMetadata, idsWithoutMetadata] = partition(finishedIds, (id) =>
      this.metadata.has(id),
    )
    return { idsWithMetadata, idsWithoutMetadata }
  }

  makeFileUri(id: string): string {
    return `${this.directory}/${id}`
  }

  async readItemsFromDisk(ids: string[]): Promise<ItemsById<Item>> {
    const startedAt = performance.now()
    const itemsById: ItemsById<Item> = {}
    for (const id of ids) {
      const item = await this.readItem(id)
      if (item) {
        itemsById[item.id] = item
      }
    }
    this.logger.debug(`Reading items took ${(performance.now() - startedAt).toFixed(2)}ms`)
    return itemsById
  }

  private async readItem(id: string): Promise<Item | null> {
    const uri = this.makeFileUri(id)
    const facts = { id, uri, store: this.name }
    let data: string
    try {
      data = await readFileAsBase64(uri)
    } catch (error) {
      captureMessage('Could not read item file from disk', { ...facts, error: String(error) })
      return null
    }
    const metadata = this.metadata.get(id)
    if (!data) {
      captureMessage('FileBackedStore: item file has zero length', facts)
      return null
    }
    if (!metadata) {
      captureMessage('FileBackedStore: no metadata item with key', facts)
      return null
    }
    const { dataLength = data.length, ...item } = JSON.parse(metadata)
    if (dataLength !== data.length) {
      captureMessage('FileBackedStore: item file is not whole', facts)
      return null
    }
    return { ...item, data }
  }

  private async forgetUnreadableItems(ids: string[]): Promise<void> {
    this.logger.warn('Re-downloading unreadable items from server', { ids })
    try {
      await this.deleteFilesById(ids)
    } catch (error) {
      // The new download writes over them.
      captureMessage('Could not delete unreadable item files from disk', { error: String(error) })
    }
    for (const id of ids) {
      this.metadata.remove(id)
    }
  }

  /** One at a time, and once where two loads have fetched the same item. */
  writeItemsToDisk(items: Item[]): Promise<void> {
    for (const item of items) {
      this.unwritten.set(item.id, item)
    }
    this.writing = this.writing.then(async () => {
      const startedAt = performance.now()
      for (const item of items) {
        if (this.unwritten.get(item.id) === item) {
          await this.writeItem(item)
          if (this.unwritten.get(item.id) === item) {
            this.unwritten.delete(item.id)
          }
          await delay(PAUSE_PER_ITEM_MS)
        }
      }
      this.logger.debug(`Writing items took ${(performance.now() - startedAt).toFixed(2)}ms`)
    })
    return this.writing
  }

  /** The metadata comes last: an item without them does not count as stored. */
  private async writeItem({ data, ...metadata }: Item): Promise<void> {
    const { id } = metadata
    const uri = this.makeFileUri(id)
    this.idsBeingWritten.add(id)
    try {
      if (!isPlainFileName(id)) {
        throw new Error('The id is no file name')
      }
      this.metadata.remove(id)
      await writeFileFromBase64(uri, data)
      const facts = { data_hash: await sha256(data), dataLength: data.length }
      this.metadata.set(id, JSON.stringify({ ...metadata, ...facts }))
    } catch (error) {
      captureMessage('Could not write item file to disk', {
        id,
        uri,
        store: this.name,
        dataLength: data.length,
        error: String(error),
      })
    } finally {
      this.idsBeingWritten.delete(id)
    }
  }
}

const isPlainFileName = (id: string): boolean =>
  id !== '' && id !== '.' && id !== '..' && !id.includes('/')
