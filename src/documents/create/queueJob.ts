import { JobStatus, type JobType } from '#/foundations/documents/documentEnums'
import type { StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { updateState } from '#/store/state/updateState'

/** Asks the server for work; it finds the job in the synced state and writes its results there. */
export async function queueJob({
  jobType,
  jobArguments,
  options,
}: {
  jobType: JobType
  jobArguments: Record<string, unknown>
  options: StateUpdateOptionsWithoutEventName
}): Promise<void> {
  await updateState(
    (state) => {
      const id = ulid().toLowerCase()
      state.persistent.jobs ??= {}
      state.persistent.jobs[id] = {
        id,
        created: Date.now(),
        status: JobStatus.Queued,
        type: jobType,
        arguments: jobArguments,
        resultData: {},
      }
    },
    { ...options, eventName: 'queue-server-job' },
  )
}
