import { intersection } from 'lodash-es'
import { shortListTag } from '#/filters-compiler/viewConstants'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import {
  DOCUMENT_PATH,
  getAddedDocuments,
  getDocumentId,
  getRemovedId,
} from '#/foundations/recordPaths'
import type {
  DataUpdates,
  JsonPatchOperation,
  PersistentStateWithDocuments,
  UserEvent,
} from '#/foundations/stateTypes'
import { addDocument } from '#/syncing/background/twoDevices/keepHighlight'
import { hasLostFeed, leaveFeed } from '#/syncing/background/twoDevices/keepSaved'
import {
  type Known,
  listOvertaken,
  listWrittenOn,
} from '#/syncing/background/twoDevices/listOvertaken'
import { getOrigin } from '#/syncing/steeringEvents'

export const LOCATION_PATH = /^\/documents\/([^/]+)\/triage_status$/
export const TAG_PATH = new RegExp(`^/documents/[^/]+/tags/${shortListTag}$`)

/** Where a document is, and since when. */
export const changesLocation = ({ path }: JsonPatchOperation): boolean =>
  /^\/documents\/[^/]+\/(triage_status|last_status_update)$/.test(path)

/** What else keeps a document out of the collective changes that follow. */
export const changesTagsOrSeen = ({ path }: JsonPatchOperation): boolean =>
  /^\/documents\/[^/]+\/(tags|firstOpenedAt)(\/|$)/.test(path)

export const isTagged = ({ tags }: Document): boolean => Boolean(tags?.[shortListTag])

/** The operation takes back what was done to the document here. */
function isWhereItWas(document: Document, { op, path, value }: JsonPatchOperation): boolean {
  if (DOCUMENT_PATH.test(path)) {
    return document.triage_status === (value as Document).triage_status
  }
  const wasTagged = op === 'add' && TAG_PATH.test(path)
  return LOCATION_PATH.test(path)
    ? document.triage_status === value
    : !wasTagged || isTagged(document)
}

/** The event doesn't tell whose list was deleted: that of a tag, if all its documents had the tag. */
const findTagsOfList = ({ reversePatch }: DataUpdates): string[] =>
  intersection(
    ...[...getAddedDocuments(reversePatch).values()]
      // A highlight goes with its document.
      .filter(({ parent }) => !parent)
      .map(({ tags }) => Object.keys(tags ?? {})),
  )

/** It has left the list of a tag. A switch of the library's locations makes the Shortlist's tag a location. */
const hasLostTag = (
  document: Document,
  { path, value }: JsonPatchOperation,
  tagsOfList: string[],
): boolean =>
  DOCUMENT_PATH.test(path) &&
  !document.parent &&
  tagsOfList.some(
    (tag) =>
      (value as Document).tags?.[tag] &&
      !document.tags?.[tag] &&
      !(tag === shortListTag && document.triage_status === DocumentLocation.Shortlist),
  )

/** Somebody has opened it meanwhile, or marked it as unseen. */
const wasSeenOrUnseen = (document: Document, { path, value }: JsonPatchOperation): boolean =>
  path === `/documents/${document.id}/firstOpenedAt` && document.firstOpenedAt !== value

/**
 * A switch of the library's locations leaves a document's place in the order, other than somebody who moves it. It
 * is no reason to leave the document out of what a person does to a whole list.
 */
const keepsItsPlace = (document: Document, before: JsonPatchOperation[]): boolean =>
  document.last_status_update !== undefined &&
  before.some(({ path, value }) => {
    const known =
      path === `/documents/${document.id}` ? (value as Document).last_status_update : value
    return (
      known === document.last_status_update &&
      [`/documents/${document.id}`, `/documents/${document.id}/last_status_update`].includes(path)
    )
  })

/**
 * The documents that the event leaves as another device has made them: they no longer belong to its collective
 * change, or were moved later than somebody moved them here. What a deletion didn't know to be annotated stays, too.
 */
export function listChangedMeanwhile(
  event: UserEvent,
  { documents }: Pick<PersistentStateWithDocuments, 'documents'>,
  known: Known,
): string[] {
  const { name, dataUpdates } = event
  const { deletedCopies } = known
  const origin = getOrigin(name)
  if (!dataUpdates || !origin) {
    return listOvertaken(event, documents, known)
  }
  const before = [...dataUpdates.reversePatch, ...Object.values(deletedCopies).map(addDocument)]
  const tagsOfList = findTagsOfList(dataUpdates)
  const left = before.flatMap((operation) => {
    const document = documents[getDocumentId(operation) ?? '']
    const hasLeft =
      document &&
      (hasLostTag(document, operation, tagsOfList) ||
        wasSeenOrUnseen(document, operation) ||
        (!isWhereItWas(document, operation) &&
          !(origin === 'list' && keepsItsPlace(document, before))))
    return hasLeft ? document : []
  })
  const writtenOn = listWrittenOn(event, documents, known)
  return [...left, ...writtenOn].map(({ id }) => id)
}

/** With what hangs on them. */
export function withChildren(ids: string[], copies: Record<string, Document>): Set<string> {
  const all = new Set(ids)
  // The walk takes in the ids that are added on the way.
  for (const id of all) {
    for (const childId of copies[id]?.children ?? []) {
      all.add(childId)
    }
  }
  return all
}

/**
 * Leaves out the documents that somebody has moved elsewhere meanwhile, or has taken a tag off, and what hangs on
 * them.
 */
export function limitCollectiveChange(
  event: UserEvent,
  state: PersistentStateWithDocuments,
  known: Known,
): DataUpdates | undefined {
  const { name, dataUpdates } = event
  const { documents } = state
  const { deletedCopies } = known
  const staying = withChildren(listChangedMeanwhile(event, state, known), deletedCopies)
  if (!dataUpdates || !(getOrigin(name) || staying.size > 0)) {
    return dataUpdates
  }
  const forwardPatch = dataUpdates.forwardPatch.flatMap((operation): JsonPatchOperation[] => {
    const id = getDocumentId(operation) ?? ''
    const document = documents[id]
    const isDeleted = getRemovedId(operation) !== undefined
    if (!staying.has(id)) {
      // Nobody chose to save this one from its deletion, unless that was the feed's. And a second deletion could
      // only take it from who saves it just now.
      const staysDeleted =
        getOrigin(name) && document?.deleted_at && (isDeleted || !hasLostFeed(document, state))
      return staysDeleted ? [] : [operation]
    }
    if (document) {
      return isDeleted ? leaveFeed(document, state) : []
    }
    // Written as it is: this device's next pull brings back only what has changed.
    const { saved_at } = deletedCopies[id] ?? {}
    return isDeleted && saved_at
      ? [{ op: 'replace', path: `/documents/${id}/saved_at`, value: saved_at }]
      : []
  })
  return { ...dataUpdates, forwardPatch }
}

/**
 * Somebody may move a document while a switch of the library's locations is on its way. The server then leaves that
 * one where it is.
 */
export function guardLocations(
  { name, dataUpdates }: UserEvent,
  documents: Record<string, Document>,
): JsonPatchOperation[] {
  if (!dataUpdates || getOrigin(name) !== 'switch') {
    return []
  }
  const known = new Map(dataUpdates.reversePatch.map(({ path, value }) => [path, value]))
  return dataUpdates.forwardPatch.flatMap(({ path }): JsonPatchOperation[] => {
    const [, id = ''] = LOCATION_PATH.exec(path) ?? []
    const value = documents[id]?.triage_status ?? known.get(path)
    return id && value ? [{ op: 'test', path, value }] : []
  })
}
