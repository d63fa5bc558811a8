import { JobStatus, type JobType } from '#/foundations/documents/documentEnums'
import type { StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'

/** Asks the server for work; it finds the job in the synced state and writes its results there. */
export async function queueJob({
  jobType,
  jobArguments,
  options,
  onEnd,
}: {
  jobType: JobType
  jobArguments: Record<string, unknown>
  options: StateUpdateOptionsWithoutEventName
  /** The server has done the job or given it up. */
  onEnd?: (hasFailed: boolean) => void
}): Promise<void> {
  const id = ulid().toLowerCase()
  if (onEnd) {
    listenForEnd(id, onEnd)
  }
  await updateState(
    (state) => {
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

function listenForEnd(id: string, onEnd: (hasFailed: boolean) => void): void {
  const stop = globalState.subscribe(
    ({ persistent }) => persistent.jobs?.[id]?.status,
    (status) => {
      if (status === JobStatus.Queued || status === JobStatus.Started) {
        return
      }
      stop()
      // Without a status, it went with its account.
      if (status) {
        onEnd(status === JobStatus.Failure)
      }
    },
  )
}
