import type { RssFeed } from '#/foundations/stateTypes'
import { holdsTyped } from '#/foundations/text/text'
import { hideLogin } from '#/foundations/text/urls'

type Named = Pick<RssFeed, 'name' | 'url'>

export const getFeedDisplayName = ({ name, url }: Named): string =>
  name || `No name (${hideLogin(url)})`

/** By the name that is shown, so that feeds without one are found too. */
export const isFeedNamed = (feed: Named, searchText: string): boolean =>
  holdsTyped(getFeedDisplayName(feed), searchText)
