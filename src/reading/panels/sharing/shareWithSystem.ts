/*
 * Hands a text to the share sheet or the clipboard and turns a failure into a log entry and a
 * toast, so callers get no rejection from either.
 */
import { createError } from '#/foundations/errors'
import { makeLogger } from '#/foundations/logger'
import { canShareText, shareText } from '#/platform/share'
import { createToast } from '#/store/toasts'
import { copyTextToClipboard } from '#/ui/copyTextToClipboard'

const logger = makeLogger('shareWithSystem')

/** Where there is no share sheet, the text is copied. */
export async function shareWithSystem(content: { text: string; title?: string }): Promise<void> {
  try {
    // Without the await, a rejection would slip past the catch below.
    await (canShareText() ? shareText(content) : copyTextToClipboard(content.text))
  } catch (error) {
    const { message } = createError(error)
    logger.warn('Could not share', { error: message })
    createToast({ content: message, category: 'error' })
  }
}
