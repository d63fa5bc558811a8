/*
 * These tests check how a gate carries calls, answers, failures and events to its partner. Most of
 * them join a Caller and a Server gate through an in-memory transport: a call crosses as one
 * message, runs on the Server and comes back as a second message matched by correlation ID. Two
 * tests use the app's own foreground and background gates, which are module-level, so methods
 * served there stay for later tests.
 */
import { expect, test, vi } from 'vitest'
import { CorvalenFetchClientError } from '#/foundations/errors'
import {
  backgroundGate,
  foregroundGate,
  PortalGate,
  type PortalMessage,
  type PortalMethods,
} from '#/foundations/portalGate'

/** Two gates joined by a transport that carries only JSON, like the one into the reading page. */
function connect(localMethods?: PortalMethods) {
  // Each gate looks up its partner here only when it sends, so the first can be built before the
  // second exists.
  const gates: Record<string, PortalGate> = {}
  const makeGate = (name: string, otherName: string, methods?: PortalMethods) =>
    new PortalGate({
      getGateName: () => name,
      localMethods: methods,
      portalName: 'test',
      sendMessage: async (message) => {
        // Nothing may be returned here: handleIncomingMessage resolves to true, and the gate would
        // take that as the result of the call.
        void gates[otherName]!.handleIncomingMessage(JSON.parse(JSON.stringify(message)))
      },
    })
  gates.Caller = makeGate('Caller', 'Server')
  gates.Server = makeGate('Server', 'Caller', localMethods)
  return { caller: gates.Caller, server: gates.Server }
}

// Falsy results must not be mistaken for a missing answer. For undefined, JSON drops the result
// key, and reading it on arrival gives undefined again.
test.each([0, false, '', undefined, null, { a: [1] }])('the result %j arrives', async (result) => {
  const { caller } = connect({ get: async () => result })
  expect(await caller.methods.get()).toEqual(result)
})

test('calls get their own answers, in whatever order they end', async () => {
  const { caller } = connect({
    wait: (ms: number) => new Promise((resolve) => setTimeout(resolve, ms, ms)),
  })
  // The 20 ms call starts first and ends last, so answers matched by arrival would give [1, 20].
  expect(await Promise.all([caller.methods.wait(20), caller.methods.wait(1)])).toEqual([20, 1])
})

test.each([
  ['a text that was thrown', 'fail', [], { name: 'Error', message: 'plain text' }],
  ['a method that is not served', 'nothing', [], { message: /no method "nothing"/ }],
  ['a method that every object inherits', 'toString', [], { message: /no method "toString"/ }],
])('%s fails the call', async (_, name, args, { message }) => {
  const fail = () => Promise.reject('plain text')
  const { caller } = connect({ fail })
  await expect(caller.methods[name](...args)).rejects.toThrow(message)
})

test('a gate without methods answers all the same', async () => {
  const { caller } = connect()
  await expect(caller.methods.get()).rejects.toThrow('No localMethods given when creating gate')
})

// The in-process gates are needed here, since JSON would turn a function inside the arguments into
// null before the check sees it.
test('functions are refused as arguments, and the caller hears of it', async () => {
  const run = vi.fn()
  backgroundGate.serve({ run })
  await expect(foregroundGate.methods.run(() => {})).rejects.toThrow(
    'Function arguments are not allowed. More info: ',
  )
  expect(run).not.toHaveBeenCalled()
})

test('a failed request keeps its response on the way between the halves of the app', async () => {
  const response = { status: 401, url: 'https://a.example/' } as Response
  foregroundGate.serve({ fail: () => Promise.reject(new CorvalenFetchClientError(response)) })
  const error = await backgroundGate.methods.fail().catch((failure: unknown) => failure)
  expect(error).toMatchObject({ name: 'CorvalenFetchClientError', response })
  // Only the listed error fields cross, so the name survives but the class does not.
  expect(error).not.toBeInstanceOf(CorvalenFetchClientError)
})

test('events reach the other side only', async () => {
  const { caller, server } = connect()
  const onServer = vi.fn()
  const onCaller = vi.fn()
  server.on('changed', onServer)
  caller.on('changed', onCaller)
  // Must be registered before the emit, because it hears only a later event.
  const next = server.waitFor('changed')
  await caller.emit('changed', { id: 1 })
  expect(await next).toEqual([{ id: 1 }])
  expect(onServer).toHaveBeenCalledExactlyOnceWith({ id: 1 })
  expect(onCaller).not.toHaveBeenCalled()
})

test('a listener that fails keeps no event from the others', async () => {
  const { server } = connect()
  const heard: string[] = []
  server.once('changed', () => {
    throw new Error('first')
  })
  server.once('changed', () => heard.push('second'))
  server.on('changed', () => heard.push('third'))
  const data = { eventName: 'changed', isEvent: true as const, source: 'Caller' }
  const message = { message: 'portal-test__event__changed', data }
  // Handed in directly, as the joined transport drops the promise that carries the failure.
  await expect(server.handleIncomingMessage(message)).rejects.toThrow('first')
  await server.handleIncomingMessage(message)
  // The first message reaches second and third; by the next one both once listeners are gone,
  // leaving third.
  expect(heard).toEqual(['second', 'third', 'third'])
})

test('a gate leaves alone what is not for it, and refuses an answer that nobody waits for', async () => {
  const { server } = connect({ get: async () => 1 })
  const event = { eventName: 'x', isEvent: true as const }
  // In turn: no message at all, another portal's prefix, and the gate's own name as source.
  const messages: Partial<PortalMessage>[] = [
    {},
    { message: 'portal-other__event__x', data: { ...event, source: 'Caller' } },
    { message: 'portal-test__event__x', data: { ...event, source: 'Server' } },
  ]
  for (const message of messages) {
    expect(await server.handleIncomingMessage(message)).toBe(false)
  }
  const answer = {
    correlationId: '0.5',
    initiatorGateName: 'Server',
    isEvent: false as const,
    isResponse: true as const,
    source: 'Caller',
  }
  await expect(
    server.handleIncomingMessage({ message: 'portal-test__get__RESPONSE', data: answer }),
  ).rejects.toThrow('Cannot find ongoing call by the correlation ID given')
})
