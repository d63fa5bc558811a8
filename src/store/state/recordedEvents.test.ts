/*
 * Fills the lists past their limits and checks what is left.
 */
import { beforeEach, expect, test } from 'vitest'
import type { UserEvent } from '#/foundations/stateTypes'
import {
  addUndoableUserEvent,
  addUserEvent,
  forgetRecordedEvents,
  recentUserEventsWithDataUpdates,
  userEventsState,
} from '#/store/state/recordedEvents'

/**
 * Without a correlation id given, an event is an action by itself.
 */
const makeEvent = (id: string, correlationId = id) => ({ id, correlationId }) as UserEvent
const addMany = (count: number, add: (event: UserEvent) => void, correlationId?: string) => {
  for (let index = 0; index < count; index++) {
    add(makeEvent(`${correlationId}${index}`, correlationId))
  }
}

// The lists live in the module, so one test's events would count in the next.
beforeEach(forgetRecordedEvents)

test('the recorded events stay few, the newest last', () => {
  addMany(1000, addUserEvent)
  addUserEvent(makeEvent('newest'))
  const { userEvents } = userEventsState.getState()
  expect(userEvents.length).toBeLessThanOrEqual(100)
  expect(userEvents.at(-1)?.id).toBe('newest')
})

test('the undo list drops old actions whole and never a part of the newest', () => {
  addMany(3, addUndoableUserEvent, 'old')
  // The last push makes 3 + 198 = 201, over the limit of 200, so all three old events go at once.
  addMany(198, addUndoableUserEvent, 'bulk')
  expect(recentUserEventsWithDataUpdates.map(({ correlationId }) => correlationId)).toEqual(
    Array(198).fill('bulk'),
  )
  // 298 is over the limit too, but there is no other group to drop.
  addMany(100, addUndoableUserEvent, 'bulk')
  expect(recentUserEventsWithDataUpdates).toHaveLength(298)
})
