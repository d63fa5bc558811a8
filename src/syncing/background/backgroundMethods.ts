import { Cache } from '#/database/cache'
import { database } from '#/database/database'
import { accountWork, followsFromAccountEnd } from '#/foundations/accountWork'
import { delay } from '#/foundations/delay'
import { makeLogger } from '#/foundations/logger'
import { networkDetector } from '#/foundations/network/networkDetector'
import { backgroundGate } from '#/foundations/portalGate'
import type { PersistentState, Profile, UserEvent } from '#/foundations/stateTypes'
import { setCrashUser } from '#/platform/crashReporter'
import * as documentChunkLoading from '#/syncing/background/chunks/documentChunkLoading'
import { clearAllLocalData } from '#/syncing/background/clearAllLocalData'
import {
  clearAllDocumentContentStores,
  getLoadedContentState,
  loadDocumentContentByIds,
  loadDocumentContentInBackground,
  lookForMissingContents,
} from '#/syncing/background/contentLoading'
import { findStateSyncer, getStateSyncer, setStateSyncer } from '#/syncing/background/currentSyncer'
import { contentStores } from '#/syncing/background/items/contentStores'
import { keepUnsentChanges } from '#/syncing/background/keepUnsentChanges'
import {
  hasKeptUpdates,
  isAccountOnDevice,
  noteAccountOnDevice,
  rememberAccount,
  returnKeptUpdates,
} from '#/syncing/background/keptUpdates'
import {
  loadRelatedRSSFeedsForDomains,
  setUpRelatedRSS,
} from '#/syncing/background/relatedFeedLoading'
import * as serverCalls from '#/syncing/background/serverCalls'
import { StateSyncer, type StateSyncerOptions } from '#/syncing/background/stateSyncer/StateSyncer'
import { getStorePortalEventName } from '#/syncing/gates/backgroundPortalEvents'
import { foreground } from '#/syncing/gates/foreground'

const logger = makeLogger('backgroundMethods')

const CONTENT_LOADING_DELAY_MS = 15_000
const POLL_INTERVAL_MS = 1500
const SECONDS_OF_PULLING_PER_POLL = 5
const LOOK_RETRY_MS = 10_000
const PUSH_LIMIT_MS = 10_000
const MAX_LOOKS_PUT_OFF = 6

let starting: Promise<void> | undefined

/** Starts the background. The app's entry calls it once, at launch. */
export function init(options: Omit<StateSyncerOptions, 'database'> = {}): Promise<void> {
  starting = start(options)
  return starting
}

async function start(options: Omit<StateSyncerOptions, 'database'>): Promise<void> {
  await database.initialize({ onSchemaConflictError: foreground.onDatabaseSchemaConflict })
  const stateSyncer = new StateSyncer({ ...options, database })
  stateSyncer.onPersistentStateLoadedFromServer = () => {
    loadContentsLater().catch((error) => {
      // Contents are then loaded when they are opened.
      logger.error('Could not start to load contents', { error: String(error) })
    })
  }
  setStateSyncer(stateSyncer)

  for (const store of Object.values(contentStores)) {
    store.onAny((eventName, payload) => {
      backgroundGate.emit(getStorePortalEventName(store.name, String(eventName)), payload)
    })
  }
  setUpRelatedRSS()
}

async function loadContentsLater(): Promise<void> {
  await accountWork.run(() => delay(CONTENT_LOADING_DELAY_MS))
  await loadDocumentContentInBackground()
  if (await foreground.getIsChunkingEnabled()) {
    await documentChunkLoading.loadDocumentChunksInBackground()
  }
}

/** Also right for a caller that comes while the background is starting. */
async function setUpInitialState(): Promise<{ persistentState: PersistentState }> {
  await starting
  await noteAccountOnDevice()
  return getStateSyncer().setUpInitialState()
}

let nextLook: ReturnType<typeof setTimeout> | undefined
let looksPutOff = 0

/** Made up for when it fails: a phone counts as connected also where no request gets through yet. */
async function triggerCloudSyncs(): Promise<void> {
  clearTimeout(nextLook)
  try {
    // The server makes the day's digest now, without what was read before.
    const unsent = (await findStateSyncer()?.pushAllQueuedUpdates(PUSH_LIMIT_MS)) ?? 0
    // Not for good: there may be changes that the server never takes.
    if (unsent > 0 && looksPutOff < MAX_LOOKS_PUT_OFF) {
      looksPutOff += 1
      clearTimeout(nextLook)
      nextLook = setTimeout(lookAgain, LOOK_RETRY_MS)
      return
    }
    await serverCalls.triggerCloudSyncs()
    looksPutOff = 0
    findStateSyncer()?.pullLateNews()
  } catch (error) {
    if (!followsFromAccountEnd(error)) {
      nextLook = setTimeout(lookAgain, LOOK_RETRY_MS)
    }
    throw error
  }
}

function lookAgain(): void {
  if (!networkDetector.isOnline) {
    nextLook = setTimeout(lookAgain, LOOK_RETRY_MS)
    return
  }
  triggerCloudSyncs().then(
    () => pollLatestState(1),
    () => {
      // The next one follows.
    },
  )
}

/** Opens a window for pulls, `times` times; the first time also the server looks for news. */
async function pollLatestState(times: number, shouldTriggerCloudSyncs = false): Promise<void> {
  if (!networkDetector.isOnline) {
    setTimeout(() => pollLatestState(times, shouldTriggerCloudSyncs), POLL_INTERVAL_MS)
    return
  }
  if (shouldTriggerCloudSyncs) {
    triggerCloudSyncs().catch((error) => {
      // The pulls bring what the server has, with or without news.
      logger.warn('Could not trigger cloud syncs', { error: String(error) })
    })
  }
  findStateSyncer()?.syncServerStateForNext(SECONDS_OF_PULLING_PER_POLL)
  if (times > 1) {
    // Who asks so often waits for something that a site may be slow to give.
    findStateSyncer()?.pullLateNews()
    setTimeout(() => pollLatestState(times - 1), POLL_INTERVAL_MS)
  }
}

async function getAndSetProfileData(): Promise<Profile> {
  const profile = await serverCalls.fetchProfile()
  foreground.setProfile(profile, { userInteraction: null })
  setCrashUser(profile.profile_id ?? null)
  if (profile.profile_id) {
    const accountId = String(profile.profile_id)
    await rememberAccount(accountId)
    await returnKeptUpdates(accountId, (...kept) => getStateSyncer().queueAgain(...kept))
  }
  return profile
}

/** What the foreground may call. */
export const backgroundMethods = {
  ...documentChunkLoading,
  getCacheItem: Cache.getItem,
  setCacheItem: Cache.setItem,
  getCacheKeys: Cache.keys,
  removeCacheItems: Cache.removeItems,
  triggerCloudSyncs,
  uploadInstapaperCSV: serverCalls.uploadInstapaperCSV,
  getRssSuggestions: serverCalls.getRssSuggestions,
  checkIfNonceExists: serverCalls.checkIfNonceExists,
  clearAllLocalData,
  keepUnsentChanges,
  isAccountOnDevice,
  getCacheDataForDebugging: () => getStateSyncer().getCacheDataForDebugging(),
  loadDocumentContentByIds,
  clearAllDocumentContentStores,
  loadDocumentContentInBackground,
  getLoadedContentState,
  lookForMissingContents: async () => lookForMissingContents(),
  loadRelatedRSSFeedsForDomains,
  pollLatestState,
  setUpInitialState,
  queueStateUpdateFromForeground: (event: UserEvent) =>
    getStateSyncer().queueStateUpdateFromForeground(event),
  countQueuedUpdates: async () =>
    findStateSyncer()?.pusher.foregroundToServerUpdatesStillQueued() ?? 0,
  pushAllQueuedUpdates: async (maxWaitMs: number) =>
    findStateSyncer()?.pushAllQueuedUpdates(maxWaitMs) ?? 0,
  /** Whether what could not be sent before the last session ended is in the library again. */
  areKeptChangesBack: async () =>
    !(await hasKeptUpdates()) && (await getStateSyncer().areRequeuedChangesBack()),
  discardQueuedUpdates: async () => findStateSyncer()?.discardQueuedUpdates(),
  getAndSetProfileData,
  tellStateSyncerThatAppFocusChanged: async (isFocused: boolean) =>
    findStateSyncer()?.onAppFocusChange(isFocused),

  // Only in other clients of the same accounts does the other half call these.
  getUserFeedSuggestions: serverCalls.getUserFeedSuggestions,
  downloadSyncerCacheForDebugging: async () => {
    getStateSyncer().downloadCacheForDebugging()
  },
}
export type BackgroundMethods = typeof backgroundMethods
