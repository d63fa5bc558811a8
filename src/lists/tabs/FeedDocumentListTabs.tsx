/*
 * Makes one tab for each value of `FeedDocumentLocation` and hands them to the shared tab group.
 * Tabs and params are built once, when the module loads, as neither depends on state.
 */
import { FeedDocumentLocation } from '#/foundations/documents/documentEnums'
import { getUIFriendlyNameFromFeedDocumentLocation } from '#/lists/listQuery'
import { DocumentListTabGroup } from '#/lists/tabs/DocumentListTabGroup'

const PARAMS = { isFeedView: true }

const TABS = Object.values(FeedDocumentLocation).map((location) => ({
  name: location,
  title: getUIFriendlyNameFromFeedDocumentLocation(location),
}))

/** What came in from subscriptions, unseen and seen. */
export function FeedDocumentListTabs() {
  return <DocumentListTabGroup tabs={TABS} params={PARAMS} />
}
