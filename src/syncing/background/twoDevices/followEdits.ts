import { unescapePathComponent } from 'fast-json-patch'
import { groupBy, partition } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document, DocumentTag, Highlight } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { keepHighlight } from '#/syncing/background/twoDevices/keepHighlight'
import type { ServerState } from '#/syncing/background/twoDevices/ServerState'

const EDIT_PATH = /^\/documents\/([^/]+)(?:\/(content|tags)(?:\/([^/]+))?)?$/

interface Edit {
  id: string
  content?: string
  notes?: Document[]
  tags?: Record<string, DocumentTag>
}

/** A text, a note or tags that are put on something which may be a highlight. */
function getEdit({ op, path, value }: JsonPatchOperation): Edit | undefined {
  const [, id = '', field, key] = EDIT_PATH.exec(path) ?? []
  if (!id || (op !== 'add' && op !== 'replace')) {
    return undefined
  }
  if (field === 'content') {
    return { id, content: value as string }
  }
  if (field === 'tags') {
    return { id, tags: (key ? { [unescapePathComponent(key)]: value } : value) as Edit['tags'] }
  }
  const document = value as Document
  return document.category === Category.Note
    ? { id: document.parent!, notes: [document] }
    : undefined
}

export const editsHighlight = (operation: JsonPatchOperation): boolean =>
  getEdit(operation) !== undefined

/** Notes are looked after at the next pull: they are still there. */
export const getEditedId = (operation: JsonPatchOperation): string | undefined => {
  const { id, notes } = getEdit(operation) ?? {}
  return notes ? undefined : id
}

/** For a highlight that was deleted while texts or tags for it were on their way. */
export function repeatEdits(
  patch: JsonPatchOperation[],
  server: ServerState,
): JsonPatchOperation[] {
  const missed = patch.filter((it) => {
    const highlight = server.documents[getEditedId(it) ?? '']
    return highlight?.deleted_at && highlight.category === Category.Highlight
  })
  return followEdits(missed, server)
}

/** Who has deleted the highlight knew nothing of what is put on it now, so that is kept. */
export function followEdits(
  patch: JsonPatchOperation[],
  server: ServerState,
): JsonPatchOperation[] {
  const edits = groupBy(
    patch.flatMap((it) => getEdit(it) ?? []),
    'id',
  )
  const kept = Object.entries(edits).flatMap(([id, ofHighlight]) => {
    const highlight = server.documents[id] as Highlight | undefined
    const isRestored = patch.some(({ path }) => path === `/documents/${id}`)
    if (highlight?.category !== Category.Highlight || !highlight.deleted_at || isRestored) {
      return []
    }
    const content = ofHighlight.findLast((it) => it.content)?.content ?? highlight.content
    const edited = {
      highlight: { ...highlight, content },
      notes: ofHighlight.flatMap(({ notes = [] }) => notes),
      tags: Object.assign({}, ...ofHighlight.map(({ tags }) => tags)),
    }
    return server.apply(keepHighlight(edited, server))
  })
  const [revivals, others] = partition(kept, ({ path }) => /^\/documents\/[^/]+$/.test(path))
  // The patch names children by position in a list that is the new one by now, or still the old.
  const childLists = revivals.map(({ path, value }) => ({
    path: `${path}/children`,
    value: (value as Document).children,
  }))
  const remaining = patch.filter(({ path }) => !childLists.some((it) => path.startsWith(it.path)))
  const newLists = childLists.flatMap((it) => (it.value ? [{ op: 'replace' as const, ...it }] : []))
  return [...revivals, ...newLists, ...remaining, ...others]
}
