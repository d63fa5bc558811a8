import type { Document } from '#/foundations/documents/documentTypes'
import { getDocumentId } from '#/foundations/recordPaths'
import type { JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import { TAG_RENAMED_EVENT_NAME } from '#/syncing/steeringEvents'

const isOnTag = ({ path }: JsonPatchOperation): boolean =>
  /^\/documents\/[^/]+\/tags\/[^/]+$/.test(path)

export const listRetaggedIds = (name: string, patch: JsonPatchOperation[]): string[] =>
  name === TAG_RENAMED_EVENT_NAME ? patch.flatMap((it) => getDocumentId(it) ?? []) : []

/** Leaves out the documents that another device has taken the tag off meanwhile. */
export function limitRenaming(event: UserEvent, documents: Record<string, Document>): UserEvent {
  const { name, dataUpdates } = event
  if (name !== TAG_RENAMED_EVENT_NAME || !dataUpdates) {
    return event
  }
  const taggedIds = dataUpdates.reversePatch
    .filter((it) => it.op !== 'remove' && isOnTag(it) && getValueAt({ documents }, it.path))
    .map(getDocumentId)
  const forwardPatch = dataUpdates.forwardPatch.filter((it) => {
    const id = getDocumentId(it) ?? ''
    return !documents[id] || taggedIds.includes(id) || !isOnTag(it)
  })
  return { ...event, dataUpdates: { ...dataUpdates, forwardPatch } }
}
