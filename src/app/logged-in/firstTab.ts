import { DefaultPage } from '#/foundations/screenEnums'
import type { TabParams } from '#/ui/routes'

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
