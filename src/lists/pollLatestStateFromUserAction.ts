import { setAreServerUpdatesBeingFetchedByUser } from '#/syncing/foreground/loadingState'
import { background } from '#/syncing/gates/background'

/** With the loading bar above the tab bar, until what was fetched has been applied. */
export async function pollLatestStateFromUserAction(): Promise<void> {
  await setAreServerUpdatesBeingFetchedByUser(true)
  await background.pollLatestState(2, true)
}
