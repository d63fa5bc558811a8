import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { getAddedDocuments } from '#/foundations/recordPaths'
import type { DataUpdates, JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { getPatch } from '#/syncing/background/stateSyncer/oversizedEvents'
import { getText, holdsText } from '#/syncing/background/twoDevices/findHeir'
import { isInTrash } from '#/syncing/background/twoDevices/findUnseen'
import { addDocument, asAlive } from '#/syncing/background/twoDevices/keepHighlight'

const TEXT_PATH = /^\/documents\/([^/]+)\/content$/

/** By a merge, or by its handles. */
export const getExtendedId = ({ op, path }: JsonPatchOperation): string | undefined =>
  op === 'replace' ? TEXT_PATH.exec(path)?.[1] : undefined

/**
 * Another device has extended the same highlight another way. That stays, as a highlight of its own;
 * the two may overlap. So does a text that this one takes back, while the other has put it together again:
 * its highlights are gone by now. `server`: what has changed there since the last pull.
 */
export function splitExtensions(
  { forwardPatch, reversePatch }: DataUpdates,
  server: Record<string, Document>,
): JsonPatchOperation[] {
  return forwardPatch.flatMap((operation) => {
    const { value } = operation
    const present = server[getExtendedId(operation) ?? '']
    if (
      present?.category !== Category.Highlight ||
      (present.deleted_at && !isInTrash(present, server))
    ) {
      return []
    }
    const getKnown = (field: string) =>
      reversePatch.find((it) => it.path === `/documents/${present.id}/${field}`)?.value
    const holdsPresent = (text: unknown) => holdsText(text as string | undefined, getText(present))
    const isTheSame = [undefined, present.saved_at].includes(getKnown('saved_at') as number)
    if (holdsPresent(value) || (holdsPresent(getKnown('content')) && isTheSame)) {
      return []
    }
    return addBeside(present)
  })
}

function addBeside(highlight: Document): JsonPatchOperation[] {
  const id = ulid().toLowerCase()
  return [
    addDocument({ ...asAlive(highlight), id, children: [] }),
    { op: 'add', path: `/documents/${highlight.parent}/children/-`, value: id },
  ]
}

/**
 * The server brings a highlight back as it has it. Where another device has extended it another way, the text that is
 * restored here becomes a highlight of its own; one that was only shortened there stays short.
 */
export const splitRestored = (
  patch: JsonPatchOperation[],
  restoredIds: string[],
  server: Record<string, Document>,
): JsonPatchOperation[] =>
  [...getAddedDocuments(patch)].flatMap(([restoredId, restored]) => {
    const present = server[restoredId]
    const [text, presentText] = [getText(restored), getText(present)]
    return restoredIds.includes(restoredId) &&
      present?.category === Category.Highlight &&
      !holdsText(presentText, text) &&
      !holdsText(text, presentText)
      ? addBeside(restored)
      : []
  })

/**
 * A text is taken only as long as the one there is that it was fitted to: another device may get in between. This
 * comes first, since the server applies nothing behind a comparison that fails.
 */
export const guardExtensions = (
  { forwardPatch, reversePatch }: DataUpdates,
  server: Record<string, Document>,
): JsonPatchOperation[] =>
  forwardPatch.flatMap((operation) => {
    const id = getExtendedId(operation)
    const present = server[id ?? '']
    const known = reversePatch.find(({ path }) => path === operation.path)?.value
    const value = getText(present) ?? known
    return id && !present?.deleted_at && typeof value === 'string'
      ? [{ op: 'test' as const, path: operation.path, value }]
      : []
  })

/** The server tells nobody what it has not taken. Of several texts for a highlight, it is to hold the last. */
export function findPassedOver(events: UserEvent[], server: Record<string, Document>): UserEvent[] {
  const lastTexts = new Map(
    events.flatMap(getPatch).flatMap((it) => {
      const id = getExtendedId(it)
      return id ? [[id, it] as const] : []
    }),
  )
  return events.filter((event) =>
    getPatch(event).some((operation) => {
      const id = getExtendedId(operation) ?? ''
      const present = server[id]
      return (
        present &&
        !present.deleted_at &&
        lastTexts.get(id) === operation &&
        !holdsText(getText(present), operation.value as string | undefined)
      )
    }),
  )
}
