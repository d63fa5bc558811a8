/** What the background tells the foreground without being asked. */
export const BackgroundPortalEvent = {
  /** At the end of every set-up, whether the state came from the cache or from the server. */
  PersistentStateLoaded: 'persistentStateLoadedFromServer',
  /** Carries the ids of the user events that the server just accepted, in send order. */
  UpdatesSent: 'backgroundToServerUpdatesConsumed',
  /** Carries a `ChunkLoadingProgress`. */
  ChunksLoaded: 'documentContentChunksLoaded',
} as const
export type BackgroundPortalEvent =
  (typeof BackgroundPortalEvent)[keyof typeof BackgroundPortalEvent]

export interface ChunkLoadingProgress {
  docId: string
  loadedChunkCount: number
  totalChunkCount: number
}

/** What a content store tells. */
export const ItemStoreEvent = {
  /** `{items, missingIds}`: after items that were asked for by id came from the cache or server. */
  ReceivedById: 'items-received-by-id',
  /** `{items}`: after a page came from the server, whoever asked for it. */
  ReceivedFromServer: 'items-received-from-server',
  /** Carries a `LoadedState`. */
  LoadedStateChanged: 'loaded-state-changed',
} as const

export interface LoadedState {
  /** Nothing is missing on this device. */
  hasLoadedAll: boolean
  hasLoadedAny: boolean
}

/** A content store's event under the name by which the foreground hears it. */
export const getStorePortalEventName = (storeName: string, eventName: string): string =>
  `stores__${storeName}__${eventName}`
