import { showAlert } from '#/platform/alerts'
import { captureException } from '#/platform/crashReporter'
import { appendTextToFile, cacheDirectory, createDirectory, deleteFile } from '#/platform/files'
import { shareFile } from '#/platform/share'
import { background } from '#/syncing/gates/background'

/** A longer text may be more than the way to the phone's files can carry at once. */
const PIECE_LENGTH = 10_000_000

/** Never between the two halves of a character, which would both be written as broken ones. */
export function* cutIntoPieces(text: string, length: number): Generator<string> {
  for (let start = 0; start < text.length; ) {
    const isInsidePair = (text.codePointAt(start + length - 1) ?? 0) > 0xffff
    const end = start + length + (isInsidePair ? 1 : 0)
    yield text.slice(start, end)
    start = end
  }
}

/** What the syncing keeps on this device, as a file for the support. */
export async function shareDebuggingData(): Promise<void> {
  const folder = `${cacheDirectory}debugging/`
  const file = `${folder}debuggingData-${Date.now()}.json`
  try {
    const text = JSON.stringify(await background.getCacheDataForDebugging())
    await createDirectory(folder)
    for (const piece of cutIntoPieces(text, PIECE_LENGTH)) {
      await appendTextToFile(file, piece)
    }
    await shareFile(file, { mimeType: 'text/json' })
  } catch (error) {
    captureException(error)
    showAlert('Failed to get the data')
  } finally {
    await deleteFile(file)
  }
}
