import { isEqual } from 'lodash-es'
import { useEffect, useMemo } from 'react'
import { saveDocumentNote } from '#/documents/documentActions'
import { getDocument, getNoteFromHighlight } from '#/documents/stateGetters'
import { accountWork } from '#/foundations/accountWork'
import { delay } from '#/foundations/delay'
import { Category } from '#/foundations/documents/documentEnums'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { joinTexts } from '#/foundations/documents/noteTexts'
import { makeLogger } from '#/foundations/logger'
import type { UnsavedNote } from '#/reading/panels/notes/noteDraft'
import { saveHighlightNote } from '#/reading/panels/notes/saveHighlightNote'
import { accountNote, useAccountOfNotes } from '#/store/accountNote'
import { usePartialDocument } from '#/store/documentHooks'
import { background } from '#/syncing/gates/background'

/** What is typed is noted down until the database has it: the app may be closed before that. */

const logger = makeLogger('typedNote')

const LOOK_INTERVAL_MS = 500

/** By this run of the app: the note's field looks after it. */
let lastKept: UnsavedNote | null = null

const readTypedNote = () => accountNote<UnsavedNote>('typedNote').read()

function readLeftNote(): UnsavedNote | null {
  const note = readTypedNote()
  return isEqual(note, lastKept) ? null : note
}

/** Null forgets it. */
export function keepTypedNote(note: UnsavedNote | null): void {
  lastKept = note
  accountNote<UnsavedNote>('typedNote').write(note)
}

/** More may have been typed since. */
export function forgetSavedNote({ ownerId, text }: UnsavedNote): void {
  const kept = readTypedNote()
  if (kept?.ownerId === ownerId && kept.text === text) {
    keepTypedNote(null)
  }
}

/**
 * Saves the one that the app's last run had no time for, as soon as there is what it was written on: after the end
 * of a session, that comes back only later.
 */
export function useTypedNote(): void {
  const accountId = useAccountOfNotes()
  const ownerId = useMemo(() => (accountId ? readLeftNote()?.ownerId : null), [accountId])
  const [owner] = usePartialDocument(ownerId, ['id'])
  const isOwnerThere = Boolean(owner)
  useEffect(() => {
    if (isOwnerThere) {
      void saveTypedNote()
    }
  }, [isOwnerThere])
}

async function saveTypedNote(): Promise<void> {
  const kept = readLeftNote()
  if (!kept) {
    return
  }
  const { ownerId, text, knownText, earlierText = knownText } = kept
  try {
    // It goes on from a note that may be among them, and would be doubled without it.
    while (!(await background.areKeptChangesBack())) {
      await accountWork.run(() => delay(LOOK_INTERVAL_MS))
    }
    const owner = await getDocument(ownerId)
    const isHighlight = owner?.category === Category.Highlight
    const stored = isHighlight ? await getNoteFromHighlight(owner as Highlight) : owner?.notes
    // The save before this one may have been lost, too.
    const current = joinTexts({ before: earlierText, after: knownText, current: stored })
    const joined = joinTexts({ before: knownText, after: text, current })
    await (isHighlight
      ? saveHighlightNote(ownerId, joined, stored ?? '')
      : saveDocumentNote(ownerId, joined, { userInteraction: null }, stored))
    forgetSavedNote(kept)
  } catch (error) {
    logger.error('The last note was not saved', { error })
  }
}
