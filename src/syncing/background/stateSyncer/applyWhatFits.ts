import { applyOperation, type Operation } from 'fast-json-patch'
import { memoize } from 'lodash-es'
import { makeLogger } from '#/foundations/logger'
import type { JsonPatchOperation } from '#/foundations/stateTypes'

const logger = makeLogger('stateSyncing')

/** Once each: every pull may bring them again. */
const tellOfMisfit = memoize((path: string, error: unknown) =>
  logger.warn('Left out a change of the server', { path, error: String(error) }),
)

/** Applies the operations in place, and gives those that could be. */
export const applyWhatFits = (
  state: object,
  operations: JsonPatchOperation[],
): JsonPatchOperation[] =>
  operations.filter((operation) => {
    try {
      applyOperation(state, operation as Operation)
      return true
    } catch (error) {
      tellOfMisfit(operation.path, error)
      return false
    }
  })
