import { getDocuments } from '#/documents/stateGetters'
import { Category } from '#/foundations/documents/documentEnums'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { getRecentUserEventsWithDataUpdates } from '#/store/state/recordedEvents'
import { undoDocumentAction } from '#/syncing/foreground/undo'
import { documentClaim, passageClaim } from '../claims'
import { listPassages } from '../listClaims'
import { onDigest } from './onDigest'
import { onDocuments } from './onDocuments'
import { onHighlights } from './onHighlights'
import { onPositions } from './onPositions'
import { onPrompts } from './onPrompts'
import { onSettings } from './onSettings'
import { onState } from './onState'
import type { Prepare } from './operation'

/** The documents of which the action has written what the pattern names. */
const listWritten = (correlationId: string, pattern: RegExp): string[] =>
  getRecentUserEventsWithDataUpdates()
    .filter((event) => event.correlationId === correlationId)
    .flatMap(({ dataUpdates }) => dataUpdates?.forwardPatch ?? [])
    .flatMap(({ op, path }) => pattern.exec(`${op} ${path}`)?.[1] ?? [])

const undo: Prepare = async (_random, _name, earlierAttempts) => {
  const event = getRecentUserEventsWithDataUpdates().findLast((it) =>
    earlierAttempts.has(it.correlationId),
  )
  const undone = earlierAttempts.get(event?.correlationId ?? '')
  if (!event || !undone) {
    return undefined
  }
  // A note gets its id only as it is written, so its operation could not name it.
  const createdIds = listWritten(event.correlationId, /^add \/documents\/([^/]+)$/)
  const extendedIds = listWritten(event.correlationId, /^replace \/documents\/([^/]+)\/content$/)
  // A highlight goes, or shrinks, as it stands on the screen by now.
  const passages = (await getDocuments<Highlight>([...createdIds, ...extendedIds]))
    .filter(({ category }) => category === Category.Highlight)
    .flatMap((it) => listPassages(it).map((word) => passageClaim(it.parent, word)))
  // Another operation may have replaced a note before this one came to it.
  const goneIds = listWritten(event.correlationId, /^remove \/documents\/([^/]+)$/)
  const removed = undone.removes.filter(
    (claim) => !claim.startsWith(documentClaim('')) || goneIds.map(documentClaim).includes(claim),
  )
  const [deletedDocument] = undone.name === 'delete' ? undone.removes : []
  return {
    // With the document comes what a restore would bring back.
    adds: deletedDocument ? [deletedDocument] : removed,
    removes: undone.adds,
    // Also what the operation was still writing while this one looked at the library.
    mayRemove: [...undone.mayRemove, ...undone.adds, ...createdIds.map(documentClaim), ...passages],
    mayAdd: undone.removes,
    hangsOn: undone.hangsOn,
    extends: undone.extends,
    restores: deletedDocument,
    givesWay: true,
    act: ({ userInteraction }) => undoDocumentAction(event.id, userInteraction),
  }
}

export const operations: Record<string, Prepare> = {
  ...onDocuments,
  ...onHighlights,
  ...onPositions,
  ...onState,
  ...onSettings,
  ...onPrompts,
  ...onDigest,
  undo,
}
