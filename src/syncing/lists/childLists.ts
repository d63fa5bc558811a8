import { applyPatch, compare, type Operation } from 'fast-json-patch'
import { difference, intersection, union, xor } from 'lodash-es'
import type { Document } from '#/foundations/documents/documentTypes'
import type { DataUpdates, JsonPatchOperation } from '#/foundations/stateTypes'

type Patches = Pick<DataUpdates, 'forwardPatch' | 'reversePatch'>

const CHILDREN_PATH = /^\/documents\/([^/]+)\/children(?=\/\d+$|$)/

/** Nothing for a list that is tested, or put in the place of another: it is meant as it stands. */
export const getParentId = ({ op, path }: JsonPatchOperation): string | undefined =>
  op === 'test' || (op === 'replace' && path.endsWith('/children'))
    ? undefined
    : CHILDREN_PATH.exec(path)?.[1]

export const changesChildList = (operation: JsonPatchOperation): boolean =>
  getParentId(operation) !== undefined

/** A whole list is there where a document had none. */
const listNamed = (patch: JsonPatchOperation[]): string[] =>
  patch.filter(changesChildList).flatMap(({ value }) => (value ?? []) as string | string[])

export const listChildrenTakenOut = ({ forwardPatch, reversePatch }: Patches): string[] =>
  difference(listNamed(reversePatch), listNamed(forwardPatch))

/**
 * Patches name children by position, which is true only of the list that they were made from. This
 * makes their changes for the list that they meet: the server's when they are sent, the device's when
 * they are undone.
 */
export function fitChildLists(
  { forwardPatch, reversePatch }: Patches,
  documents: Record<string, Document>,
  stayingIds: string[] = [],
): JsonPatchOperation[] {
  const parentIds = union(forwardPatch.flatMap((it) => getParentId(it) ?? [])).filter((id) =>
    Array.isArray(documents[id]?.children),
  )
  const fitted = parentIds.flatMap((id) => {
    const isOfParent = (it: JsonPatchOperation) => getParentId(it) === id
    const present = documents[id]!.children!
    // A child that only moves up is named by both patches.
    const put = listNamed(forwardPatch.filter(isOfParent))
    const displaced = difference(listNamed(reversePatch.filter(isOfParent)), stayingIds)
    const children = union(
      difference(present, difference(displaced, put)),
      difference(put, displaced),
    )
    const inPlace = applyByPosition(forwardPatch.filter(isOfParent), present)
    const isSame = inPlace.length === children.length && xor(inPlace, children).length === 0
    const next = isSame ? inPlace : children
    return compare(present, next).map(
      (it) => ({ ...it, path: `/documents/${id}/children${it.path}` }) as JsonPatchOperation,
    )
  })
  const asMade = forwardPatch.filter((it) => !parentIds.includes(getParentId(it) ?? ''))
  return [...asMade, ...listAgain({ forwardPatch: asMade, reversePatch }, stayingIds), ...fitted]
}

/** In lists that nobody else has changed: what stays though the patch takes it out. */
const listAgain = (
  { forwardPatch, reversePatch }: Patches,
  stayingIds: string[],
): JsonPatchOperation[] =>
  union(forwardPatch.flatMap((it) => getParentId(it) ?? [])).flatMap((id) => {
    const isOfParent = (it: JsonPatchOperation) => getParentId(it) === id
    const takenOut = listChildrenTakenOut({
      forwardPatch: forwardPatch.filter(isOfParent),
      reversePatch: reversePatch.filter(isOfParent),
    })
    return intersection(takenOut, stayingIds).map((value) => ({
      op: 'add',
      path: `/documents/${id}/children/-`,
      value,
    }))
  })

/** Where the list is still the one that was meant, this keeps its order. */
const applyByPosition = (patch: JsonPatchOperation[], children: string[]): string[] =>
  applyPatch(
    [...children],
    patch.map((it) => ({ ...it, path: it.path.replace(CHILDREN_PATH, '') }) as Operation),
  ).newDocument ?? []
