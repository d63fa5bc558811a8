import { isEmpty, isEqual, omit } from 'lodash-es'
import { updateReadingPosition, updateScrollPosition } from '#/documents/reading/readingProgress'
import type { ReadingPosition } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { accountNote } from '#/store/accountNote'
import { READ_ON_EVENT_NAME } from '#/syncing/steeringEvents'

/** Positions are noted down until the database has them: the app may be closed before that. */

const logger = makeLogger('saveTextPosition')

type Field = 'currentScrollPosition' | 'readingPosition'
type Positions = Partial<Record<Field, ReadingPosition>>

const BY_SCROLLING = {
  errorMessageIfNothingFound: false,
  isUndoable: false,
  userInteraction: 'scroll',
} as const

/** By document id. */
const getNote = () => accountNote<Record<string, Positions>>('partingNote')

function writeNote(docId: string, positions: Positions): void {
  const note = getNote()
  note.write({
    ...omit(note.read(), docId),
    ...(!isEmpty(positions) && { [docId]: positions }),
  })
}

/** On the device at once: an app that is ended by force says no goodbye. */
export function noteTextPosition(docId: string, field: Field, position: ReadingPosition): void {
  writeNote(docId, { ...getUnsavedPositions(docId), [field]: position })
}

/** Newer than those of the document's record. */
export const getUnsavedPositions = (docId: string): Positions => getNote().read()?.[docId] ?? {}

export async function saveTextPosition(
  docId: string,
  field: Field,
  position: ReadingPosition,
  { allowExperienceGain = false } = {},
): Promise<void> {
  noteTextPosition(docId, field, position)
  const noted = getUnsavedPositions(docId)[field]
  try {
    await (field === 'readingPosition'
      ? updateReadingPosition(docId, position, {
          ...BY_SCROLLING,
          eventName: READ_ON_EVENT_NAME,
          force: true,
          allowExperienceGain,
        })
      : updateScrollPosition(docId, position, {
          ...BY_SCROLLING,
          eventName: 'document-scroll-position-updated',
        }))
  } catch (error) {
    logger.error('A position was not saved', { error })
  }
  const unsaved = getUnsavedPositions(docId)
  if (isEqual(unsaved[field], noted)) {
    writeNote(docId, omit(unsaved, field))
  }
}

/** Those that the app's last run had no time for. */
export function saveUnsavedPositions(): void {
  for (const [docId, positions] of Object.entries(getNote().read() ?? {})) {
    for (const [field, position] of Object.entries(positions)) {
      void saveTextPosition(docId, field as Field, position)
    }
  }
}
