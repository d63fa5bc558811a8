/*
 * Writes a text to the clipboard and tells the user the outcome in a toast. A failed write is
 * logged and shown but not thrown, so awaiting the promise doesn't tell a caller whether the copy
 * worked.
 */
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { makeLogger } from '#/foundations/logger'
import { writeClipboardText } from '#/platform/clipboard'
import { createToast } from '#/store/toasts'

const logger = makeLogger('copyTextToClipboard')

export async function copyTextToClipboard(
  text: string,
  /** Empty: copies without a word. */
  { successToastMessage = 'Copied' }: { successToastMessage?: string } = {},
): Promise<void> {
  if (!text) {
    logger.error('No text given')
    // A missing text stops development and tests with an error; elsewhere it is only logged, and
    // no toast appears.
    if (isDevOrTest) {
      throw new Error('No text given')
    }
    return
  }
  try {
    await writeClipboardText(text)
  } catch (error) {
    createToast({ content: 'Failed to copy to clipboard', category: 'error' })
    logger.error(error instanceof Error ? error.message : 'Copy errored', { error })
    return
  }
  if (successToastMessage) {
    createToast({ content: successToastMessage, category: 'success' })
  }
}
