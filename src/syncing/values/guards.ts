import { partition } from 'lodash-es'
import type { ReadingPosition } from '#/foundations/documents/documentTypes'
import type {
  ChangedState,
  DataUpdates,
  JsonPatchOperation,
  UserEvent,
} from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import { EVENTS_OF_READING_ON } from '#/syncing/steeringEvents'
import { findTravel } from '#/syncing/values/findTravel'

type Patches = Pick<DataUpdates, 'forwardPatch' | 'reversePatch'>

/** Behind a comparison that fails, the server applies nothing. So what it guards comes last. */

const LEAST_STEP = 0.000_001
const DEPTH_PATH = /^(\/documents\/[^/]+\/readingPosition)(\/scrollDepth)?$/

/**
 * Reading on may reach the server after deeper progress made elsewhere. The server therefore applies it
 * only where the stored depth is below the new one; or, for a jump back, no deeper than this device knew.
 */
export function guardReadingPosition(
  { forwardPatch, reversePatch }: Patches,
  eventName: string,
): JsonPatchOperation[] {
  if (!EVENTS_OF_READING_ON.includes(eventName)) {
    return forwardPatch
  }
  const [onPosition, others] = partition(
    forwardPatch,
    ({ path }) => findTravel(path).travel === 'furthest',
  )
  const writes = onPosition.filter(({ op }) => op !== 'test')
  const tests = writes.flatMap((operation): JsonPatchOperation[] => {
    const depth = getDepth(operation)
    const knownDepth = reversePatch.find(({ path }) => path === operation.path)
    const limit = Math.max(depth ?? 0, ((knownDepth && getDepth(knownDepth)) ?? 0) + LEAST_STEP)
    const path = operation.path.replace(DEPTH_PATH, '$1/scrollDepth')
    return depth === undefined ? [] : [{ op: 'test', path, value: `<${limit}` }]
  })
  return [...others, ...tests, ...writes]
}

/** Earlier versions of the app have queued some without. */
export const guardOldEvent = (event: UserEvent): UserEvent =>
  event.dataUpdates
    ? {
        ...event,
        dataUpdates: {
          ...event.dataUpdates,
          forwardPatch: guardReadingPosition(event.dataUpdates, event.name),
        },
      }
    : event

function getDepth({ path, value }: JsonPatchOperation): number | undefined {
  const [, , isDepth] = DEPTH_PATH.exec(path) ?? []
  const depth = isDepth ? value : (value as ReadingPosition | null | undefined)?.scrollDepth
  return DEPTH_PATH.test(path) && typeof depth === 'number' ? depth : undefined
}

/** What was done for a thing that the server has replaced since, such as yesterday's digest, is dropped. */
export function guardPurpose(
  patch: JsonPatchOperation[],
  state: ChangedState = {},
): JsonPatchOperation[] {
  const getPurpose = ({ path }: JsonPatchOperation) => {
    const { travel } = findTravel(path)
    return typeof travel === 'object' && 'onlyFor' in travel ? travel.onlyFor : undefined
  }
  const [guarded, others] = partition(patch, getPurpose)
  const tests = [...new Set(guarded.map(getPurpose))].flatMap((path): JsonPatchOperation[] => {
    const value = getValueAt(state, path!)
    return value === undefined ? [] : [{ op: 'test', path: path!, value }]
  })
  return [...others, ...tests, ...guarded]
}
