import { shortListTag } from '#/filters-compiler/viewConstants'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'
import { EVENTS_OF_SWITCH } from '#/syncing/steeringEvents'

export const LOCATION_PATH = /^\/documents\/([^/]+)\/triage_status$/
export const TAG_PATH = new RegExp(`^/documents/[^/]+/tags/${shortListTag}$`)

export const changesLocation = ({ path }: JsonPatchOperation): boolean => LOCATION_PATH.test(path)

export const followsSwitch = ({ name }: UserEvent): boolean =>
  EVENTS_OF_SWITCH.some((it) => it === name)

export const isTagged = ({ tags }: Document): boolean => Boolean(tags?.[shortListTag])

/** The operation takes back what was done to the document here. */
function isAsBefore(document: Document, { op, path, value }: JsonPatchOperation): boolean {
  const wasTagged = op === 'add' && TAG_PATH.test(path)
  return LOCATION_PATH.test(path)
    ? document.triage_status === value
    : !wasTagged || isTagged(document)
}

/**
 * Nobody chose these moves one by one: where somebody has moved the document elsewhere meanwhile, or has
 * taken it off the Shortlist, it stays.
 */
export function limitMoves(event: UserEvent, documents: Record<string, Document>): UserEvent {
  const { dataUpdates } = event
  if (!dataUpdates || !followsSwitch(event)) {
    return event
  }
  const staying = dataUpdates.reversePatch.flatMap((operation) => {
    const [start = '', id = ''] = /^\/documents\/([^/]+)\//.exec(operation.path) ?? []
    const document = documents[id]
    return document && !isAsBefore(document, operation) ? start : []
  })
  const forwardPatch = dataUpdates.forwardPatch.filter(
    ({ path }) => !staying.some((start) => path.startsWith(start)),
  )
  return { ...event, dataUpdates: { ...dataUpdates, forwardPatch } }
}
