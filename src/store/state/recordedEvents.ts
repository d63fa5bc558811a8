import type { UserEvent } from '#/foundations/stateTypes'
import { makeStore } from '#/store/state/makeStore'

/**
 * What a person did since the app started. Events can hold whole documents, so each list keeps only
 * what is still of use: undo is offered for seconds.
 */

const MAX_USER_EVENTS = 100
const MAX_UNDOABLE_EVENTS = 200

/** Every recorded event, with or without data; newest last. */
export const userEventsState = makeStore<{ userEvents: UserEvent[] }>({ userEvents: [] })

/** The undo list, oldest first. Add with `addUndoableUserEvent`; undo takes events off it. */
export const recentUserEventsWithDataUpdates: UserEvent[] = []

/** The redo list, in the order of the undoing. Add with `addUndoneUserEvent`. */
export const recentUndoneUserEvents: UserEvent[] = []

export function addUserEvent(userEvent: UserEvent): void {
  const { userEvents } = userEventsState.getState()
  userEventsState.setState({ userEvents: [...userEvents.slice(1 - MAX_USER_EVENTS), userEvent] })
}

export function getRecentUserEventsWithDataUpdates(): UserEvent[] {
  return recentUserEventsWithDataUpdates
}

export function addUndoableUserEvent(userEvent: UserEvent): void {
  addWithinLimit(recentUserEventsWithDataUpdates, userEvent)
}

export function addUndoneUserEvent(userEvent: UserEvent): void {
  addWithinLimit(recentUndoneUserEvents, userEvent)
}

/** Makes room by whole groups: a half of an action must never be undone alone. */
function addWithinLimit(list: UserEvent[], userEvent: UserEvent): void {
  list.push(userEvent)
  while (list.length > MAX_UNDOABLE_EVENTS) {
    const oldest = list.find(({ correlationId }) => correlationId !== userEvent.correlationId)
    if (!oldest) {
      return
    }
    const kept = list.filter(({ correlationId }) => correlationId !== oldest.correlationId)
    list.splice(0, list.length, ...kept)
  }
}

/** At sign-out: the next account must not see, or undo, what the last one did. */
export function forgetRecordedEvents(): void {
  userEventsState.setState({ userEvents: [] })
  recentUserEventsWithDataUpdates.length = 0
  recentUndoneUserEvents.length = 0
}
