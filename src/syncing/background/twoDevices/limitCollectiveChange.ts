import { shortListTag } from '#/filters-compiler/viewConstants'
import type { Document } from '#/foundations/documents/documentTypes'
import { DOCUMENT_PATH, getDocumentId, getRemovedId } from '#/foundations/recordPaths'
import type {
  DataUpdates,
  JsonPatchOperation,
  PersistentStateWithDocuments,
  UserEvent,
} from '#/foundations/stateTypes'
import { addDocument } from '#/syncing/background/twoDevices/keepHighlight'
import { hasLostFeed, leaveFeed } from '#/syncing/background/twoDevices/keepSaved'
import { getOrigin } from '#/syncing/steeringEvents'

export const LOCATION_PATH = /^\/documents\/([^/]+)\/triage_status$/
export const TAG_PATH = new RegExp(`^/documents/[^/]+/tags/${shortListTag}$`)

export const changesLocation = ({ path }: JsonPatchOperation): boolean => LOCATION_PATH.test(path)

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
 * Leaves out the documents that somebody has moved elsewhere meanwhile, or has taken off the Shortlist, and what
 * hangs on them. `deletedCopies`: what this device has deleted, as it knew it.
 */
export function limitCollectiveChange(
  { name, dataUpdates }: UserEvent,
  { documents, ...state }: PersistentStateWithDocuments,
  deletedCopies: Record<string, Document>,
): DataUpdates | undefined {
  const origin = getOrigin(name)
  if (!dataUpdates || !origin) {
    return dataUpdates
  }
  const before = [...dataUpdates.reversePatch, ...Object.values(deletedCopies).map(addDocument)]
  const staying = new Set(
    before.flatMap((operation) => {
      const document = documents[getDocumentId(operation) ?? '']
      return document &&
        !isWhereItWas(document, operation) &&
        !(origin === 'list' && keepsItsPlace(document, before))
        ? document.id
        : []
    }),
  )
  // The walk takes in the ids that are added on the way.
  for (const id of staying) {
    for (const childId of deletedCopies[id]?.children ?? []) {
      staying.add(childId)
    }
  }
  const forwardPatch = dataUpdates.forwardPatch.flatMap((operation): JsonPatchOperation[] => {
    const id = getDocumentId(operation) ?? ''
    const document = documents[id]
    const isDeleted = getRemovedId(operation) !== undefined
    if (!staying.has(id)) {
      // Nobody chose to save this one from its deletion, unless that was the feed's.
      const staysDeleted = !isDeleted && document?.deleted_at && !hasLostFeed(document, state)
      return staysDeleted ? [] : [operation]
    }
    if (document) {
      return isDeleted ? leaveFeed(document, state) : []
    }
    // Written as it is: this device's next pull brings back only what has changed.
    const { parent } = deletedCopies[id] ?? {}
    return isDeleted && parent
      ? [{ op: 'replace', path: `/documents/${id}/parent`, value: parent }]
      : []
  })
  return { ...dataUpdates, forwardPatch }
}
