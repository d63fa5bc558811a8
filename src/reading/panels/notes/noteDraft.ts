import { getTextAbove, joinTexts } from '#/foundations/documents/noteTexts'

/** The text in a note field, and the record that it was typed for. */
export interface NoteDraft {
  /** Null while the field is closed. */
  ownerId: string | null
  text: string
  /** The note of the record, as far as the field shows it; absent until it has been read. */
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
}

/**
 * The field is for another record now, or its record has changed. What was typed stays, and nothing moves under
 * somebody who is writing: what others have written waits. Saves leave it in the record.
 */
export function followStoredNote(
  draft: NoteDraft,
  { ownerId, text }: StoredNote,
  { isWriting = false } = {},
): NoteDraft {
  if (draft.ownerId !== ownerId) {
    return { ownerId, text: text ?? '', storedText: text }
  }
  if (text === undefined) {
    return draft
  }
  const { sentText } = draft
  if (sentText !== undefined && !isSameNote(sentText, text)) {
    // An answer may land on top before the field has seen its own save arrive.
    const hasArrived = sentText.trim() && text !== draft.storedText && getTextAbove(sentText, text)
    const arrived = { ...draft, storedText: sentText, sentText: undefined }
    return hasArrived ? followStoredNote(arrived, { ownerId, text }, { isWriting }) : draft
  }
  const followed = { ...draft, storedText: text, sentText: undefined }
  if (!draft.wasTypedIn) {
    return { ...followed, text }
  }
  const isFromElsewhere = sentText === undefined && text !== draft.storedText
  if (!isFromElsewhere) {
    return followed
  }
  const joined = joinTexts({ before: draft.storedText, after: draft.text, current: text })
  return isWriting && joined !== draft.text ? draft : { ...followed, text: joined }
}

export const typeInto = (draft: NoteDraft, text: string): NoteDraft => ({
  ...draft,
  text,
  wasTypedIn: true,
})

/** What has to be saved, to which record, and what the field takes that record to hold. */
export interface UnsavedNote {
  ownerId: string
  text: string
  knownText: string
  /** What it holds if `knownText` is still on its way. */
  earlierText?: string
}

export function getUnsavedNote({
  ownerId,
  text,
  storedText,
  sentText,
}: NoteDraft): UnsavedNote | null {
  const knownText = sentText ?? storedText ?? text
  if (ownerId === null || text === knownText) {
    return null
  }
  return { ownerId, text, knownText, ...(sentText !== undefined && { earlierText: storedText }) }
}

export function markAsSent(draft: NoteDraft): NoteDraft {
  const isStored = draft.storedText !== undefined && isSameNote(draft.text, draft.storedText)
  return isStored ? draft : { ...draft, sentText: draft.text }
}

/** A blank text may be stored as no note. */
const isSameNote = (first: string, second: string): boolean =>
  first === second || (first.trim() === '' && second.trim() === '')
