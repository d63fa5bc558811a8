/*
 * Follows how much of the documents' content is loaded, as told by the background, and turns it
 * into a notice for the search screen, or null.
 */
import { useEffect, useState } from 'react'
import { makeLogger } from '#/foundations/logger'
import { foregroundGate } from '#/foundations/portalGate'
import { globalState } from '#/store/state/globalState'
import { background } from '#/syncing/gates/background'
import {
  getStorePortalEventName,
  ItemStoreEvent,
  type LoadedState,
} from '#/syncing/gates/backgroundPortalEvents'

const logger = makeLogger('useContentIndexingMessage')

const LOADED_STATE_CHANGED = getStorePortalEventName(
  'documentContent',
  ItemStoreEvent.LoadedStateChanged,
)

/** Says why a search may not find everything. */
export function useContentIndexingMessage(hasQuery: boolean): string | null {
  const isOnline = globalState((state) => state.isOnline)
  const isMigrating = globalState((state) => state.isMigratingSearchDatabase)
  // Undefined until the background has told anything; no notice is based on it before that.
  const [contents, setContents] = useState<LoadedState>()
  useEffect(() => {
    // Listening starts before the question is asked, so a change in between isn't missed.
    foregroundGate.on(LOADED_STATE_CHANGED, setContents)
    // An event may arrive before this answer, which is then out of date; so the answer counts only
    // if nothing is there yet.
    background.getLoadedContentState().then(
      (state) => setContents((newer) => newer ?? state),
      (error) => logger.warn('Could not ask what is missing', { error: String(error) }),
    )
    return () => foregroundGate.off(LOADED_STATE_CHANGED, setContents)
  }, [])

  // Comes first, and shows even without a query.
  if (isMigrating) {
    return 'Migrating search database to new schema, results may be incomplete..'
  }
  if (!hasQuery || !contents || contents.hasLoadedAll) {
    return null
  }
  if (isOnline) {
    return 'Search results may not include all matches until Ombrel finishes indexing your library.'
  }
  return contents.hasLoadedAny
    ? 'Some results may be missing, some of your documents were not downloaded yet. You are currently offline.'
    : 'Warning: no documents downloaded yet. You are currently offline.'
}
