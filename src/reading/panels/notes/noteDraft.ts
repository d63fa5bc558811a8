import { difference } from 'lodash-es'
import { NOTE_SEPARATOR } from '#/documents/highlights/joinNotes'

/** The text in a note field, and the record that it was typed for. */
export interface NoteDraft {
  /** Null while the field is closed. */
  ownerId: string | null
  text: string
  /** The note of the record; absent until it has been read. */
  storedText?: string
  /** On its way into the record, which may hold no note at all for a moment. */
  sentText?: string
  /** Since the field was opened, saved or not. */
  wasTypedIn?: boolean
}

export interface StoredNote {
  ownerId: string | null
  /** Absent until it has been read. */
  text: string | undefined
  /** Devices that write without knowing of each other have their texts joined, not overwritten. */
  losesNoWrite?: boolean
}

/** The field is for another record now, or its record has changed. What was typed stays. */
export function followStoredNote(
  draft: NoteDraft,
  { ownerId, text, losesNoWrite }: StoredNote,
): NoteDraft {
  if (draft.ownerId !== ownerId) {
    return { ownerId, text: text ?? '', storedText: text }
  }
  if (text === undefined || (draft.sentText !== undefined && !isSameNote(draft.sentText, text))) {
    return draft
  }
  const followed = { ...draft, storedText: text, sentText: undefined }
  if (!draft.wasTypedIn) {
    return { ...followed, text }
  }
  const isFromElsewhere = draft.sentText === undefined && text !== draft.storedText
  if (!isFromElsewhere) {
    return followed
  }
  // Whoever has changed or deleted the saved text has seen it, and meant it.
  const isOutdated = losesNoWrite && draft.text === draft.storedText
  return { ...followed, text: isOutdated ? text : keepBoth(text, draft) }
}

/** The typed text comes last, where the cursor is. */
function keepBoth(
  storedText: string,
  { text: typedText, storedText: earlierText = '' }: NoteDraft,
): string {
  if (typedText.includes(storedText)) {
    return typedText
  }
  if (storedText.includes(typedText)) {
    return storedText
  }
  // The assistant writes above what is there.
  if (earlierText.trim() && storedText.endsWith(`\n\n${earlierText}`)) {
    return storedText.slice(0, -earlierText.length) + typedText
  }
  const otherTexts = difference(storedText.split(NOTE_SEPARATOR), earlierText.split(NOTE_SEPARATOR))
  return [...otherTexts, typedText].join(NOTE_SEPARATOR)
}

export const typeInto = (draft: NoteDraft, text: string): NoteDraft => ({
  ...draft,
  text,
  wasTypedIn: true,
})

/** What has to be saved, and to which record. */
export function getUnsavedNote({
  ownerId,
  text,
  storedText,
  sentText,
}: NoteDraft): { ownerId: string; text: string } | null {
  const isKnown = storedText === undefined || text === (sentText ?? storedText)
  return ownerId === null || isKnown ? null : { ownerId, text }
}

export function markAsSent(draft: NoteDraft): NoteDraft {
  const isStored = draft.storedText !== undefined && isSameNote(draft.text, draft.storedText)
  return isStored ? draft : { ...draft, sentText: draft.text }
}

/** A blank text may be stored as no note. */
const isSameNote = (first: string, second: string): boolean =>
  first === second || (first.trim() === '' && second.trim() === '')
