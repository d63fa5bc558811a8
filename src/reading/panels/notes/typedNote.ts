import { useEffect, useMemo } from 'react'
import { saveDocumentNote } from '#/documents/documentActions'
import { getDocument, getNoteFromHighlight } from '#/documents/stateGetters'
import { accountWork } from '#/foundations/accountWork'
import { delay } from '#/foundations/delay'
import { Category } from '#/foundations/documents/documentEnums'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { joinTexts } from '#/foundations/documents/noteTexts'
import { makeLogger } from '#/foundations/logger'
import { partingNote } from '#/platform/partingNote'
import type { UnsavedNote } from '#/reading/panels/notes/noteDraft'
import { saveHighlightNote } from '#/reading/panels/notes/saveHighlightNote'
import { usePartialDocument } from '#/store/documentHooks'
import { globalState } from '#/store/state/globalState'
import { background } from '#/syncing/gates/background'

/** What is typed is noted down until the database has it: the app may be closed before that. */

const logger = makeLogger('typedNote')

const LOOK_INTERVAL_MS = 500

function readTypedNote(): UnsavedNote | null {
  try {
    return JSON.parse(partingNote('typedNote').read() ?? 'null')
  } catch (error) {
    logger.warn('An unsaved note could not be read', { error })
    return null
  }
}

/** Null forgets it. */
export function keepTypedNote(note: UnsavedNote | null): void {
  try {
    partingNote('typedNote').write(note && JSON.stringify(note))
  } catch (error) {
    logger.warn('A note could not be noted down', { error })
  }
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
 * of a session, that comes back only later, and for another account never.
 */
export function useTypedNote(): void {
  const isLibraryOpen = globalState((state) => state.persistentStateLoaded)
  const ownerId = useMemo(() => (isLibraryOpen ? readTypedNote()?.ownerId : null), [isLibraryOpen])
  const [owner] = usePartialDocument(ownerId, ['id'])
  const isOwnerThere = Boolean(owner)
  useEffect(() => {
    if (isOwnerThere) {
      void saveTypedNote()
    }
  }, [isOwnerThere])
}

async function saveTypedNote(): Promise<void> {
  const kept = readTypedNote()
  if (!kept) {
    return
  }
  const { ownerId, text, knownText } = kept
  try {
    // It goes on from a note that may be among them, and would be doubled without it.
    while (!(await background.areKeptChangesBack())) {
      await accountWork.run(() => delay(LOOK_INTERVAL_MS))
    }
    const owner = await getDocument(ownerId)
    if (owner?.category === Category.Highlight) {
      const current = await getNoteFromHighlight(owner as Highlight)
      const joined = joinTexts({ before: knownText, after: text, current })
      await saveHighlightNote(ownerId, joined, current)
    } else {
      await saveDocumentNote(ownerId, text, { userInteraction: null }, knownText)
    }
    forgetSavedNote(kept)
  } catch (error) {
    logger.error('The last note was not saved', { error })
  }
}
