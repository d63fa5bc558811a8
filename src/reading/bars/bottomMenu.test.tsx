// @vitest-environment happy-dom

import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { livePlayback } from '#/listening/trackPlayerState'
import { useReadingViewMenuOpen } from '#/reading/bars/bottomMenu'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import type { TtsState } from '#/store/state/stateTree'

// The hook tells taps apart by performance.now(), so moving the fake clock is what sets the gap
// between them.
beforeEach(() => {
  vi.useFakeTimers()
  resetGlobalState()
})
afterEach(() => void vi.useRealTimers())

// A gap of 200 ms is under the limit of 330, so the second tap sets the count back to 0; after 400
// ms it counts by itself and makes 2.
test.each([
  [200, 0],
  [400, 2],
])('two taps %i ms apart count as %i', (pause, count) => {
  const { result } = renderHook(() => useReadingViewMenuOpen('doc'))
  act(() => result.current.incrementTapId())
  act(() => void vi.advanceTimersByTime(pause))
  act(() => result.current.incrementTapId())
  expect(result.current.tapId).toBe(count)
  // Opening the menu changes bottomMenuOpen, which sets the count to 0 even where it stood at 2.
  act(() => result.current.toggleBottomMenu())
  expect(result.current.tapId).toBe(0)
})

test('the menu closes when something begins to be read aloud, and with the document', () => {
  const { result, rerender } = renderHook(({ id }) => useReadingViewMenuOpen(id), {
    initialProps: { id: 'doc' },
  })
  act(() => result.current.toggleBottomMenu(true))
  act(() => {
    globalState.setState({ tts: { playingDocId: 'doc' } as TtsState })
    livePlayback.setState({ state: 'playing' })
  })
  expect(result.current.bottomMenuOpen).toBe(false)
  // The player is still playing here; the menu closes on the step into playing, so it can be
  // opened again.
  act(() => result.current.toggleBottomMenu(true))
  rerender({ id: 'other' })
  expect(result.current.bottomMenuOpen).toBe(false)
})
