// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import { useGenerateSummary } from '#/other-clients/summaries'
import { resetGlobalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

// Vitest lifts this above the imports, so the hook already sees the empty base URL when it loads.
vi.mock('#/foundations/network/serverBaseUrl', () => ({ getServerBaseUrl: () => '' }))

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  resetGlobalState()
})

test('a summary that is only shown belongs to its document, and goes with a failure', async () => {
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
  // Taken from the front, one for each completion request: the first succeeds and the second fails
  // with 500. Other requests get an empty object and use up neither.
  const answers = [Response.json({ gpt3: 'In short' }), new Response('', { status: 500 })]
  vi.stubGlobal('fetch', async (url: string) =>
    url.endsWith('/completion') ? answers.shift() : Response.json({}),
  )
  const { result, rerender } = renderHook(({ id }) => useGenerateSummary({ id } as Document), {
    initialProps: { id: 'a' },
  })
  await act(() => result.current.generate())
  expect(result.current).toMatchObject({ summary: 'In short', isGenerated: true })
  // Another document shows null at once, with nothing generated for it. Back on 'a', the failed
  // attempt must replace 'In short', not leave it standing.
  rerender({ id: 'b' })
  expect(result.current.summary).toBeNull()
  rerender({ id: 'a' })
  await act(() => result.current.generate())
  expect(result.current).toMatchObject({ summary: null, isGenerated: false, isGenerating: false })
})
