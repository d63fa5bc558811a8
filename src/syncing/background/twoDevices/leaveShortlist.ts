/*
 * Finds the documents that an event takes off the Shortlist in one form while the given records
 * hold them there in the other, and returns the operations that end this second form too. The
 * event's own operations are not part of the result.
 */
import { shortListTag } from '#/filters-compiler/viewConstants'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'
import {
  isTagged,
  LOCATION_PATH,
  TAG_PATH,
} from '#/syncing/background/twoDevices/limitCollectiveChange'
import { getOrigin } from '#/syncing/steeringEvents'

const untags = ({ op, path }: JsonPatchOperation): boolean => op === 'remove' && TAG_PATH.test(path)

/**
 * For reverse patches, where the value is the location from before the event.
 */
const wasInShortlist = ({ path, value }: JsonPatchOperation): boolean =>
  value === DocumentLocation.Shortlist && LOCATION_PATH.test(path)

export const leavesShortlist = ({ dataUpdates }: UserEvent): boolean =>
  dataUpdates !== undefined &&
  (dataUpdates.forwardPatch.some(untags) || dataUpdates.reversePatch.some(wasInShortlist))

/**
 * The Shortlist is a tag or a location, as the library is set up. Who takes a document off the one, while
 * another device switches to the other, takes it off that too.
 */
export function leaveShortlist(
  event: UserEvent,
  documents: Record<string, Document>,
): JsonPatchOperation[] {
  const { forwardPatch = [], reversePatch = [] } = event.dataUpdates ?? {}
  // A switch trades the tag for the location or back, which looks like leaving the Shortlist;
  // going on would undo its result.
  if (getOrigin(event.name) === 'switch') {
    return []
  }
  const { Later, Shortlist } = DocumentLocation
  // '/documents/d1/triage_status' splits into '', 'documents', 'd1' and the field, so index 2 is
  // the id. Unknown documents drop out.
  const findChanged = ({ path }: JsonPatchOperation) => documents[path.split('/')[2]!] ?? []
  const inLocation = forwardPatch
    .filter(untags)
    .flatMap(findChanged)
    .filter((it) => it.triage_status === Shortlist && !isTagged(it))
  // Whoever is no longer in Later was moved elsewhere and keeps the tag.
  const withTag = reversePatch
    .filter(wasInShortlist)
    .flatMap(findChanged)
    .filter((it) => it.triage_status === Later && isTagged(it))
  return [
    ...inLocation.map(({ id }) => ({
      op: 'replace' as const,
      path: `/documents/${id}/triage_status`,
      value: Later,
    })),
    ...withTag.map(({ id }) => ({
      op: 'remove' as const,
      path: `/documents/${id}/tags/${shortListTag}`,
    })),
  ]
}
