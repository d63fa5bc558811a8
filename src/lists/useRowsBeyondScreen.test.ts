// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useRowsBeyondScreen } from '#/lists/useRowsBeyondScreen'

test('a list draws what is on the screen, and once it is usable as far beyond it as it says', async () => {
  const { result, rerender } = renderHook(useRowsBeyondScreen, { initialProps: 700 })
  expect(result.current.drawDistance).toBe(0)
  act(result.current.onLoad)
  // `onLoad` first waits for the queries to rest, so the distance does not change right away.
  await waitFor(() => expect(result.current.drawDistance).toBe(700))
  // Only being usable is kept as state; a new distance counts from the same render on.
  rerender(900)
  expect(result.current.drawDistance).toBe(900)
})
