/*
 * Decides which swipe actions an account's locations allow, and puts the default swipes back when
 * the stored ones no longer fit. The listener follows the locations in the persistent state,
 * compares them with the last set it remembered, and checks the stored swipes with the same rule
 * that filters the actions on offer.
 */
import { isEqual } from 'lodash-es'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import { DocListSwipeActionEnum } from '#/foundations/screenEnums'
import { getDefaultSwipeConfig, type SwipeConfig } from '#/store/settings/defaultSwipeConfig'
import { fixBadDocumentLocationsValue } from '#/store/settings/documentLocations'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'

/** Keeps the swipes that a person has chosen in step with the locations that the account uses. */

const LOCATION_NEEDED: Partial<Record<DocListSwipeActionEnum, DocumentLocation>> = {
  [DocListSwipeActionEnum.MoveToInbox]: DocumentLocation.New,
  [DocListSwipeActionEnum.ToggleShortlistTag]: DocumentLocation.New,
  [DocListSwipeActionEnum.MoveToShortlist]: DocumentLocation.Shortlist,
}

/**
 * Actions without an entry in the table need no location and are available to every account.
 */
export const isSwipeActionAvailable = (
  id: DocListSwipeActionEnum,
  documentLocations: readonly string[],
): boolean => {
  const location = LOCATION_NEEDED[id]
  return !location || documentLocations.includes(location)
}

/**
 * A missing configuration or a missing set of slots is invalid, which leads to a reset. One
 * unavailable action in any list is enough to fail the whole.
 */
export const isSwipeConfigValid = (
  config: SwipeConfig | undefined,
  documentLocations: readonly string[],
): boolean =>
  config !== undefined &&
  Object.values(config).every(
    (slots) =>
      slots && Object.values(slots).every((id) => isSwipeActionAvailable(id, documentLocations)),
  )

/** As the app last saw them; shared by all watchers. */
let knownLocations: string[] | undefined

const getLocations = () =>
  fixBadDocumentLocationsValue(globalState.getState().persistent.settings.documentLocations)

/** After a change of the locations, or with a swipe to one that is gone, all lists start afresh. */
export function listenToDocumentLocationsAndFixClientState(): void {
  globalState.subscribe(
    ({ persistent }) => persistent.settings.documentLocations,
    (locations) => {
      const { client, persistentStateLoaded } = globalState.getState()
      // Returns before anything is remembered, so the first set after loading is not compared with
      // one from before it.
      if (!persistentStateLoaded) {
        return
      }
      // Sorted in a copy, because sort works in place and would reorder the array in the state.
      // Feed, new and new, feed thus count as the same set.
      const sorted = [...locations].sort()
      // The first set seen is not a change; only the validity check can cause a reset then.
      const hasChanged = knownLocations !== undefined && !isEqual(sorted, knownLocations)
      knownLocations = sorted
      if (hasChanged || !isSwipeConfigValid(client.swipeConfig, getLocations())) {
        void updateState(
          (state) => {
            // Reads the locations from the state being updated, not from the listener's argument,
            // so the defaults fit what is stored when the update runs.
            state.client.swipeConfig = getDefaultSwipeConfig(
              fixBadDocumentLocationsValue(state.persistent.settings.documentLocations),
            )
          },
          {
            eventName: 'swipe-config-reset-after-document-locations-setting-changed',
            userInteraction: null,
          },
        )
      }
    },
  )
}
