/*
 * Runs the highlight export and the full export against a test server, with one document and one
 * highlight in its account. The tests share the session, the list of toasts and the gate to the
 * background, and they run in order: the second one leaves an unknown session behind, which the
 * third has to replace.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { exportHighlights } from '#/documents/highlights/exportHighlights'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import { backgroundGate } from '#/foundations/portalGate'
import { exportFull } from '#/settings/export/exportRequests'
import { globalState } from '#/store/state/globalState'
import { provideTestServer, TestClient } from '../../../server/testClient'

// Vitest lifts this mock above the imports. It works because `account` is read when the address is
// asked for, not when the mock is set up.
vi.mock('#/foundations/network/serverBaseUrl', () => ({
  getServerBaseUrl: () => account.server.address,
}))
const account = provideTestServer()

let library: TestLibrary
beforeAll(async () => {
  library = await startTestLibrary()
  await sessionIdStore.set(account.server.controls.signIn(account.server.account.email))
  const saved = { saved_at: 1_700_000_000_000 }
  const highlight = { id: 'h', category: 'highlight', parent: 'doc', content: 'So it is', ...saved }
  const document = { id: 'doc', category: 'article', title: 'Tides', children: ['h'], ...saved }
  await new TestClient(account.server).push(
    [document, highlight].map((value) => ({ op: 'add', path: `/documents/${value.id}`, value })),
  )
})

/**
 * The other settings are spread in first, since the new object takes the place of the whole
 * `settings`.
 */
const setTemplate = (exportClipboardTemplate: string) =>
  library.setPersistentState({
    settings: { ...globalState.getState().persistent.settings, exportClipboardTemplate },
  })

test("a document's highlights follow the template of the person, also an empty one", async () => {
  expect(await exportHighlights('doc')).toMatch(/^# Tides\n.*## Highlights\n+So it is\n/s)
  const template = '{{ title }}: {{ highlights[0].content }}'
  setTemplate(template)
  expect(await exportHighlights('doc')).toBe('Tides: So it is')
  setTemplate('')
  expect(await exportHighlights('doc')).toBe('')
  await expect(exportHighlights('missing')).rejects.toThrow()
})

test('the whole account is exported by mail, which a toast says once the server has agreed', async () => {
  await exportFull()
  // The server exports what it has.
  expect(library.backgroundCalls).toContainEqual(['pushAllQueuedUpdates', expect.any(Number)])
  await exportFull('Download link emailed')
  // With a session that the server doesn't know the request fails. That export adds no toast, so
  // the exact list below holds two for three calls.
  await sessionIdStore.set('nobody')
  await expect(exportFull()).rejects.toThrow()
  expect(library.toasts).toEqual([
    'Download requested, you will receive an email with the link to download.',
    'Download link emailed',
  ])
})

test('an export that lacks changes of this device is told of', async () => {
  await sessionIdStore.set(account.server.controls.signIn(account.server.account.email))
  // An answer of 2 from the background brings the warning as the last toast.
  backgroundGate.serve({ pushAllQueuedUpdates: async () => 2 })
  await exportFull('Download link emailed')
  expect(library.toasts.at(-1)).toBe('Your latest changes are not in the export yet')
})
