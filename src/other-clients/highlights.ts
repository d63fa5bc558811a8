/*
 * Gives screens the highlights of a document and the texts of their notes as maps by highlight id,
 * sends pictures of highlighted areas to the server, and adds text to notes. The values of the
 * first map can be passed to the second hook as a list. The two writing functions fail
 * differently: the upload reports with a toast and resolves to `undefined`, while adding to a note
 * throws if the highlight does not exist.
 */
import { groupBy, keyBy, mapValues } from 'lodash-es'
import { useMemo } from 'react'
import { useFindByIds } from '#/database/live/hooks'
import { useHighlights } from '#/documents/highlights/highlightHooks'
import { readAnswer } from '#/documents/highlights/highlightImages'
import { createHighlightNote, updateHighlightNote } from '#/documents/highlights/highlights'
import { joinNotes } from '#/documents/highlights/joinNotes'
import { getDocument, getNoteFromHighlight } from '#/documents/stateGetters'
import type { DocumentOperationOptions } from '#/documents/updateDocument'
import type { Highlight, Note } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import type { UserEvent } from '#/foundations/stateTypes'
import { NOTE_SEPARATOR } from '#/foundations/text/joinVersions'
import {
  appendFileToForm,
  deleteFile,
  documentsDirectory,
  writeFileFromBase64,
} from '#/platform/files'
import { createToast } from '#/store/toasts'

const logger = makeLogger('highlights')

export function useHighlightsMap(
  parentDocId: string | null | undefined,
): Record<string, Highlight> {
  const highlights = useHighlights({ parentDocId })
  return useMemo(() => keyBy(highlights, 'id'), [highlights])
}

/** By highlight; those without a note are missing. */
export function useHighlightNoteTextsMap(highlights: Highlight[]): Record<string, string> {
  // The children of a highlight are its notes. The list is memoized so that the lookup below gets
  // the same array until the highlights change.
  const noteIds = useMemo(() => highlights.flatMap(({ children }) => children ?? []), [highlights])
  const [notes] = useFindByIds<Note>('documents', noteIds)
  // A highlight can have more than one note, so they are grouped by parent and each group is
  // joined into one text.
  return useMemo(() => mapValues(groupBy(notes, 'parent'), joinNotes), [notes])
}

/** `base64Img` is the picture as a data address. */
export async function upsertPDFHighlightImage({
  highlightId,
  base64Img,
  isUpdate = false,
}: {
  highlightId: string
  base64Img: string
  isUpdate?: boolean
}): Promise<unknown> {
  const name = `${highlightId}.png`
  // The name is encoded so that an id with a slash can not lead into another folder.
  const uri = `${documentsDirectory}highlight-${encodeURIComponent(name)}`
  const path = isUpdate
    ? `update_highlight_image/${encodeURIComponent(highlightId)}`
    : 'upload_highlight_image/'
  try {
    // Only the part after the first comma is base64. Without a comma `indexOf` gives -1, and the
    // slice from 0 keeps the whole text.
    await writeFileFromBase64(uri, base64Img.slice(base64Img.indexOf(',') + 1))
    const body = new FormData()
    await appendFileToForm(body, 'highlight_image', uri, { name, type: 'image/png' })
    // Without this `await`, a failure while the answer is read would slip past the `catch` and
    // reach the caller.
    return await readAnswer(
      await requestWithAuth(`${getServerBaseUrl()}/ombrel/api/${path}`, {
        method: 'POST',
        credentials: 'include',
        mode: 'cors',
        body,
      }),
    )
  } catch (error) {
    logger.warn('The picture of a highlight could not be sent', {
      highlightId,
      error: String(error),
    })
    createToast({
      content: `Oops! Failed to ${isUpdate ? 'update' : 'save'} highlight`,
      category: 'error',
    })
    return undefined
  } finally {
    // The file is needed only for the upload and goes after a success and a failure alike.
    await deleteFile(uri)
  }
}

export async function appendToHighlightNote(
  highlightId: string,
  text: string,
  options: DocumentOperationOptions,
): Promise<{ userEvent?: UserEvent }> {
  const highlight = await getDocument<Highlight>(highlightId)
  if (!highlight) {
    throw new Error('Highlight not found')
  }
  const currentText = await getNoteFromHighlight(highlight)
  // An empty text counts as no note and takes the creating path. Otherwise `A` and ` B ` become
  // `A`, the separator and `B`.
  return currentText
    ? updateHighlightNote(highlight, currentText.trim() + NOTE_SEPARATOR + text.trim(), options)
    : createHighlightNote({ content: text.trim(), highlightId, savedAt: Date.now() }, options)
}
