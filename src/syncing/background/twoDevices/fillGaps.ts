import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import { LISTENING_DEFAULTS_EVENT_NAME } from '#/syncing/steeringEvents'
import { makesRecord } from '#/syncing/values/records'

/** An empty record, or a setting that nobody chose, leaves what another device has put there alone. */
export const fillGaps = (
  patch: JsonPatchOperation[],
  serverState: object,
  eventName: string,
): JsonPatchOperation[] =>
  patch.filter(
    (operation) =>
      !(makesRecord(operation) || eventName === LISTENING_DEFAULTS_EVENT_NAME) ||
      getValueAt(serverState, operation.path) === undefined,
  )
