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
/** Earlier versions of the app noted no time. */
type Note = Positions & { notedAt?: number }

const BY_SCROLLING = {
  errorMessageIfNothingFound: false,
  isUndoable: false,
  userInteraction: 'scroll',
} as const

/** By document id. */
const getNote = () => accountNote<Record<string, Note>>('partingNote')

const readNote = (docId: string): Note => getNote().read()?.[docId] ?? {}

function writeNote(docId: string, { notedAt, ...positions }: Note): void {
  const note = getNote()
  note.write({
    ...omit(note.read(), docId),
    ...(!isEmpty(positions) && { [docId]: { ...positions, notedAt } }),
  })
}

/** On the device at once: an app that is ended by force says no goodbye. */
export function noteTextPosition(docId: string, field: Field, position: ReadingPosition): void {
  writeNote(docId, { ...readNote(docId), [field]: position, notedAt: Date.now() })
}

/** Newer than those of the document's record. */
export const getUnsavedPositions = (docId: string): Positions => omit(readNote(docId), 'notedAt')

export function saveTextPosition(
  docId: string,
  field: Field,
  position: ReadingPosition,
  { allowExperienceGain = false, madeAt }: { allowExperienceGain?: boolean; madeAt?: number } = {},
): Promise<void> {
  noteTextPosition(docId, field, position)
  return saveNoted(docId, field, position, { force: true, allowExperienceGain, madeAt })
}

async function saveNoted(
  docId: string,
  field: Field,
  position: ReadingPosition,
  { madeAt, ...progress }: { madeAt?: number; force?: boolean; allowExperienceGain?: boolean },
): Promise<void> {
  const noted = readNote(docId)[field]
  try {
    await (field === 'readingPosition'
      ? updateReadingPosition(docId, position, {
          ...BY_SCROLLING,
          ...progress,
          eventName: READ_ON_EVENT_NAME,
        })
      : updateScrollPosition(docId, position, {
          ...BY_SCROLLING,
          eventName: 'document-scroll-position-updated',
          madeAt,
        }))
  } catch (error) {
    logger.error('A position was not saved', { error })
  }
  const unsaved = readNote(docId)
  if (isEqual(unsaved[field], noted)) {
    writeNote(docId, omit(unsaved, field))
  }
}

/** Those that the app's last run had no time for. They give way to what was read elsewhere since. */
export function saveUnsavedPositions(): void {
  for (const [docId, { notedAt: madeAt, ...positions }] of Object.entries(getNote().read() ?? {})) {
    for (const [field, position] of Object.entries(positions)) {
      void saveNoted(docId, field as Field, position, { madeAt })
    }
  }
}
