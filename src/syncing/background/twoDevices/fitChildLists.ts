import { compare } from 'fast-json-patch'
import { difference, union } from 'lodash-es'
import type { Document } from '#/foundations/documents/documentTypes'
import type { DataUpdates, JsonPatchOperation } from '#/foundations/stateTypes'

const CHILD_PATH = /^\/documents\/([^/]+)\/children\/\d+$/

const getParentId = ({ path }: JsonPatchOperation): string | undefined => CHILD_PATH.exec(path)?.[1]

export const changesChildList = (operation: JsonPatchOperation): boolean =>
  getParentId(operation) !== undefined

/**
 * The patch with its changes of children made by id, where the server's list may be another by now.
 * A pull mends a wrong list too, but not that of a document that is deleted first. `server` holds what
 * has changed there since the last pull; it gets the new lists, for the events that follow.
 */
export function fitChildLists(
  { forwardPatch, reversePatch }: Pick<DataUpdates, 'forwardPatch' | 'reversePatch'>,
  server: Record<string, Document>,
): JsonPatchOperation[] {
  const parentIds = union(forwardPatch.flatMap((it) => getParentId(it) ?? [])).filter((id) =>
    Array.isArray(server[id]?.children),
  )
  const fitted = parentIds.flatMap((id) => {
    const listNamed = (patch: JsonPatchOperation[]) =>
      patch.flatMap((it) => (getParentId(it) === id && it.value ? [it.value as string] : []))
    // A child that only moves up is named by both patches.
    const [put, displaced] = [listNamed(forwardPatch), listNamed(reversePatch)]
    const parent = server[id]!
    const present = parent.children!
    parent.children = union(
      difference(present, difference(displaced, put)),
      difference(put, displaced),
    )
    return compare(present, parent.children).map(
      (it) => ({ ...it, path: `/documents/${id}/children${it.path}` }) as JsonPatchOperation,
    )
  })
  return [...forwardPatch.filter((it) => !parentIds.includes(getParentId(it) ?? '')), ...fitted]
}
