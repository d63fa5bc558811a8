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
  if (text === undefined) {
    return draft
  }
  const { sentText } = draft
  if (sentText !== undefined && !isSameNote(sentText, text)) {
    // An answer may land on top before the field has seen its own save arrive.
    const hasArrived = sentText.trim() && text !== draft.storedText && getTextAbove(sentText, text)
    const arrived = { ...draft, storedText: sentText, sentText: undefined }
    return hasArrived ? followStoredNote(arrived, { ownerId, text, losesNoWrite }) : draft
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
  const above = earlierText.trim() && getTextAbove(earlierText, storedText)
  if (above) {
    return `${above}\n\n${typedText}`
  }
  const otherTexts = difference(storedText.split(NOTE_SEPARATOR), earlierText.split(NOTE_SEPARATOR))
  return [...otherTexts, typedText].join(NOTE_SEPARATOR)
}

/** What a note has got on top since it was `earlierText`. That is where the assistant writes. */
export function getTextAbove(earlierText: string, text: string): string {
  if (!earlierText.trim()) {
    return text.trim()
  }
  const ending = [earlierText, earlierText.trim()]
    .map((it) => `\n\n${it}`)
    .find((it) => text.endsWith(it))
  return ending ? text.slice(0, -ending.length).trim() : ''
}

export const typeInto = (draft: NoteDraft, text: string): NoteDraft => ({
  ...draft,
  text,
  wasTypedIn: true,
})

/** What has to be saved, to which record, and what the field takes that record to hold. */
export function getUnsavedNote({
  ownerId,
  text,
  storedText,
  sentText,
}: NoteDraft): { ownerId: string; text: string; knownText: string } | null {
  const knownText = sentText ?? storedText ?? text
  return ownerId === null || text === knownText ? null : { ownerId, text, knownText }
}

export function markAsSent(draft: NoteDraft): NoteDraft {
  const isStored = draft.storedText !== undefined && isSameNote(draft.text, draft.storedText)
  return isStored ? draft : { ...draft, sentText: draft.text }
}

/** A blank text may be stored as no note. */
const isSameNote = (first: string, second: string): boolean =>
  first === second || (first.trim() === '' && second.trim() === '')
