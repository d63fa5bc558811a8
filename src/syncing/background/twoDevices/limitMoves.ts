import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'

/** What a switch of the library's locations does to the documents in them. */
const EVENTS_OF_SWITCH = [
  'move-from-document-location-to-document-location',
  'move-to-shortlist-location-and-remove-tag',
  'move-from-shortlist-location-and-add-tag',
]

const LOCATION_PATH = /^\/documents\/([^/]+)\/triage_status$/

export const changesLocation = ({ path }: JsonPatchOperation): boolean => LOCATION_PATH.test(path)

export const followsSwitch = ({ name }: UserEvent): boolean => EVENTS_OF_SWITCH.includes(name)

/** Nobody chose these moves one by one: where somebody has moved the document elsewhere meanwhile, it stays. */
export function limitMoves(event: UserEvent, documents: Record<string, Document>): UserEvent {
  const { dataUpdates } = event
  if (!dataUpdates || !followsSwitch(event)) {
    return event
  }
  const staying = dataUpdates.reversePatch.flatMap(({ path, value }) => {
    const document = documents[LOCATION_PATH.exec(path)?.[1] ?? '']
    return document && document.triage_status !== value ? `/documents/${document.id}/` : []
  })
  const forwardPatch = dataUpdates.forwardPatch.filter(
    ({ path }) => !staying.some((start) => path.startsWith(start)),
  )
  return { ...event, dataUpdates: { ...dataUpdates, forwardPatch } }
}
