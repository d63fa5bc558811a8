/*
 * Checks that a session id cleared while another caller reads it stays gone, and that one set
 * afterwards is handed out.
 */
import { expect, test } from 'vitest'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'

test('a request that asks during the sign-out does not keep the session alive', async () => {
  await sessionIdStore.set('first')
  expect(await sessionIdStore.get()).toBe('first')

  await Promise.all([sessionIdStore.clear(), sessionIdStore.get()])
  expect(await sessionIdStore.get()).toBe(undefined)

  await sessionIdStore.set('second')
  expect(await sessionIdStore.get()).toBe('second')
})
