/*
 * Tells the person that stored data can't be read, and offers to load the library again. The
 * replacement is only noted before the restart and takes place at the next start.
 */
import { replaceAtNextStart } from '#/database/migration/storageMigration'
import { accountWork } from '#/foundations/accountWork'
import { showAlert } from '#/platform/alerts'
import { restartApp } from '#/platform/reload'
import { globalState } from '#/store/state/globalState'

let hasTold = false

/** Without a word, an empty list would say that the documents are gone. */
export function tellOfDamagedLibrary(): void {
  // Every list on the screen may fail for it.
  if (hasTold || accountWork.hasEnded) {
    return
  }
  hasTold = true
  // After a failed start there is no library to go back to, so "Not now" is left out.
  const canGoOn = globalState.getState().persistentStateLoaded
  showAlert(
    'Your library is damaged',
    'Some of it can no longer be read on this device. Connect to the internet and load it again from your account. Changes that were not sent yet are kept.',
    [
      ...(canGoOn ? [{ text: 'Not now', style: 'cancel' } as const] : []),
      { text: 'Load again', onPress: () => void loadAgain() },
    ],
  )
}

async function loadAgain(): Promise<void> {
  // The restart has to wait for this, or the next start might not know of the replacement.
  await replaceAtNextStart()
  await restartApp()
}

/**
 * Settles only on OK, so a caller that awaits it stands still until then.
 */
export const tellOfLostChanges = (): Promise<void> =>
  new Promise((resolve) => {
    showAlert(
      'Some changes may be lost',
      'The data on this device is damaged. Your latest changes may not have reached your account.',
      [{ text: 'OK', onPress: () => resolve() }],
    )
  })
