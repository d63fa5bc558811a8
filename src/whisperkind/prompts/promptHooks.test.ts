// @vitest-environment happy-dom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { PersistentSettings } from '#/foundations/stateTypes'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import builtIn from '#/whisperkind/prompts/builtInPrompts.json'
import { fillInput } from '#/whisperkind/prompts/inputMarker'
import { useFlatOverrideOrRealPromptScopes } from '#/whisperkind/prompts/promptHooks'

vi.mock('#/foundations/network/serverBaseUrl', () => ({ getServerBaseUrl: () => '' }))

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  resetGlobalState()
})

function list(answer: unknown, settings: object = {}) {
  const response = Response.json(answer)

  // Each request gets this one response, whose body can be read only once, so `bodyUsed` tells a
  // test that the hook has read the answer.
  vi.stubGlobal('fetch', async () => response)
  const { persistent } = globalState.getState()
  // Set before the hook is rendered, so that its first result already has the changes.
  globalState.setState({ persistent: { ...persistent, settings: settings as PersistentSettings } })
  const { result } = renderHook(() => useFlatOverrideOrRealPromptScopes('DOCUMENT', 'AUTOMATIC'))
  return { result, response }
}

const off = { DOCUMENT: { ASK: { isEnabled: false } } }
const reworded = { DOCUMENT: { SUMMARIZE_DOCUMENT: { title: 'Lost', template: 'Mine' } } }

// The result is flat: DOCUMENT's four built-in prompts at 0 to 3, then AUTOMATIC's two. With the
// older key, 4 is the first of AUTOMATIC, although the change stands under DOCUMENT; with an own
// prompt, 4 is the place right after DOCUMENT's four.
test.each([
  ['the newer key, without a version', { overriddenPrompts2: off }, 0, { isEnabled: false }],
  [
    'the older key',
    { overriddenPrompts: reworded },
    4,
    { title: '🤏 Summarize the document', template: 'Mine' },
  ],
  ['both keys', { overriddenPrompts: reworded, overriddenPrompts2: off }, 0, { isEnabled: false }],
  [
    'own prompts',
    { createdPrompts: { DOCUMENT: [{ title: 'Own', isDefaultPrompt: false }] } },
    4,
    { title: 'Own' },
  ],
])("a person's changes under %s", (_name, settings, position, change) => {
  // Read right after the first render, before an answer can arrive, so the changes lie over the
  // built-in prompts.
  const prompts = list({}, settings).result.current
  expect(prompts.filter(({ isDefaultPrompt }) => isDefaultPrompt === false)).toHaveLength(1)
  expect(prompts[position]).toMatchObject(change)
})

test.each([
  [{ error: 'no set' }],
  [{ version: '2' }],
  [[{ type: 'SUMMARIZE_DOCUMENT', title: 'Alone', template: '' }]],
  [{ version: '2', data: [...builtIn.data, { type: 'WORD', prompts: [null] }] }],
])('a set that the app could not work with is not taken (%#)', async (answer) => {
  const { result, response } = list(answer)
  await waitFor(() => expect(response.bodyUsed).toBe(true))
  // The checks on the set come after its body was read. One turn of the timer lets a set that was
  // wrongly taken reach the result before it is counted.
  await act(() => new Promise((resolve) => setTimeout(resolve)))
  expect(result.current).toHaveLength(6)
})

// Last: the set stays for the rest of the run.
test("the server's set is asked for once", async () => {
  // Without DOCUMENT only AUTOMATIC's two prompts are left, which tells this set from the built-in
  // one with its six.
  const first = list({ version: '2', data: builtIn.data.filter(({ type }) => type !== 'DOCUMENT') })
  await waitFor(() => expect(first.result.current).toHaveLength(2))
  const second = list({})
  // Two at once, without waiting: the new hook starts from the set that the first one loaded.
  expect(second.result.current).toHaveLength(2)
})

test('typed text takes the place of the first marker, letter for letter', () => {
  // The dot in the pattern matches no line break, so the match ends within the first line.
  expect(fillInput('{{ input("A?") }}\n{{ input("B?") }}', '$& "x"')).toBe(
    '{{ "$& \\"x\\"" }}\n{{ input("B?") }}',
  )
})
