/*
 * Runs the location listener against a test library and checks when chosen swipes survive and when
 * they give way to the defaults. One test goes through the cases in order, and each step relies on
 * the locations that the listener remembered from the step before.
 */
import { expect, test } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import type { DocListSwipeActionEnum, SwipeDocList } from '#/foundations/screenEnums'
import { listenToDocumentLocationsAndFixClientState } from '#/lists/swipes/swipeConfig'
import { getDefaultSwipeConfig } from '#/store/settings/defaultSwipeConfig'
import { globalState } from '#/store/state/globalState'

const WITH_INBOX = ['feed', 'new', 'later', 'archive']
const WITH_SHORTLIST = ['feed', 'later', 'shortlist', 'archive']

test('chosen swipes last as long as the account has the same locations', async () => {
  const library = await startTestLibrary()
  listenToDocumentLocationsAndFixClientState()
  const getSwipes = () => globalState.getState().client.swipeConfig
  // Writes to the client state directly, as a stored choice would appear, without touching the
  // locations.
  const choose = (list: SwipeDocList, left: DocListSwipeActionEnum) => {
    const { client } = globalState.getState()
    const swipeConfig = { ...client.swipeConfig, [list]: { ...client.swipeConfig[list], left } }
    globalState.setState({ client: { ...client, swipeConfig } })
  }
  /** The settings come from the device at the start, and from the server at any time. */
  const receive = (documentLocations: string[]) =>
    library.setPersistentState({ settings: { defaultPage: 'library', documentLocations } })

  // Arrives before the state counts as loaded, so the listener neither remembers these locations
  // nor resets anything.
  receive(WITH_SHORTLIST)
  choose('feedSeen', 'DeleteDocument')
  globalState.setState({ persistentStateLoaded: true })
  // The first set to be remembered. With nothing to compare it to, it is no change, and neither is
  // the same set reversed.
  receive(WITH_INBOX)
  receive([...WITH_INBOX].reverse())
  expect(getSwipes().feedSeen.left).toBe('DeleteDocument')

  receive(WITH_SHORTLIST)
  expect(getSwipes()).toEqual(getDefaultSwipeConfig(WITH_SHORTLIST))

  // As a device stored it that was off when the locations changed.
  choose('libraryArchive', 'MoveToInbox')
  // The same locations in a new array: nothing differs from the remembered ones, so it is the
  // check for unavailable actions that must bring the reset.
  receive([...WITH_SHORTLIST])
  expect(getSwipes()).toEqual(getDefaultSwipeConfig(WITH_SHORTLIST))
})
