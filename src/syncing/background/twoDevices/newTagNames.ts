import { deepClone, unescapePathComponent } from 'fast-json-patch'
import { difference, intersection, keyBy, mapValues, pick, sortBy, uniq } from 'lodash-es'
import { renameTagInQuery } from '#/filters-compiler/tagNames'
import { shortListTag } from '#/filters-compiler/viewConstants'
import type { Document, DocumentTag } from '#/foundations/documents/documentTypes'
import { DOCUMENT_PATH, getMemberPath } from '#/foundations/recordPaths'
import type { FilteredView, JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'
import { applyPatchWithFallback } from '#/syncing/background/stateSyncer/applyPatchWithFallback'
import { areOneAct } from '#/syncing/background/twoDevices/listOvertaken'
import { TAG_RENAMED_EVENT_NAME, TAG_RENAMED_IN_VIEWS_EVENT_NAME } from '#/syncing/steeringEvents'

type Tagged = Record<string, Pick<Document, 'tags'>>

const listKeys = (document?: Pick<Document, 'tags'>): string[] => Object.keys(document?.tags ?? {})

/** The tags that others have taken off documents since the last pull, maybe by renaming them. */
export const listLostTags = (known: Document[], server: Tagged): string[] =>
  uniq(known.flatMap((it) => difference(listKeys(it), listKeys(server[it.id]))))

/** The documents, by their ids, with the tags that they had before the events. */
export function takeTagsBack(documents: Document[], events: UserEvent[]): Tagged {
  const state = { documents: mapValues(keyBy(documents, 'id'), copyTags) }
  for (const operation of events.toReversed().flatMap((it) => it.dataUpdates?.reversePatch ?? [])) {
    const { path, value } = operation
    if (DOCUMENT_PATH.test(path)) {
      applyPatchWithFallback(state, [{ ...operation, value: copyTags(value as Document) }])
    } else if (/^\/documents\/[^/]+\/tags(\/|$)/.test(path)) {
      applyPatchWithFallback(state, [deepClone(operation)])
    }
  }
  return state.documents
}

const copyTags = (document: Document): Pick<Document, 'tags'> => deepClone(pick(document, 'tags'))

/**
 * Only its traces tell of a renaming: nothing has the old tag any more, and all that had it have the same new one. They
 * got that in one act, or somebody may have chosen it for each. And only in place of the old one: else it may be another
 * tag that was renamed, or a list that was tagged, while the old one was taken off.
 */
export function findNewTagName(
  key: string,
  known: Tagged,
  server: Record<string, Document>,
): string | undefined {
  const hasTag = (it?: Pick<Document, 'tags'>, tagKey = key) => listKeys(it).includes(tagKey)
  const ids = Object.keys(known).filter(
    // The Trash keeps the old name.
    (id) => hasTag(known[id]) && !(server[id]?.deleted_at && hasTag(server[id])),
  )
  if (ids.some((id) => !server[id] || hasTag(server[id]))) {
    return undefined
  }
  const hasLostOthers = ({ id, tags }: Document) =>
    difference(listKeys(known[id]), listKeys({ tags })).length > 1
  const newTags = intersection(...ids.map((id) => listKeys(server[id]))).flatMap((newKey) => {
    const getTime = ({ tags }: Document) => tags![newKey]!.created
    const tagged = sortBy(
      Object.values(server).filter((it) => hasTag(it, newKey) && !hasTag(known[it.id], newKey)),
      getTime,
    )
    const inOneAct = tagged.filter((it, index) =>
      [tagged[index - 1], tagged[index + 1]].some(
        (other) => other && areOneAct(getTime(it), getTime(other)),
      ),
    )
    const isRenaming =
      newKey !== shortListTag &&
      inOneAct.every(({ id }) => hasTag(known[id])) &&
      !inOneAct.every(hasLostOthers)
    return isRenaming ? inOneAct[0]!.tags![newKey]! : []
  })
  return newTags.length === 1 ? newTags[0]!.name : undefined
}

interface Renaming {
  key: string
  newName: string
  known: Tagged
}

/** The event as if its device had heard of the renaming. */
export function renameInEvent(event: UserEvent, renaming: Renaming): UserEvent {
  const { name, dataUpdates } = event
  // Of two renamings, the first holds.
  if (!dataUpdates || [TAG_RENAMED_EVENT_NAME, TAG_RENAMED_IN_VIEWS_EVENT_NAME].includes(name)) {
    return event
  }
  const rename = (operation: JsonPatchOperation) => renameInOperation(operation, renaming)
  return {
    ...event,
    dataUpdates: {
      ...dataUpdates,
      forwardPatch: dataUpdates.forwardPatch.map(rename),
      reversePatch: dataUpdates.reversePatch.map(rename),
    },
  }
}

function renameInOperation(
  operation: JsonPatchOperation,
  { key, newName, known }: Renaming,
): JsonPatchOperation {
  const { op, path, value } = operation
  const newKey = newName.toLowerCase()
  const [, id = '', tagKey = ''] = /^\/documents\/([^/]+)\/tags\/([^/]+)$/.exec(path) ?? []
  if (id) {
    // Who takes off one of two tags that have become one keeps the other.
    const staysTagged = op === 'remove' && listKeys(known[id]).includes(newKey)
    return unescapePathComponent(tagKey) !== key || staysTagged
      ? operation
      : {
          ...operation,
          path: getMemberPath(`/documents/${id}/tags`, newKey),
          ...(op !== 'remove' && { value: { ...(value as DocumentTag), name: newName } }),
        }
  }
  if (op === 'remove') {
    return operation
  }
  if (DOCUMENT_PATH.test(path)) {
    const document = value as Document
    if (!listKeys(document).includes(key)) {
      return operation
    }
    const { [key]: tag, ...others } = document.tags!
    const tags = { ...others, [newKey]: { ...tag!, name: newName } }
    return { ...operation, value: { ...document, tags } }
  }
  const renameInQuery = (query = '') => renameTagInQuery(query, key, newName)
  if (/^\/filteredViews\/[^/]+$/.test(path)) {
    const view = value as FilteredView
    return { ...operation, value: { ...view, query: renameInQuery(view.query) } }
  }
  return /^\/filteredViews\/[^/]+\/query$/.test(path)
    ? { ...operation, value: renameInQuery(value as string | undefined) }
    : operation
}
