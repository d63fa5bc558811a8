/*
 * Checks how a finished write ends up as a user event: in which lists it lands, which items it
 * names, what its patches look like on the way to the server, and when its sender hears back. The
 * side effects run against the real stores, which are reset before each test, while a stub stands
 * in for the queue of the background. The last test plays the background's part by emitting on its
 * gate, and the listener set by the foreground code hears it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { backgroundGate } from '#/foundations/portalGate'
import type { JsonPatchOperation, StateUpdateOptions } from '#/foundations/stateTypes'
import { resetGlobalState } from '#/store/state/globalState'
import { recentUserEventsWithDataUpdates, userEventsState } from '#/store/state/recordedEvents'
import { createUserEvent } from '#/syncing/createUserEvent'
import {
  createDataUpdatesForEvent,
  handleStateUpdateSideEffects,
} from '#/syncing/foreground/userEvents'
import { READ_ON_EVENT_NAME } from '#/syncing/steeringEvents'

/**
 * Nothing here clears its calls between the cases, so a case has to look for its own event and
 * can't go by the number of calls.
 */
const queueStateUpdateFromForeground = vi.fn(async () => {})
const titleChange: JsonPatchOperation = { op: 'replace', path: '/documents/a/title', value: 'New' }
const changes = { forward: [titleChange], reverse: [{ ...titleChange, value: 'Old' }] }

beforeEach(resetGlobalState)

// The last column names the lists that hold the event, in the order of `lists` below. The silent
// change shows that `shouldCreateUserEvent: false` outweighs both a tap and real changes.
test.each<[string, Partial<StateUpdateOptions>, object | undefined, string]>([
  ['a change', {}, changes, 'recorded queued undoable'],
  ['a change that cannot be undone', { isUndoable: false }, changes, 'recorded queued'],
  ['a server change', { shouldNotSendPersistentChangesToServer: true }, changes, 'recorded'],
  ['a silent change', { shouldCreateUserEvent: false, userInteraction: 'tap' }, changes, ''],
  ['a tap that changes nothing', { userInteraction: 'tap' }, undefined, 'recorded'],
  ['nothing at all', { userInteraction: null }, undefined, ''],
])('%s', async (_name, options, jsonPatchOperations, outcome) => {
  const { userEvent } = await handleStateUpdateSideEffects({
    eventName: 'something-happened',
    queueStateUpdateFromForeground,
    ...options,
    ...(jsonPatchOperations && { jsonPatchOperations: changes }),
  })
  // `flat()` turns the argument lists of the calls into one list of queued events.
  const lists: [string, unknown[]][] = [
    ['recorded', userEventsState.getState().userEvents],
    ['queued', queueStateUpdateFromForeground.mock.calls.flat()],
    ['undoable', recentUserEventsWithDataUpdates],
  ]
  // `includes` compares by identity, so the very object that is returned must be in the lists.
  // Without an event nothing is found.
  const found = lists.filter(([, list]) => userEvent && list.includes(userEvent))
  expect(found.map(([name]) => name).join(' ')).toBe(outcome)
})

test('an event names each item once and groups itself unless told otherwise', () => {
  const event = createUserEvent({
    eventName: 'several-changes',
    dataUpdates: {
      forwardPatch: [
        titleChange,
        { op: 'add', path: '/documents/a/notes', value: 'x' },
        { op: 'add', path: '/experience', value: 1 },
      ],
      reversePatch: [],
    },
  })
  // The first two paths both lie in document a and give one entry. `/experience` is no member of a
  // collection, so its entry has no id.
  expect(event.dataUpdates?.itemsUpdated).toEqual([
    { type: 'documents', id: 'a' },
    { type: 'experience' },
  ])
  expect(event.correlationId).toBe(event.id)
})

test('reading progress is guarded by a comparison that the server makes', () => {
  const depthChange = (value: unknown): JsonPatchOperation => ({
    op: 'replace',
    path: '/documents/a/readingPosition/scrollDepth',
    value,
  })
  // Passes no `states`, so the patches aren't rewritten as whole values and only the guards can
  // add to them.
  const getForwardPatch = (eventName: string, value: unknown) =>
    createDataUpdatesForEvent({ forward: [depthChange(value)], reverse: [] }, { eventName })
      .forwardPatch
  const progress = READ_ON_EVENT_NAME
  // The test goes ahead of the write, so a server that already holds 0.5 or more fails it and
  // leaves the write out.
  expect(getForwardPatch(progress, 0.5)).toEqual([
    { ...depthChange('<0.5'), op: 'test' },
    depthChange(0.5),
  ])
  expect(getForwardPatch(progress, null)).toEqual([depthChange(null)])
  const first = {
    op: 'add',
    path: '/documents/a/readingPosition',
    value: { scrollDepth: 0.05 },
  } as const
  // The patch writes the whole position, yet the test names the depth inside it: 0.05 is taken
  // from the added value and becomes `<0.05`.
  expect(
    createDataUpdatesForEvent({ forward: [first], reverse: [] }, { eventName: progress })
      .forwardPatch,
  ).toEqual([{ ...depthChange('<0.05'), op: 'test' }, first])
  // The same change under another event name goes out without a test, so a position can also move
  // back.
  expect(getForwardPatch('document-opened', 0.5)).toEqual([depthChange(0.5)])
})

test('who asked to hear when the server has an event hears it once', async () => {
  const onSentToServer = vi.fn()
  const { userEvent } = await handleStateUpdateSideEffects({
    eventName: 'feed-added',
    jsonPatchOperations: changes,
    onSentToServer,
    queueStateUpdateFromForeground,
  })
  await backgroundGate.emit('backgroundToServerUpdatesConsumed', ['another'])
  // Lets pending callbacks run first, since a call that comes late would otherwise slip past the
  // check below.
  await Promise.resolve()
  expect(onSentToServer).not.toHaveBeenCalled()
  await backgroundGate.emit('backgroundToServerUpdatesConsumed', ['another', userEvent!.id])
  // Names the event a second time. The listener has taken itself off by then, so the count stays
  // at one.
  await backgroundGate.emit('backgroundToServerUpdatesConsumed', [userEvent!.id])
  await vi.waitFor(() => expect(onSentToServer).toHaveBeenCalledTimes(1))
})
