/*
 * Asks the server for tags for a document and adds them to it. The names of all known tags go
 * along with the request, and the names in the answer pass through addTags, whose result decides
 * whether success is announced. The loading status is on until the finally block.
 */
import { database } from '#/database/database'
import { addTags } from '#/documents/tags/tags'
import type { Document } from '#/foundations/documents/documentTypes'
import type { Prompt } from '#/foundations/promptTypes'
import { createToast } from '#/store/toasts'
import { setGPTPromptLoadingStatus } from '#/store/transientState'
import {
  closeSheets,
  counted,
  post,
  reportFailure,
  requireDocument,
} from '#/whisperkind/actions/requests'

/** The server picks the tags by a prompt that it has itself. */
export async function generateTags(
  doc: Pick<Document, 'id'> | null | undefined,
  _prompt?: Prompt,
): Promise<void> {
  requireDocument(doc)
  await closeSheets()
  try {
    await setGPTPromptLoadingStatus(true)
    const knownTags = await database.collections.global_tags.findAll()
    const response = await post('/ombrel/api/create_auto_tags_for_document', {
      document_id: doc.id,
      tags: knownTags.map(({ name }) => name),
    })
    const { tags }: { tags?: string[] } = await response.json()
    if (!tags?.length) {
      createToast({ content: 'Could not find any meaningful tags', category: 'info' })
      return
    }
    const { userEvent } = await addTags(doc.id, tags, {
      type: 'generated',
      userInteraction: 'unknown',
    })
    // A name that is refused has a toast of its own.
    if (userEvent) {
      // Counts the names in the answer: one gives "Extracted 1 tag", two give "Extracted 2 tags".
      createToast({ content: `Extracted ${counted(tags.length, 'tag')}`, category: 'info' })
    }
  } catch (error) {
    // An abort goes on to the caller without a toast; finally still turns the loading status off.
    if ((error as Error | null)?.name === 'AbortError') {
      throw error
    }
    await reportFailure(error, 'Failed to generate tags')
  } finally {
    await setGPTPromptLoadingStatus(false)
  }
}
