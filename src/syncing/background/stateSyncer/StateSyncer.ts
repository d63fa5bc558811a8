import type { Database } from '#/database/database'
import { buildSettings } from '#/foundations/build/buildSettings'
import { makeLogger } from '#/foundations/logger'
import { serverClock } from '#/foundations/serverClock'
import type {
  JsonPatchOperation,
  PersistentState,
  StateFetchMeta,
  UserEvent,
} from '#/foundations/stateTypes'
import { showAlert } from '#/platform/alerts'
import { captureException } from '#/platform/crashReporter'
import { CachedState } from '#/syncing/background/stateSyncer/CachedState'
import { InitialDownload } from '#/syncing/background/stateSyncer/InitialDownload'
import { getResponseStatus } from '#/syncing/background/stateSyncer/responseStatus'
import { StatePuller } from '#/syncing/background/stateSyncer/StatePuller'
import { SyncingRecords } from '#/syncing/background/stateSyncer/SyncingRecords'
import { realSurroundings, type Surroundings } from '#/syncing/background/stateSyncer/surroundings'
import { UpdatePusher } from '#/syncing/background/stateSyncer/UpdatePusher'
import { ServerState } from '#/syncing/background/twoDevices/ServerState'
import { createUserEvent } from '#/syncing/createUserEvent'
import { BackgroundPortalEvent } from '#/syncing/gates/backgroundPortalEvents'
import { LOST_LINKS_RESTORED_EVENT_NAME } from '#/syncing/steeringEvents'

const logger = makeLogger('stateSyncing', { shouldLog: (methodName) => methodName === 'error' })

const PASS_INTERVAL_MS = 200
const UNFOCUSED_WAIT_MS = 4000
const UNFOCUSED_STEP_MS = 100
const SECONDS_OF_PULLING_AFTER_SET_UP = 20
const SECONDS_OF_PULLING_AFTER_DELETION = 5

export interface StateSyncerOptions {
  database: Database
  /** The server no longer accepts the session. */
  onLoggedOut?: () => void
  surroundings?: Surroundings
}

/**
 * Keeps the device and the server in step. One loop, one pass at a time: push what the user changed,
 * pull what has changed elsewhere, keep the cached state current.
 */
export class StateSyncer {
  syncingStopped = true
  isFocused = true
  /** Called after every set-up, and not waited for. */
  onPersistentStateLoadedFromServer: (() => unknown) | undefined

  readonly records: SyncingRecords
  readonly pusher: UpdatePusher
  readonly puller: StatePuller
  readonly cachedState: CachedState
  private readonly initialDownload: InitialDownload
  private readonly surroundings: Surroundings
  private readonly onLoggedOut: () => void
  private loop: Promise<void> | undefined
  private ongoingWork: Promise<unknown> = Promise.resolve()
  private hasQueuedAgain = false

  constructor({
    database,
    onLoggedOut = () => {},
    surroundings = realSurroundings,
  }: StateSyncerOptions) {
    this.surroundings = surroundings
    this.onLoggedOut = onLoggedOut
    this.records = new SyncingRecords(database)
    this.pusher = new UpdatePusher(
      this.records,
      surroundings,
      async () => new ServerState(await this.puller.pullUncheckedState(true)),
      () => this.syncServerStateForNext(SECONDS_OF_PULLING_AFTER_DELETION),
      () => this.pullLateNews(),
      () => this.onSessionRefused(),
    )
    this.puller = new StatePuller(
      this.records,
      surroundings,
      () => this.pusher.countSendableUpdates(),
      (state) => this.pusher.addRefusedChanges(state),
      (patches) => this.queueCorrection(patches),
      this.onSyncingError,
    )
    this.cachedState = new CachedState(
      this.records,
      () => this.puller.pullLatestStateFromCloud(true),
      this.onSyncingError,
    )
    this.initialDownload = new InitialDownload(
      database,
      this.records,
      this.puller,
      surroundings.foreground,
    )
  }

  /** The state for the foreground to start with, from the device or else from the server. */
  async setUpInitialState(): Promise<{ persistentState: PersistentState }> {
    let state = await this.cachedState.getPersistentStateFromCache()
    if (!state) {
      state = await this.cachedState.addQueuedUpdates(await this.initialDownload.run())
    }
    await this.records.countQueuedUpdates()
    serverClock.set((await this.records.readLastFetch())?.time_of_last_fetch ?? 0)

    this.syncingStopped = false
    this.loop ??= this.consumeUpdateQueues()
    this.syncServerStateForNext(SECONDS_OF_PULLING_AFTER_SET_UP)
    this.surroundings.emit(BackgroundPortalEvent.PersistentStateLoaded)
    this.onPersistentStateLoadedFromServer?.()
    return { persistentState: state }
  }

  async queueStateUpdateFromForeground(event: UserEvent): Promise<void> {
    await this.pusher.queueStateUpdateFromForeground(event)
    this.pushIfLeft()
  }

  /** Changes of documents reach the queue by themselves: both are stored in one transaction. */
  onUpdateQueued(event: UserEvent): void {
    this.pusher.countQueued(event)
    this.pushIfLeft()
  }

  syncServerStateForNext(seconds: number): void {
    this.puller.syncServerStateForNext(seconds)
  }

  pullLateNews(): void {
    this.puller.pullLateNews()
  }

  onAppFocusChange(isFocused: boolean): void {
    this.isFocused = isFocused
    if (isFocused) {
      this.puller.giveUpSilentRequest()
    }
    this.pushIfLeft()
  }

  /** A phone stops the timers of an app that is left, and the loop with them. Last changes are saved only then. */
  private pushIfLeft(): void {
    if (this.isFocused || this.syncingStopped) {
      return
    }
    this.runWithSyncingLock(() => this.pusher.pushUntilFailure()).catch((error) =>
      this.onSyncingError(error, 'Error raised from a push on leaving', {}),
    )
  }

  /** False while stopping would leave the stored records half written. */
  safeToInterrupt(): boolean {
    return !(
      this.pusher.isSendingUpdatesToServer ||
      this.cachedState.isMergingStateCache ||
      this.puller.isCommittingServerChangesToCache
    )
  }

  getCacheDataForDebugging(): ReturnType<SyncingRecords['getAll']> {
    return this.records.getAll()
  }

  async downloadCacheForDebugging(): Promise<void> {
    const data = JSON.stringify(await this.getCacheDataForDebugging())
    await this.surroundings.foreground.downloadFile('debug.json', data, 'text/json')
  }

  /**
   * Takes changes back on that could not be sent before. This device's state lacks them by now. What has
   * happened since `lastFetch` was not known to who made them, so it counts as news once more.
   */
  async queueAgain(events: UserEvent[], lastFetch: StateFetchMeta | null): Promise<void> {
    this.hasQueuedAgain = true
    await this.runWithSyncingLock(async () => {
      if (lastFetch) {
        await this.records.setKeyValuePairs({ stateFetchMeta: lastFetch })
      }
      for (const event of events) {
        await this.pusher.queueAgain(event)
      }
    })
    this.syncServerStateForNext(SECONDS_OF_PULLING_AFTER_SET_UP)
  }

  /** Whether this device's state has them again. */
  async areRequeuedChangesBack(): Promise<boolean> {
    let isBack = !this.hasQueuedAgain
    if (!isBack) {
      await this.runWithSyncingLock(async () => {
        isBack = !this.puller.isPullOwed && (await this.pusher.countSendableUpdates()) <= 0
      })
      this.hasQueuedAgain = !isBack
    }
    return isBack
  }

  private async queueCorrection(patches: JsonPatchOperation[][]): Promise<void> {
    for (const forwardPatch of patches) {
      const dataUpdates = { forwardPatch, reversePatch: [] }
      await this.pusher.queueAgain(
        createUserEvent({ eventName: LOST_LINKS_RESTORED_EVENT_NAME, dataUpdates }),
      )
    }
  }

  /** Sends all that waits, now, as far as that works. Gives the number of updates that are left. */
  async pushAllQueuedUpdates(maxWaitMs: number): Promise<number> {
    if ((await this.pusher.foregroundToServerUpdatesStillQueued()) === 0) {
      // Not behind a first download.
      return 0
    }
    const pushing = this.runWithSyncingLock(() => this.pusher.pushUntilFailure())
    await Promise.race([pushing, this.surroundings.wait(maxWaitMs)])
    return this.pusher.foregroundToServerUpdatesStillQueued()
  }

  /** Only after the person has agreed to lose them. */
  discardQueuedUpdates(): Promise<void> {
    return this.pusher.discardQueuedUpdates()
  }

  private async consumeUpdateQueues(): Promise<void> {
    while (!this.syncingStopped) {
      await this.slowDownSyncingLoopIfNotFocused()
      try {
        await this.runWithSyncingLock(() => this.runPass())
      } catch (error) {
        const { foreground } = this.surroundings
        await foreground.setAreServerChangesBeingAppliedToForeground(false)
        await foreground.onConsumeServerToForegroundUpdatesFinished()
        this.onSyncingError(error, 'Error raised from consumeUpdateQueues loop', {})
      }
      await this.surroundings.wait(PASS_INTERVAL_MS)
    }
    this.loop = undefined
  }

  private async runPass(): Promise<void> {
    if (!this.surroundings.isOnline() || !this.records.isReady) {
      return
    }
    await this.pusher.consumeBackgroundToServerUpdates()
    await this.puller.consumeServerToForegroundUpdates()
    await this.surroundings.foreground.onConsumeServerToForegroundUpdatesFinished()
    await this.cachedState.maybeMergeUpdatesIntoCachedState()
  }

  private async slowDownSyncingLoopIfNotFocused(): Promise<void> {
    for (
      let waited = 0;
      !this.isFocused && waited < UNFOCUSED_WAIT_MS;
      waited += UNFOCUSED_STEP_MS
    ) {
      await this.surroundings.wait(UNFOCUSED_STEP_MS)
    }
  }

  /** Pushing, pulling and merging never run side by side. */
  private runWithSyncingLock(body: () => Promise<void>): Promise<void> {
    const work = this.ongoingWork.then(body)
    // Who started the work hears of its failure; what comes next runs all the same.
    this.ongoingWork = work.catch(() => {})
    return work
  }

  private onSessionRefused(): void {
    this.syncingStopped = true
    showAlert(
      'Alert',
      `You're not logged in to the correct account! Try signing in at ${buildSettings.webAppOrigin} before continuing...`,
      [{ text: 'OK', onPress: this.onLoggedOut }],
    )
  }

  /** Reports carry counts only: the updates hold what people read and write. */
  private readonly onSyncingError = (error: unknown, message: string, extraData: object): void => {
    if (getResponseStatus(error) === 401) {
      this.syncingStopped = true
      this.onLoggedOut()
      return
    }
    const { cachedState, puller, pusher, records } = this
    const currentSyncingState = {
      serverToForegroundUpdateCount: puller.serverToForegroundUpdateQueue.length,
      consumeServerToForegroundUpdatesUntilTime: puller.consumeServerToForegroundUpdatesUntilTime,
      lastServerToForegroundUpdateThisSession: puller.lastServerToForegroundUpdateThisSession,
      cachedUpdatesStats: records.cachedUpdatesStats,
      isMergingStateCache: cachedState.isMergingStateCache,
      isSendingUpdatesToServer: pusher.isSendingUpdatesToServer,
      isCommittingServerChangesToCache: puller.isCommittingServerChangesToCache,
    }
    logger.error(message, { err: String(error), extraData, currentSyncingState })
    captureException(error, { errorMessage: message, ...currentSyncingState, ...extraData })
  }
}
