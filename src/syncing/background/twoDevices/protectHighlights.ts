import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { DataUpdates, JsonPatchOperation } from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { getText, holdsText } from '#/syncing/background/twoDevices/findHeir'
import {
  addDocument,
  asAlive,
  listInDeletedDocuments,
  listRevived,
} from '#/syncing/background/twoDevices/reviveHighlight'

const TEXT_PATH = /^\/documents\/([^/]+)\/content$/

/** By a merge, or by its handles. */
export const changesHighlightText = ({ op, path }: JsonPatchOperation): boolean =>
  op === 'replace' && TEXT_PATH.test(path)

/**
 * What has to go before a change of highlights' texts, so that no marked text is lost to what another
 * device has done to the same highlights. Two highlights may overlap afterwards.
 * `server`: what has changed there since the last pull.
 */
export function protectHighlights(
  { forwardPatch, reversePatch }: DataUpdates,
  server: Record<string, Document>,
): JsonPatchOperation[] {
  return forwardPatch.filter(changesHighlightText).flatMap(({ path, value }) => {
    const present = server[TEXT_PATH.exec(path)![1]!]
    if (present?.category !== Category.Highlight) {
      return []
    }
    const parent = server[present.parent!]
    const waitsInTrash = parent?.deleted_at && parent.children?.includes(present.id)
    if (present.deleted_at && !waitsInTrash) {
      // Who deleted it, or merged it away, knew nothing of the text that it takes up now.
      return [
        ...listRevived(present, server).map(addDocument),
        ...listInDeletedDocuments([present], server),
      ]
    }
    const knownTexts = [value, reversePatch.find((operation) => operation.path === path)?.value]
    if (knownTexts.some((text) => holdsText(text as string | undefined, getText(present)))) {
      return []
    }
    // The other device has extended it another way. That stays, as a highlight of its own.
    const id = ulid().toLowerCase()
    return [
      addDocument({ ...asAlive(present), id, children: [] }),
      { op: 'add', path: `/documents/${present.parent}/children/-`, value: id },
    ]
  })
}
