/*
 * Creates, merges, changes and deletes highlights together with their notes. Plain objects are
 * built first, then stored through upsertDocument or updateDocument under an event name. An action
 * of several writes, such as a merge or a changed note, runs inside asOneAction, and its writes
 * share one correlation id. A merge reads the highlights and their notes before its first write,
 * because that write and the later ones replace or remove them. Toasts carry the id of the event
 * that the write returned, for their undo.
 */
import type { DatabaseUpdateOptions, DatabaseUpdateResult } from '#/database/collection'
import { type UpsertDocumentOptions, upsertDocument } from '#/documents/create/createDocument'
import { convertHtmlToText } from '#/documents/highlights/convertHtmlToText'
import { cleanupOmbrelFileForHighlight } from '#/documents/highlights/deletedPictures'
import { orderHighlights } from '#/documents/highlights/orderHighlights'
import { checkIfDocumentIsInPaginatedMode } from '#/documents/reading/paginatedMode'
import {
  type DeletionResult,
  deleteDocumentById,
  deleteDocumentsById,
} from '#/documents/remove/remove'
import { getDocument, getDocuments, getNoteFromHighlight } from '#/documents/stateGetters'
import { type DocumentOperationOptions, updateDocument } from '#/documents/updateDocument'
import { appCategory, isDevOrTest } from '#/foundations/build/environmentFlags'
import { Category, LocationSchemaVersion } from '#/foundations/documents/documentEnums'
import type {
  Document,
  DocumentTags,
  Highlight,
  Note,
  TransientDocumentData,
} from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import type { UserEvent, UserInteraction } from '#/foundations/stateTypes'
import { NOTE_SEPARATOR } from '#/foundations/text/joinVersions'
import { ulid } from '#/foundations/ulid'
import { captureException } from '#/platform/crashReporter'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import { setFocusedHighlightId } from '#/store/transientState'
import { asOneAction } from '#/syncing/foreground/runningActions'
import { trackUserEvent } from '#/syncing/foreground/userEvents'
import { HIGHLIGHTS_MERGED_EVENT_NAME } from '#/syncing/steeringEvents'

/**
 * A highlight is a child of its document, its note a child of the highlight. A note is never edited:
 * a change replaces it by a new one.
 */

const logger = makeLogger('highlights')

const SOURCE = `ombrel-${appCategory}`

type HighlightUpdateResult = DatabaseUpdateResult<Highlight>

/** What the page tells of a new highlight; the rest is filled in. */
export type HighlightDetails = Pick<Highlight, 'parent' | 'content' | 'html' | 'markdown'> &
  Partial<Highlight>

/**
 * Builds the object without storing it. The details are spread first, so the defaults below fill
 * in only what is null or undefined, while source is set whatever the details say.
 */
export function createHighlightDocumentObject(details: HighlightDetails): Highlight {
  if (isDevOrTest && isLocationReversed(details.location)) {
    logger.warn('highlight location is in incorrect order', { location: details.location })
  }
  // Any one of the three forms is enough. An empty highlight is reported but still built, so the
  // caller gets an object in either case.
  if (!details.content && !details.html && !details.markdown) {
    captureException(new Error('Highlight content is empty'), {
      id: details.id,
      parent: details.parent,
      location: details.location,
    })
  }
  // Read once, so that saved_at and the first entry of its history are equal when the details
  // bring neither.
  const now = Date.now()
  return {
    ...details,
    id: details.id ?? ulid().toLowerCase(),
    category: details.category ?? Category.Highlight,
    children: details.children ?? [],
    saved_at: details.saved_at ?? now,
    saved_at_history: details.saved_at_history ?? [now],
    source: SOURCE,
    source_specific_data: details.source_specific_data ?? {},
    tags: details.tags ?? {},
  }
}

/** A location is two positions joined by ",", each a node's path, ":" and an offset. */
function isLocationReversed(location = ''): boolean {
  // "0/2:14,0/2:9" becomes ["0/2", "14"] and ["0/2", "9"]: the same path and 14 > 9, so it is
  // reversed. Positions in different nodes are not compared. Without a comma there is no end, and
  // a missing offset parses to NaN; both give false.
  const [start, end] = location.split(',').map((position) => position.split(':'))
  return Boolean(
    start &&
      end &&
      start[0] === end[0] &&
      Number.parseInt(start[1] ?? '', 10) > Number.parseInt(end[1] ?? '', 10),
  )
}

/** Made by the assistant, and not changed by the reader since. */
export const isGenerated = ({ source_specific_data: data }: Highlight): boolean =>
  data?.['generated'] === true

/**
 * The focus is set only after the write has resolved, so a failed write leaves the focus as it
 * was. The id is returned because it may have been made here.
 */
export async function createHighlight(
  details: HighlightDetails,
  transientData: Partial<TransientDocumentData>,
  {
    correlationId,
    userInteraction = 'unknown',
  }: { correlationId?: string; userInteraction?: UserInteraction } = {},
): Promise<{ highlightId: string; stateUpdateResult: HighlightUpdateResult }> {
  const highlight = createHighlightDocumentObject(details)
  const stateUpdateResult = await upsertDocument(highlight, transientData, {
    correlationId,
    eventName: 'highlight-created',
    userInteraction,
  })
  // The assistant shows its own in the notebook, which a focused highlight would close.
  if (
    !isGenerated(highlight) &&
    (await checkIfWeShouldSetFocusedHighlightIdWhenCreatingAHighlight(userInteraction))
  ) {
    setFocusedHighlightId(highlight.id)
  }
  return { highlightId: highlight.id, stateUpdateResult }
}

/** On paged documents the bar of a focused highlight would get in the way of selecting on. */
export async function checkIfWeShouldSetFocusedHighlightIdWhenCreatingAHighlight(
  userInteraction: UserInteraction | undefined,
): Promise<boolean> {
  // Only these two interactions depend on the reading mode. Everything else gets the focus,
  // including undefined and the 'unknown' that createHighlight fills in.
  if (userInteraction !== 'double-tap' && userInteraction !== 'selectionchange') {
    return true
  }
  const { focusedDocumentId, openDocumentId } = globalState.getState()
  // The open document goes before the focused one. With neither, the mode can't be told and no
  // focus is set.
  const documentId = openDocumentId || focusedDocumentId
  if (!documentId) {
    return false
  }
  return !checkIfDocumentIsInPaginatedMode(await getDocument(documentId))
}

/** One record from several; of two entries under one key the later one stays. */
export function mergeTags(tagRecords: (DocumentTags | undefined)[]): DocumentTags {
  const merged: DocumentTags = {}
  for (const [key, tag] of tagRecords.flatMap((tags) => Object.entries(tags ?? {}))) {
    // A plain object inherits names such as "constructor". Without the check for an own key, a tag
    // of that name would be compared with the inherited function.
    const present = Object.hasOwn(merged, key) ? merged[key] : undefined
    // With created 5 in the first record and 8 in the second, the second tag stays. With 5 in
    // both, the first one does, so the order of the records decides a tie.
    if (!present || tag.created > present.created) {
      merged[key] = tag
    }
  }
  return merged
}

/**
 * The details are spread over the stored highlight, so each field they contain replaces the stored
 * one, and their id names the highlight that survives. The sourceUrl is used only when the
 * markdown has to be made from the html.
 */
interface Merge {
  otherHighlightIds: string[]
  remainingHighlightDetails: Partial<Highlight> & Pick<Highlight, 'id' | 'html'>
  sourceUrl: string
}

/** One highlight takes up others that it overlaps, with their notes and tags. */
export function mergeHighlights(
  merge: Merge,
  options: DocumentOperationOptions,
): Promise<DatabaseUpdateResult<Document | null>> {
  // Settled before the action starts, because asOneAction and each write in it must be given the
  // same id.
  const correlationId = options.correlationId ?? ulid()
  return asOneAction(correlationId, () =>
    writeMerge(merge, { ...options, eventName: HIGHLIGHTS_MERGED_EVENT_NAME, correlationId }),
  )
}

/**
 * Reads everything first, then writes in three steps: the surviving highlight, its joined note,
 * the deletions. The notes must be read before the second step, which replaces the survivor's
 * children.
 */
async function writeMerge(
  { otherHighlightIds, remainingHighlightDetails, sourceUrl }: Merge,
  mergeOptions: DatabaseUpdateOptions,
): Promise<DatabaseUpdateResult<Document | null>> {
  // The page's own knows more than the HTML: lines of code are no lines outside their block.
  const markdown =
    remainingHighlightDetails.markdown ??
    (await convertHtmlToText(remainingHighlightDetails.html, sourceUrl))
  const now = Date.now()

  const [remainingHighlight, otherHighlights] = await Promise.all([
    getDocument<Highlight>(remainingHighlightDetails.id),
    getDocuments<Highlight>(otherHighlightIds),
  ])
  // Thrown before any write, so the other highlights and their notes are still untouched.
  if (!remainingHighlight) {
    throw new Error("Can't find remaining document")
  }

  const highlights = [remainingHighlight, ...otherHighlights]
  // One chunked location is enough, be it a stored one or the new one, for the notes to be ordered
  // by location instead of by offset.
  const isChunked = [remainingHighlightDetails, ...highlights].some(
    ({ source_specific_data: data }) =>
      data?.locationSchema?.version === LocationSchemaVersion.Chunked,
  )
  // The notes follow the place of their highlights, not the order of the ids. If the survivor at
  // offset 50 has "b" and another at offset 10 has "a", the joined note begins with "a".
  const notes = await Promise.all(
    orderHighlights(highlights, { isChunked }).map(getNoteFromHighlight),
  )
  // Highlights without a note drop out here; otherwise the joined text would have separators with
  // nothing between them.
  const noteTexts = notes.filter(Boolean)

  // What is taken up goes last: whatever happens in between, no text is missing.
  const result = await updateDocument(
    remainingHighlight.id,
    (current) => ({
      ...current,
      ...remainingHighlightDetails,
      markdown,
      saved_at: now,
      saved_at_history: [...(current.saved_at_history ?? [current.saved_at]), now],
      tags: mergeTags([current, ...otherHighlights].map(({ tags }) => tags)),
    }),
    mergeOptions,
  )
  const goingIds = otherHighlights.map(({ id }) => id)
  // Take survivor H1 with note n1, and H2 with note n2. If there is text, a new note replaces n1
  // and only H2 is listed, n2 going along as its child. If there is none, H1's own children are
  // listed as well, so [H2, n1] are deleted.
  if (noteTexts.length > 0) {
    const note = createNoteDocument({
      content: noteTexts.join(NOTE_SEPARATOR),
      highlightId: remainingHighlight.id,
      savedAt: now,
    })
    await upsertDocument(
      note,
      {},
      { ...mergeOptions, replacedChildIds: remainingHighlight.children },
    )
  } else {
    goingIds.push(...(remainingHighlight.children ?? []))
  }
  await deleteDocumentsById(goingIds, {
    ...mergeOptions,
    shouldDeleteChildren: true,
  })

  // Compared with the location as it was read before the update. A merge that took up nothing and
  // left the location alone shows no toast; a survivor with two others reads "3 highlights
  // merged".
  const isExtended = remainingHighlight.location !== remainingHighlightDetails.location
  if (otherHighlights.length > 0 || isExtended) {
    createToast({
      content:
        otherHighlights.length > 0
          ? `${highlights.length} highlights merged`
          : 'Highlight extended',
      category: 'success',
      undoableUserEventId: result.userEvent?.id,
    })
  }
  return result
}

/**
 * The time is written after the changes, so a saved_at among them has no effect. A history of [10,
 * 20] changed at 30 becomes [10, 20, 30].
 */
export const updateHighlight = (
  id: string,
  changes: Partial<Highlight>,
): Promise<DatabaseUpdateResult<Document | null>> =>
  updateDocument(
    id,
    (highlight) => {
      const now = Date.now()
      return {
        ...highlight,
        ...changes,
        saved_at: now,
        saved_at_history: [...(highlight.saved_at_history ?? []), now],
      }
    },
    { eventName: 'update-highlight', userInteraction: 'unknown' },
  )

/** Notes. */

interface NoteDetails {
  content: string
  highlightId: string
  /**
   * Passed in rather than read from the clock, so that a merge can give the note the same time as
   * its highlight.
   */
  savedAt: number
}

/**
 * Builds without storing. Each call makes a new id, so a changed text is a separate document
 * beside the one it replaces.
 */
export const createNoteDocument = ({ content, highlightId, savedAt }: NoteDetails): Note => ({
  category: Category.Note,
  content,
  id: ulid().toLowerCase(),
  parent: highlightId,
  saved_at: savedAt,
  saved_at_history: [savedAt],
  source: SOURCE,
})

export async function createHighlightNote(
  details: NoteDetails,
  options: DocumentOperationOptions & Pick<UpsertDocumentOptions, 'replacedChildIds'>,
): Promise<DatabaseUpdateResult<Note>> {
  // Refuses only the empty string. Text of nothing but spaces is turned into that by
  // updateHighlightNote, not here.
  if (!details.content) {
    throw new Error('No content')
  }
  return upsertDocument(createNoteDocument(details), {}, { ...options, eventName: 'note-created' })
}

/** A blank text removes the note. */
export async function updateHighlightNote(
  highlight: Pick<Highlight, 'id' | 'children'>,
  text: string,
  options: DocumentOperationOptions,
): Promise<{ userEvent?: UserEvent }> {
  // Trimming only decides whether the text is blank: "   " becomes "", while " a " keeps its
  // spaces.
  const newText = text.trim() ? text : ''
  // An unchanged text ends here, before any event is tracked or anything is written.
  if ((await getNoteFromHighlight(highlight)) === newText) {
    return {}
  }

  // Tracked before the writes because they need its correlation id. The interaction belongs to
  // this event alone, so the writes below get null for theirs.
  const userEvent = trackUserEvent({
    eventName: 'highlight-note-updated',
    userInteraction: options.userInteraction ?? null,
    correlationId: options.correlationId,
  })
  const writeOptions = {
    ...options,
    correlationId: userEvent.correlationId,
    userInteraction: null,
  }
  await asOneAction(userEvent.correlationId, async () => {
    // A highlight can have several notes. All of its children are named as replaced by the new
    // one, or deleted one after the other when the text is blank.
    if (newText) {
      await createHighlightNote(
        { content: newText, highlightId: highlight.id, savedAt: Date.now() },
        { ...writeOptions, replacedChildIds: highlight.children },
      )
      return
    }
    for (const noteId of highlight.children ?? []) {
      await deleteHighlightNote(noteId, writeOptions)
    }
  })
  return { userEvent }
}

export const deleteHighlightNote = (
  noteId: string,
  options: DocumentOperationOptions,
): Promise<DeletionResult> =>
  deleteDocumentById(noteId, {
    ...options,
    shouldDeleteChildren: false,
    eventName: 'note-deleted',
  })

/** Deleting. */

export async function deleteHighlight(
  id: string,
  { shouldShowToast = true, ...options }: DocumentOperationOptions & { shouldShowToast?: boolean },
): Promise<void> {
  // Read first because the cleanup takes the highlight itself, not its id. An unknown id is logged
  // and ends the call without a deletion, a toast or an error.
  const highlight = await getDocument<Highlight>(id)
  if (!highlight) {
    logger.error('No such highlight to delete', { id })
    return
  }
  cleanupOmbrelFileForHighlight(highlight)
  const { userEvent } = await deleteDocumentById(id, {
    ...options,
    shouldDeleteChildren: true,
    eventName: 'highlight-deleted',
  })
  if (shouldShowToast) {
    createToast({
      content: 'Highlight deleted',
      category: 'success',
      undoableUserEventId: userEvent?.id,
    })
  }
}

/**
 * Unlike deleteHighlight it shows no toast. All ids go into one deletion under one event name, and
 * the notes go with their highlights.
 */
export async function deleteHighlights(
  ids: string[],
  options: DocumentOperationOptions,
): Promise<void> {
  const highlights = await getDocuments<Highlight>(ids)
  if (highlights.length === 0) {
    logger.error('No such highlights to delete', { ids })
  }
  highlights.forEach(cleanupOmbrelFileForHighlight)
  await deleteDocumentsById(ids, {
    ...options,
    shouldDeleteChildren: true,
    eventName: 'highlights-deleted',
  })
}
