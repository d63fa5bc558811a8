import { accountWork } from '#/foundations/accountWork'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { delay } from '#/foundations/delay'
import { createError } from '#/foundations/errors'
import { getServerBaseUrl } from '#/foundations/network/requests'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import { showAlert } from '#/platform/alerts'
import { captureException } from '#/platform/crashReporter'
import { restartApp } from '#/platform/reload'
import type { LoggedInEvent } from '#/sign-in/session/completionLink'
import { isSessionEnded } from '#/sign-in/session/endedSession'
import { logout } from '#/sign-in/session/logout'
import { setMobileLoggedIn } from '#/sign-in/session/mobileLoggedIn'
import { setUpStateTree } from '#/syncing/foreground/startUp/setUpStateTree'
import { confirmLocalDataCanGo } from '#/syncing/foreground/unsentChanges'
import { background } from '#/syncing/gates/background'
import type { RootStackParams } from '#/ui/routes'

/** Where every sign-in page sends the browser at its end. */
const NEXT = 'next=/auth_is_done%3Fombrel=1'

export const SIGN_IN_PATHS = {
  email: `/accounts/login?hideAmazon=true&mobile=true&${NEXT}`,
  amazon: `/amazon_login?${NEXT}`,
  amazonSignUp: `/accounts/amazon/login?${NEXT}`,
}

const TITLES = [
  ['accounts/login', 'Login with Email'],
  ['amazon_login', 'Amazon Login'],
  ['accounts/amazon/login', 'Amazon Register'],
] as const

export const getAndroidAuthWebViewTitle = (path: string): string =>
  TITLES.find(([part]) => path.includes(part))?.[1] ?? ''

interface AuthNavigation {
  navigate(route: 'AuthWebView', params: RootStackParams['AuthWebView']): void
}

interface AuthOptions {
  /** Runs once the session is stored, before the library loads. */
  onLoggedIn?: () => void
  isImpersonation?: boolean
}

let stopWaiting = (): void => {}

/** Longer than a page takes that changes the account. */
const MOST_MS_TO_SWITCH = 6000

let accountSwitch: 'asked-for' | 'under-way' | undefined

/** The server refuses the session of this run: it has ended, or is just being changed for another. */
export async function leaveRefusedSession(): Promise<void> {
  if (accountSwitch === 'asked-for') {
    await delay(MOST_MS_TO_SWITCH)
  }
  if (accountSwitch !== 'under-way') {
    await logout()
  }
}

/** Shows a sign-in page of the server; the page's completion link signs the app in. */
export async function openAuthBrowserSafe(
  path: string,
  navigation: AuthNavigation,
  { onLoggedIn, isImpersonation = false }: AuthOptions = {},
): Promise<void> {
  // An attempt that was given up must not answer for this one.
  stopWaiting()
  accountSwitch = isImpersonation ? 'asked-for' : undefined
  const finish = async ({ sessionid }: LoggedInEvent) => {
    stopWaiting()
    if (sessionid) {
      await (isImpersonation
        ? switchAccount(sessionid).catch(reportFailure)
        : finishLogin(sessionid, onLoggedIn))
    }
  }
  appEventEmitter.on('logged-in', finish)
  stopWaiting = () => appEventEmitter.off('logged-in', finish)
  navigation.navigate('AuthWebView', {
    title: getAndroidAuthWebViewTitle(path),
    url: getServerBaseUrl() + path,
  })
}

/**
 * Where every session starts, after signing in as after signing up. Answers whether the account's
 * library was set up in this run of the app; a failure has been told to the person.
 */
export async function finishLogin(sessionid: string, onLoggedIn?: () => void): Promise<boolean> {
  try {
    if (await isSessionEnded(sessionid)) {
      throw new Error('You have signed out. Please enter your password again.')
    }
    if ((await sessionIdStore.get()) || (await background.isAccountOnDevice())) {
      // What is on the device may be somebody else's, as after a sign-out that was cut short.
      await switchAccount(sessionid)
      return false
    }
    await sessionIdStore.set(sessionid)
    accountWork.begin()
    await setMobileLoggedIn(true)
    onLoggedIn?.()
    await setUpStateTree()
    return true
  } catch (error) {
    reportFailure(error)
    return false
  }
}

function reportFailure(error: unknown): void {
  captureException(error)
  showAlert("Signing in didn't work", createError(error).message)
}

/** The database of this run is gone with the old account's data: the next run loads the new one. */
async function switchAccount(sessionid: string): Promise<void> {
  accountSwitch = 'under-way'
  try {
    await logout(true)
    await sessionIdStore.set(sessionid)
    await restartApp()
  } finally {
    accountSwitch = undefined
  }
}

/** For staff: takes the place of another account. */
export const impersonateUserWithEmail = (email: string, navigation: AuthNavigation) =>
  beginSwitch(`/impersonate/acquire?email=${encodeURIComponent(email)}&${NEXT}`, navigation)

export const releaseImpersonatedUser = (navigation: AuthNavigation) =>
  beginSwitch(`/impersonate/release?${NEXT}`, navigation)

/** False when the person would rather keep changes that the server doesn't have yet. */
async function beginSwitch(path: string, navigation: AuthNavigation): Promise<boolean> {
  const canGo = await confirmLocalDataCanGo()
  if (canGo) {
    await openAuthBrowserSafe(path, navigation, { isImpersonation: true })
  }
  return canGo
}
