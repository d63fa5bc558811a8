import { deepClone, unescapePathComponent } from 'fast-json-patch'
import { difference, intersection, isEqual, keyBy, mapValues, pick, sortBy, uniq } from 'lodash-es'
import { renameTagInQuery } from '#/filters-compiler/tagNames'
import { shortListTag } from '#/filters-compiler/viewConstants'
import type { Document, DocumentTag, DocumentTags } from '#/foundations/documents/documentTypes'
import { DOCUMENT_PATH, getDocumentId, getMemberPath } from '#/foundations/recordPaths'
import type { FilteredView, JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'
import { applyPatchWithFallback } from '#/syncing/background/stateSyncer/applyPatchWithFallback'
import { areOneAct } from '#/syncing/background/twoDevices/listOvertaken'
import { TAG_RENAMED_EVENT_NAME, TAG_RENAMED_IN_VIEWS_EVENT_NAME } from '#/syncing/steeringEvents'

type Tagged = Record<string, Pick<Document, 'tags'>>

const listKeys = (document?: Pick<Document, 'tags'>): string[] => Object.keys(document?.tags ?? {})

/** The tags that others have taken off documents since the last pull, maybe by renaming them. */
export const listLostTags = (known: Tagged, server: Tagged): string[] =>
  uniq(Object.keys(server).flatMap((id) => difference(listKeys(known[id]), listKeys(server[id]))))

/** Since the last pull, maybe anew: who merges two tags puts it on also where it was. */
const isPutOn = (key: string, { id, tags }: Document, known: Tagged): boolean =>
  listKeys({ tags }).includes(key) && tags![key]!.created !== known[id]?.tags?.[key]?.created

/** What takes back all that the events have done to tags, newest first. */
export const reverseTagChanges = (events: UserEvent[]): JsonPatchOperation[] =>
  events
    .toReversed()
    .flatMap((it) => it.dataUpdates?.reversePatch ?? [])
    .flatMap((operation) =>
      DOCUMENT_PATH.test(operation.path)
        ? { ...operation, value: copyTags(operation.value as Document) }
        : /^\/documents\/[^/]+\/tags(\/|$)/.test(operation.path)
          ? operation
          : [],
    )

/** The documents, by their ids, with the tags that they had before. */
export function takeTagsBack(documents: Document[], reversal: JsonPatchOperation[]): Tagged {
  const state = { documents: mapValues(keyBy(documents, 'id'), copyTags) }
  applyReversal(state, reversal)
  return state.documents
}

/** The documents, by their ids, with the tags that this device has left on them, as they were before it renamed them. */
export function takeRenamingsBack(documents: Document[], events: UserEvent[]): Tagged {
  const state = { documents: takeTagsBack(documents, []) }
  for (const event of events.toReversed()) {
    const renaming = readRenaming(event)
    if (!renaming) {
      continue
    }
    // Who has taken the new one off since has taken off the old one.
    const isKept = (it: JsonPatchOperation) =>
      listKeys(state.documents[getDocumentId(it) ?? '']).includes(renaming.newKey)
    applyReversal(state, reverseTagChanges([event]).filter(isKept))
  }
  return state.documents
}

export interface Renaming {
  oldKey: string
  newKey: string
}

export function readRenaming({ name, dataUpdates }: UserEvent): Renaming | undefined {
  if (name !== TAG_RENAMED_EVENT_NAME) {
    return undefined
  }
  const { forwardPatch = [] } = dataUpdates ?? {}
  const [oldKey = '', newKey = ''] = [true, false].map((isRemoved) => {
    const operation = forwardPatch.find(({ op }) => (op === 'remove') === isRemoved)
    return parseTagPath(operation?.path ?? '')?.key
  })
  return { oldKey, newKey }
}

/** All that a tag was called by the renamings, oldest first. */
export function listLaterKeys(key: string, renamings: Renaming[]): string[] {
  const keys = [key]
  for (const { oldKey, newKey } of renamings) {
    if (keys.includes(oldKey)) {
      keys.push(newKey)
    }
  }
  return keys
}

function applyReversal(state: { documents: Tagged }, reversal: JsonPatchOperation[]): void {
  for (const operation of reversal) {
    applyPatchWithFallback(state, [deepClone(operation)])
  }
}

const copyTags = (document: Document): Pick<Document, 'tags'> => deepClone(pick(document, 'tags'))

/**
 * Only its traces tell of a renaming: nothing has the old tag any more, and all that had it have the same new one. They
 * got that in one act, or somebody may have chosen it for each. And only in place of this one or of others that were merged
 * with it: else it may be another tag that was renamed, or a list that was tagged, while this one was taken off.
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
  const listLost = ({ id, tags }: Document) => difference(listKeys(known[id]), listKeys({ tags }))
  const newTags = intersection(...ids.map((id) => listKeys(server[id]))).flatMap((newKey) => {
    const getTime = ({ tags }: Document) => tags![newKey]!.created
    const tagged = sortBy(
      Object.values(server).filter((it) => isPutOn(newKey, it, known)),
      getTime,
    )
    const inOneAct = tagged.filter((it, index) =>
      [tagged[index - 1], tagged[index + 1]].some(
        (other) => other && areOneAct(getTime(it), getTime(other)),
      ),
    )
    const isRenaming =
      newKey !== shortListTag &&
      inOneAct.every((it) => listLost(it).length > 0) &&
      inOneAct.some((it) => isEqual(listLost(it), [key]))
    return isRenaming ? inOneAct[0]!.tags![newKey]! : []
  })
  return newTags.length === 1 ? newTags[0]!.name : undefined
}

/** What others have done to tags since the last pull. */
export interface TagNews {
  /** By the keys that are gone. */
  newNames: ReadonlyMap<string, string>
  /**
   * The documents that have changed at the server: as this device knew them, as it has them, but for the tags that it
   * has yet to rename there, and as they are there.
   */
  known: Tagged
  own: Tagged
  server: Record<string, Document>
}

/** The event as if its device had heard of that. */
export function renameInEvent(event: UserEvent, news: TagNews): UserEvent {
  const { name, dataUpdates } = event
  if (!dataUpdates) {
    return event
  }
  const { forwardPatch, reversePatch } = dataUpdates
  const rename = (operation: JsonPatchOperation) => renameInOperation(operation, news)
  if ([TAG_RENAMED_EVENT_NAME, TAG_RENAMED_IN_VIEWS_EVENT_NAME].includes(name)) {
    // Of two new names for one tag the first holds, so only the name that it gives may have changed.
    const renamed = forwardPatch.map((it) => (it.op === 'remove' ? it : rename(it)))
    const writtenPaths = new Set(renamed.filter((it) => it.op !== 'remove').map(({ path }) => path))
    const others = renamed.filter((it) => it.op !== 'remove' || !writtenPaths.has(it.path))
    return { ...event, dataUpdates: { ...dataUpdates, forwardPatch: others } }
  }
  return {
    ...event,
    dataUpdates: {
      ...dataUpdates,
      forwardPatch: forwardPatch.map(rename).filter((it, index) => {
        const isRenamed = it !== forwardPatch[index]
        const takenOff = reversePatch.find(({ path }) => path === it.path)?.value as DocumentTag
        return !takesOffAnother(it, isRenamed, news, takenOff)
      }),
      reversePatch: reversePatch.map(rename),
    },
  }
}

const parseTagPath = (path: string): { id: string; key: string } | undefined => {
  const [, id = '', key = ''] = /^\/documents\/([^/]+)\/tags\/([^/]+)$/.exec(path) ?? []
  return id ? { id, key: unescapePathComponent(key) } : undefined
}

/** Who takes off one of several tags that have become one keeps the others. */
function takesOffAnother(
  { op, path }: JsonPatchOperation,
  isRenamed: boolean,
  { known, own, server }: TagNews,
  takenOff: DocumentTag | undefined,
): boolean {
  const { id, key } = parseTagPath(path) ?? {}
  if (op !== 'remove' || !id || !key) {
    return false
  }
  const kept = listKeys(own[id])
  const mayHaveBecomeIt = difference(intersection(kept, listKeys(known[id])), listKeys(server[id]))
  return (
    (isRenamed && kept.includes(key)) ||
    (mayHaveBecomeIt.length > 0 &&
      server[id] !== undefined &&
      isPutOn(key, server[id], known) &&
      // Not by this device itself.
      server[id].tags![key]!.created !== takenOff?.created)
  )
}

function renameInOperation(
  operation: JsonPatchOperation,
  { newNames }: TagNews,
): JsonPatchOperation {
  const { op, path, value } = operation
  const tagPath = parseTagPath(path)
  if (tagPath) {
    const newName = newNames.get(tagPath.key)
    return newName === undefined
      ? operation
      : {
          ...operation,
          path: getMemberPath(`/documents/${tagPath.id}/tags`, newName.toLowerCase()),
          ...(op !== 'remove' && { value: { ...(value as DocumentTag), name: newName } }),
        }
  }
  if (op === 'remove') {
    return operation
  }
  if (DOCUMENT_PATH.test(path)) {
    const document = value as Document
    return document.tags
      ? { ...operation, value: { ...document, tags: renameTags(document.tags, newNames) } }
      : operation
  }
  const renameInQuery = (query = '') =>
    [...newNames].reduce(
      (renamed, [key, newName]) => renameTagInQuery(renamed, key, newName),
      query,
    )
  if (/^\/filteredViews\/[^/]+$/.test(path)) {
    const view = value as FilteredView
    return { ...operation, value: { ...view, query: renameInQuery(view.query) } }
  }
  return /^\/filteredViews\/[^/]+\/query$/.test(path)
    ? { ...operation, value: renameInQuery(value as string | undefined) }
    : operation
}

const renameTags = (tags: DocumentTags, newNames: TagNews['newNames']): DocumentTags =>
  Object.fromEntries(
    Object.entries(tags).map(([key, tag]) => {
      const name = newNames.get(key)
      return name === undefined ? [key, tag] : [name.toLowerCase(), { ...tag, name }]
    }),
  )
