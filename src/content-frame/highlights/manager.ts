/*
 * Brings one document at a time into the page and takes it out again. Chunked content goes in
 * first, then the document is set up around the initial position. A module-wide flag, raised
 * between these two steps, turns further calls of init away until destroy lowers it.
 */
import { destroyChunkedContent, initChunkedContent } from '#/content-frame/chunks/chunkedContent'
import { makeWebviewLogger } from '#/content-frame/logging'
import type { PageInitOptions } from '#/content-frame/messages'
import { mobileDestroyContent, mobileInitDocument } from '#/content-frame/setUpDocument'

const logger = makeWebviewLogger('manager')

let isInitialized = false

export async function init({
  chunks,
  containerNodeSelector = 'body',
  sanitizationOptions,
  isPaginatedMode = false,
  initialPositionData,
}: PageInitOptions): Promise<void> {
  const containerNode = document.querySelector<HTMLElement>(containerNodeSelector)
  if (!containerNode) {
    throw new Error('No containerNode')
  }
  // A repeated call resolves without touching the present document; other content needs destroy
  // first.
  if (isInitialized) {
    logger.warn(
      "Content frame init exiting, already initialized (maybe it didn't get destroyed properly?)",
    )
    return
  }
  try {
    if (chunks) {
      if (!sanitizationOptions) {
        throw new Error('programmer error: chunks but no sanitization options???')
      }
      await initChunkedContent(containerNode, chunks, sanitizationOptions)
    }
    // Without initialPositionData the page counts as initialized although mobileInitDocument was
    // not called.
    isInitialized = true
    if (initialPositionData) {
      mobileInitDocument(isPaginatedMode, initialPositionData)
    }
  } catch (error) {
    // What was begun must not be taken for the next document.
    await destroy()
    throw error
  }
}

export async function destroy(): Promise<void> {
  // Lowered first, so that init is let in again even if a step below throws.
  isInitialized = false
  mobileDestroyContent()
  destroyChunkedContent()
}
