import { createError } from '#/foundations/errors'
import { makeLogger } from '#/foundations/logger'
import { shareText } from '#/platform/share'
import { createToast } from '#/store/toasts'

const logger = makeLogger('shareWithSystem')

/** Not every browser can share. */
export async function shareWithSystem(content: { text: string; title?: string }): Promise<void> {
  try {
    await shareText(content)
  } catch (error) {
    const { message } = createError(error)
    logger.warn('Could not share', { error: message })
    createToast({ content: message, category: 'error' })
  }
}
