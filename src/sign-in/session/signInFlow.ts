import { appEventEmitter } from '#/foundations/appEventEmitter'
import { createError } from '#/foundations/errors'
import { getServerBaseUrl } from '#/foundations/network/requests'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import { showAlert } from '#/platform/alerts'
import { captureException } from '#/platform/crashReporter'
import { restartApp } from '#/platform/reload'
import type { LoggedInEvent } from '#/sign-in/session/completionLink'
import { logout } from '#/sign-in/session/logout'
import { setMobileLoggedIn } from '#/sign-in/session/mobileLoggedIn'
import { setUpStateTree } from '#/syncing/foreground/startUp/setUpStateTree'
import { confirmLocalDataCanGo } from '#/syncing/foreground/unsentChanges'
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

/** Shows a sign-in page of the server; the page's completion link signs the app in. */
export async function openAuthBrowserSafe(
  path: string,
  navigation: AuthNavigation,
  { onLoggedIn, isImpersonation = false }: AuthOptions = {},
): Promise<void> {
  // An attempt that was given up must not answer for this one.
  stopWaiting()
  const finish = async ({ sessionid }: LoggedInEvent) => {
    stopWaiting()
    if (!sessionid) {
      return
    }
    try {
      await (isImpersonation ? switchAccount(sessionid) : finishLogin(sessionid, onLoggedIn))
    } catch (error) {
      captureException(error)
      showAlert("Signing in didn't work", createError(error).message)
    }
  }
  appEventEmitter.on('logged-in', finish)
  stopWaiting = () => appEventEmitter.off('logged-in', finish)
  navigation.navigate('AuthWebView', {
    title: getAndroidAuthWebViewTitle(path),
    url: getServerBaseUrl() + path,
  })
}

export async function finishLogin(sessionid: string, onLoggedIn?: () => void): Promise<void> {
  await sessionIdStore.set(sessionid)
  await setMobileLoggedIn(true)
  onLoggedIn?.()
  await setUpStateTree()
}

/** The database of this run is gone with the old account's data: the next run loads the new one. */
async function switchAccount(sessionid: string): Promise<void> {
  await logout(true)
  await sessionIdStore.set(sessionid)
  await restartApp()
}

/** For staff: takes the place of another account. */
export async function impersonateUserWithEmail(
  email: string,
  navigation: AuthNavigation,
): Promise<void> {
  if (await confirmLocalDataCanGo()) {
    const path = `/impersonate/acquire?email=${encodeURIComponent(email)}&${NEXT}`
    await openAuthBrowserSafe(path, navigation, { isImpersonation: true })
  }
}

export async function releaseImpersonatedUser(navigation: AuthNavigation): Promise<void> {
  if (await confirmLocalDataCanGo()) {
    await openAuthBrowserSafe(`/impersonate/release?${NEXT}`, navigation, { isImpersonation: true })
  }
}
