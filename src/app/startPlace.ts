import { DefaultPage } from '#/foundations/screenEnums'
import type { RootStackParams, TabParams } from '#/ui/routes'

/** Where the app begins; a new account's state may still be on its way, then the app itself asks. */
export function getFirstRoute(isLoggedIn: boolean, isOnboarded: boolean): keyof RootStackParams {
  if (!isLoggedIn) {
    return 'Login'
  }
  return isOnboarded ? 'LoggedInRootContainer' : 'Onboarding'
}

const TABS: Record<string, keyof TabParams> = {
  [DefaultPage.Library]: 'Library',
  [DefaultPage.Home]: 'Home',
  [DefaultPage.Feed]: 'Feed',
  [DefaultPage.Search]: 'Search',
  /** As old versions stored it. */
  views: 'Search',
}

/** The tab that the app starts on; a document to go on reading opens over Home. */
export const getFirstTab = (defaultPage: string | null): keyof TabParams =>
  TABS[defaultPage || DefaultPage.Library] ?? 'Home'
