/*
 * Gives React's scheduler interface on top of the test's own run queue, where a function returned
 * by a task is queued as its continuation.
 */
import type { Run } from './engine'

interface Task {
  work: (() => unknown) | null
}

function scheduleCallback(run: Run, priority: number, work: () => unknown): Task {
  const task: Task = { work }
  run.later(() => {
    const rest = task.work?.()
    if (typeof rest === 'function') scheduleCallback(run, priority, rest as () => unknown)
  })
  return task
}

/** Runs React's work, all of it with the same priority. */
export const makeScheduler = (run: Run) => ({
  unstable_scheduleCallback: (priority: number, work: () => unknown) =>
    scheduleCallback(run, priority, work),
  unstable_cancelCallback(task: Task) {
    // The queued turn still comes, but finds no work to call.
    task.work = null
  },
  // React is never asked to pause, so it doesn't split rendering by time.
  unstable_shouldYield: () => false,
  unstable_requestPaint() {},
  unstable_now: () => performance.now(),
  unstable_getCurrentPriorityLevel: () => 3,
  unstable_ImmediatePriority: 1,
  unstable_UserBlockingPriority: 2,
  unstable_NormalPriority: 3,
  unstable_LowPriority: 4,
  unstable_IdlePriority: 5,
})
