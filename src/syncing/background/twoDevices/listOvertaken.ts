import { isEqual, size, uniq } from 'lodash-es'
import type { Document } from '#/foundations/documents/documentTypes'
import { DOCUMENT_PATH, getAddedDocuments, getRemovedId } from '#/foundations/recordPaths'
import { serverClock } from '#/foundations/serverClock'
import type { JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import { type Deletions, findUnseen } from '#/syncing/background/twoDevices/findUnseen'
import { editsHighlight } from '#/syncing/background/twoDevices/followEdits'
import { type Feeds, goesWithFeed, wasLeftByFeed } from '#/syncing/background/twoDevices/keepSaved'
import type { ServerState } from '#/syncing/background/twoDevices/ServerState'
import { getParentId } from '#/syncing/lists/childLists'
import {
  FEED_LEFT_EVENT_NAME,
  getOrigin,
  RESTORING_EVENT,
  TAG_RENAMED_EVENT_NAME,
} from '#/syncing/steeringEvents'

/** With a connection, a change has been sent by then. */
const MOST_MS_ON_THE_WAY = 60_000

/** Far less than anybody needs from one swipe to the next. */
const MOST_MS_IN_ONE_ACT = 50

const MOVE_PATH = /^\/documents\/([^/]+)\/last_status_update$/

const getMovedId = ({ path }: JsonPatchOperation): string | undefined => MOVE_PATH.exec(path)?.[1]

/** Where somebody is in a text, and where they have listened last. */
const PLACE_PATH =
  /^\/documents\/([^/]+)\/(?:currentScrollPosition|ttsPosition|source_specific_data\/(?:current_chunk_id|played_file))(?:\/|$)/

const OPENING_PATH = /^\/documents\/([^/]+)\/lastOpenedAt$/

/** What the app offers to go on with. */
const CONTINUED_PATH = /^\/currentlyReading(?:Id|ListQuery)$/

const getReadId = ({ path }: JsonPatchOperation): string | undefined =>
  (PLACE_PATH.exec(path) ?? OPENING_PATH.exec(path))?.[1]

/**
 * Somebody has moved, deleted or read documents without a connection, or just before the app was closed: others may
 * have gone on with them since.
 */
export const mayBeOvertaken = ({ timestamp, madeAt, dataUpdates }: UserEvent): boolean =>
  (madeAt !== undefined || Date.now() - timestamp > MOST_MS_ON_THE_WAY) &&
  dataUpdates !== undefined &&
  dataUpdates.forwardPatch.some(
    (it) =>
      getMovedId(it) ?? getRemovedId(it) ?? getReadId(it) ?? CONTINUED_PATH.exec(it.path)?.[0],
  )

/** Both by the one clock that has seen both ends, however wrong that of the device is. */
function getTimes(event: UserEvent): { madeAt: number; now: number } | undefined {
  const now = serverClock.now()
  const age = Date.now() - (event.madeAt ?? event.timestamp)
  return now ? { madeAt: now - age, now } : undefined
}

/** By document, when somebody went on with it elsewhere who has left it at another place. */
export type ReadElsewhere = Map<string, number>

/**
 * Without the places in texts that were left elsewhere since: whoever did so has read there last. Who only opens a
 * text leaves the place alone, but goes on with that text; who marks others as seen does neither.
 * `readElsewhere` is kept from one event to the next: this device may have passed that very place.
 */
export function leaveOutOlderPlaces(
  event: UserEvent,
  server: ServerState,
  readElsewhere: ReadElsewhere = new Map(),
): UserEvent {
  const times = getTimes(event)
  if (!times || !event.dataUpdates || !mayBeOvertaken(event)) {
    return event
  }
  const { madeAt, now } = times
  const { forwardPatch, reversePatch } = event.dataUpdates
  const wasOpenedSince = ({ lastOpenedAt }: Partial<Document> = {}) =>
    Boolean(lastOpenedAt && lastOpenedAt > madeAt && lastOpenedAt <= now)
  const isOpenedSince = (operation: JsonPatchOperation) =>
    wasOpenedSince(server.documents[getReadId(operation) ?? ''])
  const isPlace = ({ path }: JsonPatchOperation) => PLACE_PATH.test(path)
  for (const operation of forwardPatch.filter(isPlace).filter(isOpenedSince)) {
    const id = getReadId(operation)!
    const known = reversePatch.find(({ path }) => path === operation.path)?.value
    if (!isEqual(known, getValueAt(server.state, operation.path))) {
      readElsewhere.set(id, server.documents[id]!.lastOpenedAt!)
    }
  }
  const wasLeftSince = (id = '') => (readElsewhere.get(id) ?? 0) > madeAt
  const openedId = forwardPatch.find(({ path }) => path === '/currentlyReadingId')?.value
  const idAtOthers = getValueAt(server.state, '/currentlyReadingId') as string | undefined
  const isAtAnother = idAtOthers !== openedId && wasOpenedSince(server.documents[idAtOthers ?? ''])
  const fitted = forwardPatch.filter((operation) =>
    isPlace(operation)
      ? !wasLeftSince(getReadId(operation))
      : !isOpenedSince(operation) && !(isAtAnother && CONTINUED_PATH.test(operation.path)),
  )
  server.apply(fitted.filter(isPlace))
  return { ...event, dataUpdates: { ...event.dataUpdates, forwardPatch: fitted } }
}

export const areOneAct = (time = 0, otherTime = 0) =>
  Math.abs(time - otherTime) < MOST_MS_IN_ONE_ACT

/** A highlight or a note that is new, or a text or a tag. */
function getWrittenId({ op, path, value }: JsonPatchOperation): string | undefined {
  if (op === 'remove' || !value) {
    return undefined
  }
  return DOCUMENT_PATH.test(path)
    ? (value as Document).parent
    : /^\/documents\/([^/]+)\/(?:content|notes|tags\/[^/]+)$/.exec(path)?.[1]
}

/**
 * The documents that somebody has moved or written on here, and that went to the Trash with others: those nobody chose
 * one by one. So do unsaved posts with their feed.
 */
export function listChosenButDeletedWithOthers(
  event: UserEvent,
  { documents, ...feeds }: Feeds & { documents: Record<string, Document> },
): string[] {
  const { name, dataUpdates } = event
  if (getOrigin(name) || RESTORING_EVENT.test(name) || name === TAG_RENAMED_EVENT_NAME) {
    return []
  }
  const patch = dataUpdates?.forwardPatch ?? []
  const findParent = (it?: Document) => documents[it?.parent ?? ''] ?? it
  const chosenIds = patch.flatMap((it) => {
    // It may be a highlight, or a note on one.
    const document = findParent(findParent(documents[getMovedId(it) ?? getWrittenId(it) ?? '']))
    return document?.id ?? []
  })
  // The server deletes all posts of a feed at one moment. Who left it keeps none that had been deleted before.
  const isLeaving = name === FEED_LEFT_EVENT_NAME
  const areTogether = isLeaving ? isEqual : areOneAct
  return uniq(chosenIds).filter((id) => {
    const deletedAt = documents[id]?.deleted_at
    return (
      deletedAt &&
      ((!isLeaving && goesWithFeed(documents[id]!, feeds)) ||
        Object.values(documents).some(
          (it) => it.id !== id && !it.parent && areTogether(it.deleted_at, deletedAt),
        ))
    )
  })
}

export interface Known {
  deletedCopies: Record<string, Document>
  deletions: Deletions
  /** What waits behind the event, and may have been sent with it before. */
  later?: UserEvent[]
}

/**
 * The documents that others have moved since the event was made, or have written on if it deletes them. What was done
 * just now always holds.
 */
export function listOvertaken(
  event: UserEvent,
  documents: Record<string, Document>,
  known: Known,
): string[] {
  const { deletedCopies, later = [] } = known
  const times = getTimes(event)
  if (!times || !event.dataUpdates || !mayBeOvertaken(event)) {
    return []
  }
  const { madeAt, now } = times
  const { forwardPatch, reversePatch } = event.dataUpdates
  const ownMoves = [
    ...reversePatch,
    ...[event, ...later].flatMap(({ dataUpdates }) => dataUpdates?.forwardPatch ?? []),
  ].filter(getMovedId)
  // Nobody chose those one by one, so what was chosen here holds. The others may be elsewhere: who took this one for
  // a document that is there already has renewed only its time.
  const wasMovedWithOthers = ({ id, last_status_update: movedAt = 0 }: Document) =>
    Object.values(documents).some((it) => it.id !== id && areOneAct(it.last_status_update, movedAt))
  const wasMoved = (document: Document): boolean => {
    const { id, last_status_update: movedAt = 0 } = document
    return (
      movedAt > madeAt &&
      // Else the clock of who moved it is wrong.
      movedAt <= now &&
      movedAt !== deletedCopies[id]?.last_status_update &&
      !ownMoves.some((it) => getMovedId(it) === id && it.value === movedAt) &&
      !wasMovedWithOthers(document)
    )
  }

  return [
    ...forwardPatch.flatMap((operation) => {
      const document = documents[getRemovedId(operation) ?? getMovedId(operation) ?? '']
      const isOvertaken = document && !document.parent && !document.deleted_at && wasMoved(document)
      // An unsubscription has put it there, and gives way to a move. Not to a deletion: somebody may have archived it by
      // hand before.
      const holds = getMovedId(operation) !== undefined && document && wasLeftByFeed(document)
      return isOvertaken && !holds ? document.id : []
    }),
    ...listWrittenOn(event, documents, known).map(({ id }) => id),
  ]
}

/** The documents that the event deletes without knowing of the highlights, notes or tags others have put on them. */
export function listWrittenOn(
  { name, dataUpdates }: UserEvent,
  documents: Record<string, Document>,
  { deletedCopies, deletions }: Known,
): Document[] {
  // A new note takes the place of an old one, and a longer highlight that of two: that deletes no document, though
  // this device may have done so since.
  const isWritten =
    dataUpdates &&
    (getAddedDocuments(dataUpdates.forwardPatch).size > 0 ||
      dataUpdates.forwardPatch.some(editsHighlight))
  if (isWritten || !dataUpdates?.forwardPatch.some(getRemovedId)) {
    return []
  }
  const unseen = findUnseen(documents, deletedCopies, deletions).map(({ highlight }) => highlight)
  const added = Object.values(documents).filter(({ id }) => !deletions.has(id))
  const writtenOnIds = new Set(
    [...unseen, ...added].filter((it) => !it.deleted_at).map(({ parent }) => parent),
  )
  // A large deletion is sent in parts: what hangs on a document may go in another than that.
  return Object.values(deletedCopies).flatMap((copy) => {
    // Who writes a note on a highlight leaves the document as it was.
    const document = documents[copy.id] ?? copy
    const { id, parent, deleted_at, notes, tags } = document
    const wasWrittenOn =
      writtenOnIds.has(id) ||
      (notes && notes !== copy.notes) ||
      // Who deletes a whole list may leave out what is tagged. A renamed tag is none that was added.
      (getOrigin(name) && size(tags) > size(copy.tags))
    // One highlight that goes leaves its document, though this device may have deleted that since.
    const isLeft = dataUpdates.forwardPatch.some((it) => getParentId(it) === id)
    return !parent && !deleted_at && wasWrittenOn && !isLeft ? document : []
  })
}
