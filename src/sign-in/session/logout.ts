import { accountWork } from '#/foundations/accountWork'
import { delay } from '#/foundations/delay'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import { endSession } from '#/sign-in/session/endedSession'
import { setMobileLoggedIn } from '#/sign-in/session/mobileLoggedIn'
import { userDefaults } from '#/store/settings/nativeSettings'
import { resetGlobalState } from '#/store/state/globalState'
import { foregroundMethods } from '#/syncing/foreground/foregroundMethods'
import { confirmLocalDataCanGo } from '#/syncing/foreground/unsentChanges'
import { background } from '#/syncing/gates/background'

const MOST_MS_TO_END_SESSION = 3000

let running: Promise<void> | undefined

/**
 * Ends the session and removes everything that the app keeps on the device. The app then starts
 * anew, signed out; with `keepRunning` it stays up, for a sign-in as somebody else.
 *
 * This is also the answer to a session that the server refuses, which several requests may hear of
 * at once. What a person asks for goes through `signOut`.
 */
export function logout(keepRunning = false): Promise<void> {
  running ??= run(keepRunning).finally(() => {
    running = undefined
  })
  return running
}

async function run(keepRunning: boolean): Promise<void> {
  await sessionIdStore.clear()
  if (keepRunning) {
    await clearAllLocalData(false)
    resetGlobalState()
    userDefaults.clear()
    await setMobileLoggedIn(false)
  } else {
    resetGlobalState()
    userDefaults.clear()
    await clearAllLocalData(true)
  }
}

/** For the person's own sign-out: not without their word while changes wait for the server. */
export async function signOut(): Promise<void> {
  if (await confirmLocalDataCanGo()) {
    const sessionId = await sessionIdStore.get()
    // The server would refuse from here on what is asked in the person's name.
    accountWork.end()
    // At once: who closes the app before the server has answered has signed out, too.
    await sessionIdStore.clear()
    if (sessionId) {
      await Promise.race([endSession(sessionId), delay(MOST_MS_TO_END_SESSION)])
    }
    await logout()
  }
}

export async function clearAllLocalData(reload = true): Promise<void> {
  await background.clearAllLocalData(reload)
}

/** The documents stay; their contents come again, and go into the new index as they do. */
export async function clearSearchAndContent(): Promise<void> {
  await foregroundMethods.searchDestroy()
  await background.clearAllDocumentContentStores()
}
