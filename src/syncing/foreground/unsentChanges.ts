import { waitForSaves } from '#/foundations/network/runningSaves'
import { pluralize } from '#/foundations/text/text'
import { showAlert } from '#/platform/alerts'
import { createToast, hideToast } from '#/store/toasts'
import { forgetAllLinks, listUnsavedLinks } from '#/store/unsavedLinks'
import { background } from '#/syncing/gates/background'

const MAX_WAIT_FOR_SERVER_MS = 10_000
/** Most often it is done before anybody wonders. */
const NOTICE_DELAY_MS = 500

/** For what the server makes of the library, such as an export. Gives the number of changes that it still lacks. */
export const sendLatestChanges = (maxWaitMs = MAX_WAIT_FOR_SERVER_MS): Promise<number> =>
  background.pushAllQueuedUpdates(maxWaitMs)

/** Whoever gets an export is told if it isn't all: the server exports what it has. */
export async function exportLatest(runExport: () => Promise<void>): Promise<void> {
  const unsentCount = await sendLatestChanges()
  await runExport()
  if (unsentCount > 0) {
    createToast({
      content: 'Your latest changes are not in the export yet',
      category: 'error',
      duration: 5000,
    })
  }
}

let answer: Promise<boolean> | undefined

/**
 * Asked before a person signs out or clears the local data, while the session still holds. Sends
 * what the server doesn't have yet; where that fails, the person decides. False: change nothing.
 * Whoever asks again meanwhile gets the same answer.
 */
export function confirmLocalDataCanGo(): Promise<boolean> {
  answer ??= sendOrAsk().finally(() => {
    answer = undefined
  })
  return answer
}

async function sendOrAsk(): Promise<boolean> {
  let hideNotice = () => {}
  const timer = setTimeout(() => {
    createToast({ content: 'Sending your latest changes ...', duration: MAX_WAIT_FOR_SERVER_MS })
    hideNotice = hideToast
  }, NOTICE_DELAY_MS)
  const end = Date.now() + MAX_WAIT_FOR_SERVER_MS
  // Those that fail only now are among the saves.
  const failedLinks = listUnsavedLinks().filter(({ hasFailed }) => hasFailed)
  const unsavedCount = failedLinks.length + (await waitForSaves(MAX_WAIT_FOR_SERVER_MS))
  const queuedCount = await sendLatestChanges(Math.max(end - Date.now(), 0))
  const unsentCount = unsavedCount + queuedCount
  clearTimeout(timer)
  hideNotice()
  if (unsentCount === 0) {
    return true
  }
  const canDiscard = await askWhetherToDiscard(unsentCount)
  if (canDiscard) {
    await discardUnsentChanges()
  }
  return canDiscard
}

/** Else they would be kept for the next sign-in. */
export function discardUnsentChanges(): Promise<void> {
  forgetAllLinks()
  return background.discardQueuedUpdates()
}

const askWhetherToDiscard = (unsentCount: number): Promise<boolean> =>
  new Promise((resolve) => {
    const changes = `${unsentCount} ${pluralize('change', unsentCount)}`
    // Nothing sends them again by itself.
    const wayToLinks = listUnsavedLinks().length
      ? ' Then the links that wait in "Add document" are gone, too.'
      : ''
    showAlert(
      'Some changes are not saved yet',
      `${changes} could not be sent to your account. Connect to the internet and try again, or go on without them.${wayToLinks}`,
      [
        { text: 'Cancel', style: 'cancel', onPress: () => resolve(false) },
        { text: 'Discard changes', style: 'destructive', onPress: () => resolve(true) },
      ],
    )
  })
