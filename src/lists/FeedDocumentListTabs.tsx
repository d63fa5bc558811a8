/*
 * Builds one tab for each feed location when the module loads, so that `DocumentListTabGroup` gets
 * the same `tabs` and `params` objects at every render.
 */
import { FeedDocumentLocation } from '#/foundations/documentEnums'
import { DocumentListTabGroup } from '#/lists/DocumentListTabGroup'
import { getUIFriendlyNameFromFeedDocumentLocation } from '#/lists/listQuery'

const PARAMS = { isFeedView: true }

const TABS = Object.values(FeedDocumentLocation).map((location) => ({
  name: location,
  title: getUIFriendlyNameFromFeedDocumentLocation(location),
}))

/** What came in from subscriptions, unseen and seen. */
export function FeedDocumentListTabs() {
  return <DocumentListTabGroup tabs={TABS} params={PARAMS} />
}
