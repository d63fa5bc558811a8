/**
 * Marks that something moves under the person's eyes or finger, so that heavy work can wait until it
 * is over. React Native's own manager of that name no longer holds anything back.
 */

type Task = () => void

let running = 0
const waiting = new Set<Task>()

/** Returns what ends the interaction; further calls of it change nothing. */
export function beginInteraction(): () => void {
  let isRunning = true
  running += 1
  return () => {
    if (isRunning) {
      isRunning = false
      running -= 1
      setTimeout(runWaitingTasks)
    }
  }
}

/** Runs the task once nothing moves, never before the caller is done. Returns what cancels it. */
export function runAfterInteractions(task: Task): () => void {
  const run = () => task()
  waiting.add(run)
  setTimeout(runWaitingTasks)
  return () => waiting.delete(run)
}

function runWaitingTasks(): void {
  for (const task of waiting) {
    if (running > 0) {
      return
    }
    waiting.delete(task)
    task()
  }
}
