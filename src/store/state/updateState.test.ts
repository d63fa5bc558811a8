import { beforeEach, expect, test, vi } from 'vitest'
import { tellOfFailedWrite } from '#/database/upperRoomCalls'
import { backgroundGate } from '#/foundations/portalGate'
import type { JsonPatchPair, StateUpdateOptions, UserEvent } from '#/foundations/stateTypes'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import { userEventsState } from '#/store/state/recordedEvents'
import { CancelStateUpdate, updatePropertyInState, updateState } from '#/store/state/updateState'
import {
  handleStateSideEffectsAndCreateUserEvent,
  queueUpdateFromForeground,
} from '#/store/syncingCalls'

const setCacheItem = vi.fn(async (_key: string, _value: unknown) => {})
// Served once for the file; the reset before each test renews the mock's behaviour and keeps the
// function itself.
backgroundGate.serve({ setCacheItem: (key: string, value: unknown) => setCacheItem(key, value) })

const options: StateUpdateOptions = { eventName: 'something-done', userInteraction: 'tap' }
let patches: JsonPatchPair | undefined
let queued: UserEvent[]

beforeEach(() => {
  resetGlobalState()
  setCacheItem.mockReset().mockResolvedValue()
  patches = undefined
  queued = []
  handleStateSideEffectsAndCreateUserEvent.register((write) => {
    patches = write.jsonPatchOperations
    // Only a write with patches gets dataUpdates, and updateState queues nothing without them.
    const userEvent = {
      name: write.eventName,
      dataUpdates: patches && { forwardPatch: patches.forward },
    } as UserEvent
    // This only hands the event over; updateState adds it to the recorded events after this
    // function has returned.
    write.addUserEventToGlobalState(userEvent)
    return { userEvent }
  })
  queueUpdateFromForeground.register(async ({ userEvent }) => queued.push(userEvent))
})

test('a change of the synced state is recorded, and queued with its patches both ways', async () => {
  const { userEvent } = await updateState((state) => {
    state.persistent.currentlyReadingId = 'a'
  }, options)

  expect(globalState.getState().persistent.currentlyReadingId).toBe('a')
  // The key is absent after a reset, so the way back is a remove and not a replace. The pair also
  // carries the states before and after, which this match leaves aside.
  expect(patches).toMatchObject({
    forward: [{ op: 'add', path: '/currentlyReadingId', value: 'a' }],
    reverse: [{ op: 'remove', path: '/currentlyReadingId' }],
  })
  expect(queued).toEqual([userEvent])
  expect(userEventsState.getState().userEvents).toEqual([userEvent])
})

test('an abandoned write leaves no trace, a failed one only its error', async () => {
  const before = globalState.getState()
  const listener = vi.fn()
  const unsubscribe = globalState.subscribe(listener)

  // The draft is already changed when the updater throws, so this shows that immer drops the draft
  // and the store is never set.
  const abandoned = updateState((state) => {
    state.focusedDocumentId = 'a'
    throw new CancelStateUpdate()
  }, options)
  await expect(abandoned).resolves.toEqual({})
  // The list starts out empty, and an equal value cancels the write even though it is another
  // array.
  await expect(updatePropertyInState('routeStack', [], options)).resolves.toEqual({})
  const failed = updateState((state) => {
    state.focusedDocumentId = 'a'
    throw new Error('broken')
  }, options)
  await expect(failed).rejects.toThrow('broken')

  // Identity, not equality: a new but equal tree would still make every selector run again.
  expect(globalState.getState()).toBe(before)
  expect(listener).not.toHaveBeenCalled()
  expect(userEventsState.getState().userEvents).toEqual([])
  unsubscribe()
})

test.each([
  ['a person asked for is told of', options, 1],
  ['nobody asked for is not', { ...options, userInteraction: null }, 0],
])('a change stays when it could not be queued, and one that %s', async (_, options, count) => {
  const tell = vi.fn()
  tellOfFailedWrite.register(tell)
  // Replaces the queue for this test only; the next beforeEach registers the usual one.
  queueUpdateFromForeground.register(async () => {
    throw new Error('not set up')
  })
  const write = updateState((state) => {
    state.persistent.experience = 1
  }, options)
  await expect(write).rejects.toThrow('not set up')
  expect(tell).toHaveBeenCalledTimes(count)
  // The store is written before the queue is awaited, and the rejection does not roll it back. The
  // event was recorded before that too.
  expect(globalState.getState().persistent.experience).toBe(1)
  expect(userEventsState.getState().userEvents).toHaveLength(1)
})

test("the device's settings are saved once they are loaded, and the newest are saved last", async () => {
  const setToken = (trashRevalidationToken: string) =>
    updateState(({ client }) => {
      client.trashRevalidationToken = trashRevalidationToken
    }, options)
  await setToken('not loaded yet')
  // This write turns saving on but leaves `client` as it was, so the earlier token is not saved by
  // it either.
  await updatePropertyInState('clientStateLoaded', true, options)
  expect(setCacheItem).not.toHaveBeenCalled()

  let finishFirst = () => {}
  // Holds the first save open, so that the next changes arrive while it is still running.
  setCacheItem.mockImplementationOnce(() => new Promise((resolve) => (finishFirst = resolve)))
  await setToken('1')
  // finishFirst is the real resolver only once the mock has been called, so the test waits for
  // that here.
  await vi.waitFor(() => expect(setCacheItem).toHaveBeenCalledTimes(1))
  await setToken('2')
  await setToken('3')
  // A change outside `client` asks for no save.
  await updatePropertyInState('focusedTagId', 'a', options)
  finishFirst()

  // Three tokens make two saves: '1' was under way, '2' was overtaken while it ran, and '3' is
  // what the second save carries.
  await vi.waitFor(() => expect(setCacheItem).toHaveBeenCalledTimes(2))
  expect(setCacheItem).toHaveBeenLastCalledWith(
    'clientData',
    expect.objectContaining({ trashRevalidationToken: '3' }),
  )
  // Patches are made from `persistent` alone, so the device's settings never reach the queue.
  expect(queued).toEqual([])
})

test('after a sign-out nothing of the last account is saved, seen or undone', async () => {
  await updateState((state) => {
    state.clientStateLoaded = true
    state.persistent.currentlyReadingId = 'a'
  }, options)
  resetGlobalState()
  await updatePropertyInState('openDocumentId', 'b', options)

  expect(globalState.getState()).toMatchObject({ clientStateLoaded: false, persistent: {} })
  // The match above lets extra keys pass, so the absence of this one needs its own check.
  expect(globalState.getState().persistent).not.toHaveProperty('currentlyReadingId')
  // The one event left is that of the write after the reset.
  expect(userEventsState.getState().userEvents).toHaveLength(1)
  expect(setCacheItem).not.toHaveBeenCalled()
})
