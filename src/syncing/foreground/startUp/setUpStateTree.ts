/*
 * Starts the app for a signed-in person: `loadState` opens the database, has the background load
 * the library and puts it into the shared state. Only then do polling, the profile and the cloud
 * syncs follow. An error on the way to the state goes to `handleFailure`, which picks an alert or
 * a sign-out by the kind that `getStartUpFailure` gives. "Try again" runs the whole sequence anew,
 * while the other ways out restart the app or clear its data.
 */
import { database } from '#/database/database'
import { accountWork } from '#/foundations/accountWork'
import { buildSettings } from '#/foundations/build/buildSettings'
import { delay } from '#/foundations/delay'
import { PersistentStateLoadingState } from '#/foundations/documents/documentEnums'
import { lateBound } from '#/foundations/lateBound'
import { makeLogger } from '#/foundations/logger'
import { showAlert } from '#/platform/alerts'
import { addBreadcrumb, captureException } from '#/platform/crashReporter'
import { restartApp } from '#/platform/reload'
import { initClientData, type SavedClientState } from '#/store/state/clientData'
import {
  resetDownloadProgress,
  setCurrentPersistentStateLoadingState,
} from '#/syncing/foreground/loadingState'
import { initPersistentState, onDatabaseSchemaConflict } from '#/syncing/foreground/persistentState'
import { tellOfDamagedLibrary } from '#/syncing/foreground/startUp/damagedLibrary'
import { MISSING_ROOM } from '#/syncing/foreground/startUp/missingRoom'
import { rxAlert } from '#/syncing/foreground/startUp/rxAlert'
import { getStartUpFailure } from '#/syncing/foreground/startUp/startUpFailure'
import { background } from '#/syncing/gates/background'

const logger = makeLogger('setUpStateTree')

/** The server no longer knows the session. */
export const onLoggedOut = lateBound<() => Promise<void>>('onLoggedOut')

const POLLS_AFTER_START = 15
const CLOUD_SYNC_DELAY_MS = 1000
const PROFILE_RETRY_DELAY_MS = 30_000
const MAX_WAIT_FOR_PUSH_MS = 5000

const UPDATE_MESSAGE = `We've updated Ombrel

To load the latest version of Ombrel (with our latest bug fixes and features), please upgrade by hitting OK below.

You may need to refresh the tab one more time after this (and close any other open tabs) to finish the update. If you have any questions, please shoot us a quick email at ${buildSettings.supportEmail} :)`

const leaveTrace = (message: string, data?: unknown): void =>
  addBreadcrumb({ type: 'debug', message, data })

/** Brings a signed-in person's library and settings up, from this device or from the server. */
export async function setUpStateTree(): Promise<void> {
  try {
    // False means that `loadState` has already shown its own alert, so nothing more is reported.
    if (!(await loadState())) {
      return
    }
  } catch (error) {
    await handleFailure(error)
    return
  }
  await background.pollLatestState(POLLS_AFTER_START)
  // Not awaited, since its tries may go on for as long as the account is in use.
  loadProfile().catch(() => {
    // Only the end of the account's time ends the tries.
  })
  setTimeout(() => {
    background.triggerCloudSyncs().catch((error) => {
      leaveTrace('background.triggerCloudSyncs() throwed', error)
    })
  }, CLOUD_SYNC_DELAY_MS)
}

/**
 * Tried until it comes: without it nobody knows whose the changes are that wait on this device. One
 * of them may be a change of the profile itself, so it is asked for again once they are sent.
 */
async function loadProfile(): Promise<void> {
  try {
    let unsentCount = await background.countQueuedUpdates()
    // The push gives the number of updates that still wait. With 3 queued and 1 left over, the
    // profile is set now and asked for again after the delay; with 0 left, this round is the last.
    if (unsentCount > 0) {
      unsentCount = await background.pushAllQueuedUpdates(MAX_WAIT_FOR_PUSH_MS)
    }
    await background.getAndSetProfileData()
    if (unsentCount === 0) {
      return
    }
  } catch (error) {
    // A session that has ended won't come back by waiting, so this is the one error that stops the
    // tries. Any other leads to the next round.
    if (getStartUpFailure(error).kind === 'signedOut') {
      leaveTrace('onLoggedOut')
      void onLoggedOut()
      return
    }
    leaveTrace('background.getAndSetProfileData().catch throwed', error)
  }
  // This stands outside the `try`, so a wait that rejects ends the loop instead of starting
  // another round.
  await accountWork.run(() => delay(PROFILE_RETRY_DELAY_MS))
  await loadProfile()
}

async function tryAgain(): Promise<void> {
  // Without this, the documents of the new attempt would be added to the count of the failed one.
  await resetDownloadProgress()
  await setUpStateTree()
}

/**
 * Gives false only when the background answers with nothing. Failures are thrown, for
 * `setUpStateTree` to hand to `handleFailure`.
 */
async function loadState(): Promise<boolean> {
  logger.debug('Start: background.setUpInitialState')
  await setCurrentPersistentStateLoadingState(PersistentStateLoadingState.HasNotStarted)
  leaveTrace('updatePersistentStateLoadingState passed')

  await database.initialize({ onSchemaConflictError: onDatabaseSchemaConflict })
  leaveTrace('database.initialize passed')

  logger.debug('Start: fetching')
  // Runs beside the loading of the library, so the settings of the device needn't wait for a long
  // download. A failed read is dealt with inside.
  void loadClientState()
  const result = await background.setUpInitialState()
  logger.debug('End: background.setUpInitialState')
  leaveTrace('setUpStateTree End: background.setUpInitialState')
  if (!result) {
    leaveTrace('setUpStateTree: !setUpInitialStateResult')
    showAlert('Unknown error in initializing the app')
    return false
  }
  await initPersistentState(result.persistentState)
  leaveTrace('setUpStateTree initPersistentState passed')
  return true
}

/** Without the settings of this device no screen shows, so rather the defaults than none. */
async function loadClientState(): Promise<void> {
  const read = () => background.getCacheItem('clientData') as Promise<SavedClientState | null>
  try {
    // A failed read is tried once more at once. If that fails too, the `catch` below starts with
    // null, which stands for the defaults.
    await initClientData(await read().catch(read))
  } catch (error) {
    logger.error('Could not read the settings of this device', { error: String(error) })
    captureException(error)
    await initClientData(null)
  }
}

async function handleFailure(error: unknown): Promise<void> {
  leaveTrace('setUpStateTree errored')
  // Set before the kinds are told apart, so the loading state says `Failed` even where no alert
  // follows, as after a sign-out.
  await setCurrentPersistentStateLoadingState(PersistentStateLoadingState.Failed)
  const failure = getStartUpFailure(error)
  if (failure.kind === 'signedOut') {
    leaveTrace('setUpStateTree onLoggedOut')
    void onLoggedOut()
    return
  }
  logger.error('error setting up initial state', { error: String(error) })
  switch (failure.kind) {
    // Logged above, but without an alert.
    case 'backgroundGone':
      return
    case 'unreachable':
      showAlert(
        "Your library couldn't be loaded",
        "Ombrel can't reach its server at the moment. Check your connection.",
        [{ text: 'Try again', onPress: () => void tryAgain() }],
      )
      return
    case 'full':
      tellOfMissingRoom()
      return
    case 'damaged':
      tellOfDamagedLibrary()
      return
    case 'database':
      leaveTrace('error setting up initial state', error)
      captureException(error)
      rxAlert(
        `Couldn't initialize the app. Would you like to clear your local data and restart? \n\n Reason: ${failure.reason}`,
        async () => {
          // The order matters: unsent changes are put aside before the database that holds the
          // local data is cleared, and the restart comes once both are done.
          await background.keepUnsentChanges()
          await database.clearUninitializedDb()
          await restartApp()
        },
      )
      return
    case 'other':
      captureException(error)
      rxAlert(UPDATE_MESSAGE, () => background.clearAllLocalData())
  }
}

/**
 * Stays true until the app restarts, which is also what the only button of the alert does.
 */
let hasToldOfMissingRoom = false

/** Nothing is cleared for want of room: changes that wait for the server would go too. */
export function tellOfMissingRoom(): void {
  // Both halves of the app may fail for it.
  if (hasToldOfMissingRoom) {
    return
  }
  hasToldOfMissingRoom = true
  showAlert('No storage left', MISSING_ROOM, [
    { text: 'Try again', onPress: () => void restartApp() },
  ])
}
