/*
 * Brings the app up: crash reporting first, then the registrations, then the session, the
 * background work and the user events. The registrations are synchronous, so they are complete
 * before any of the later work begins. Nothing here is awaited by start; the session and the
 * background work go on after it returns and handle their own failures. A stored session id
 * decides both the signed-in flag and whether the state tree is set up.
 */
import { registerDocuments } from '#/documents/registerDocuments'
import { followsFromAccountEnd } from '#/foundations/accountWork'
import { buildSettings } from '#/foundations/build/buildSettings'
import { createError } from '#/foundations/errors'
import { makeLogger } from '#/foundations/logger'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import { registerListening } from '#/listening/registerListening'
import { listenToDocumentLocationsAndFixClientState as fixSwipesForLocations } from '#/lists/swipes/swipeConfig'
import { registerContentFrameChannel } from '#/page-channel/contentFrameChannel'
import { showAlert } from '#/platform/alerts'
import { captureException, startCrashReporter } from '#/platform/crashReporter'
import { showNotificationsInFront } from '#/platform/notifications'
import { listenForUncaughtErrors } from '#/platform/uncaughtErrors'
import { registerSearch } from '#/search/registerSearch'
import { endForgottenSession } from '#/sign-in/session/endedSession'
import { setMobileLoggedIn } from '#/sign-in/session/mobileLoggedIn'
import { leaveRefusedSession } from '#/sign-in/session/signInFlow'
import { registerStore } from '#/store/registerStore'
import { init as startBackground } from '#/syncing/background/backgroundMethods'
import { registerForegroundMethods } from '#/syncing/foreground/foregroundMethods'
import { listenToDocumentLocationsAndFixClientState } from '#/syncing/foreground/persistentState'
import { tellOfDamagedLibrary } from '#/syncing/foreground/startUp/damagedLibrary'
import { rxAlert } from '#/syncing/foreground/startUp/rxAlert'
import {
  onLoggedOut,
  setUpStateTree,
  tellOfMissingRoom,
} from '#/syncing/foreground/startUp/setUpStateTree'
import { getStartUpFailure } from '#/syncing/foreground/startUp/startUpFailure'
import { init as startUserEvents } from '#/syncing/foreground/userEvents'
import { registerSyncing } from '#/syncing/register'

const logger = makeLogger('start')

/** Runs once, before anything is drawn. */
export function start(): void {
  // Comes before the other steps so that what goes wrong in them can be reported.
  startCrashReporter({
    endpoint: buildSettings.crashReportEndpoint ?? null,
    release: buildSettings.appVersion,
    isExpected: followsFromAccountEnd,
  })
  listenForUncaughtErrors(captureException)
  showNotificationsInFront()
  registerRooms()
  // start returns while the session is still being read, so code right after it cannot count on
  // the signed-in flag.
  void restoreSession()
  endForgottenSession().catch((error) => {
    // The next start tries again.
    logger.error('Could not look for a session to end', { error: String(error) })
  })
  // A failure is reported whatever its kind, then shown once: 'full' and 'damaged' have messages
  // of their own, and the rest show the error's stack.
  startBackground({ onLoggedOut: leaveRefusedSession }).catch((error) => {
    captureException(error)
    const { kind } = getStartUpFailure(error)
    if (kind === 'full') {
      tellOfMissingRoom()
    } else if (kind === 'damaged') {
      tellOfDamagedLibrary()
    } else {
      showAlert(`Unexpected initialization error; ${createError(error).stack}`)
    }
  })
  startUserEvents()
}

/** Rooms give the ones below what these ask of them. */
function registerRooms(): void {
  registerSyncing()
  registerStore()
  registerDocuments()
  registerSearch()
  registerListening()
  registerContentFrameChannel()
  registerForegroundMethods({ rxAlert })
  // startBackground is given the same function, so a log-out told by either way ends in the same
  // flow.
  onLoggedOut.register(leaveRefusedSession)
  // Two functions share this name: the one from syncing is the slot, and the one from the swipes,
  // imported as fixSwipesForLocations, fills it.
  listenToDocumentLocationsAndFixClientState.register(fixSwipesForLocations)
}

async function restoreSession(): Promise<void> {
  // Stays undefined if reading fails, so a failed read counts as signed out: the flag becomes
  // false and no state tree is set up.
  let sessionId: string | undefined
  try {
    sessionId = await sessionIdStore.get()
  } catch (error) {
    logger.error('Could not read the session', { error: String(error) })
    captureException(error)
  }
  void setMobileLoggedIn(Boolean(sessionId))
  if (sessionId) {
    // The error ends here because start drops this promise, and a rejection would otherwise go
    // unhandled.
    await setUpStateTree().catch((error) => {
      // What a person can do something about has been shown.
      logger.error('Could not set up the state', { error: String(error) })
      captureException(error)
    })
  }
}
