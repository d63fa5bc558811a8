import { applyPatch, type Operation } from 'fast-json-patch'
import { get } from 'lodash-es'
import type { JsonPatchOperation } from '#/foundations/stateTypes'

/** Applies the operations in place, also where something on the way to their target is missing. */
export function applyPatchWithFallback(state: object, operations: JsonPatchOperation[]): void {
  try {
    applyPatch(state, operations as Operation[])
  } catch (error) {
    if (!(error instanceof TypeError && error.message.includes('undefined'))) {
      throw error
    }
    applyPatch(state, repairPatchOperations(operations, state) as Operation[])
  }
}

/** What is to be removed is gone already; what is to be written gets the parents that it lacks. */
export function repairPatchOperations(
  operations: JsonPatchOperation[],
  state: object,
): JsonPatchOperation[] {
  const createdPaths = new Set<string>()
  return operations.flatMap((operation) => {
    if (operation.op === 'remove') {
      return []
    }
    const segments = operation.path.split('/').slice(1)
    const missingParents = segments
      .slice(0, -1)
      .map((_, index) => segments.slice(0, index + 1))
      .filter((parent) => get(state, parent.map(unescapeSegment)) === undefined)
      .map((parent) => `/${parent.join('/')}`)
      .filter((path) => !createdPaths.has(path))
    for (const path of missingParents) {
      createdPaths.add(path)
    }
    return [...missingParents.map((path) => ({ op: 'add' as const, path, value: {} })), operation]
  })
}

const unescapeSegment = (segment: string): string =>
  segment.replaceAll('~1', '/').replaceAll('~0', '~')
