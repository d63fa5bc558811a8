// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import type { FilteredView } from '#/foundations/stateTypes'
import { Home } from '#/lists/home/Home'
import type { ViewRow } from '#/lists/home/ViewRow'
import { globalState } from '#/store/state/globalState'

// Home needs no navigator around it this way, and counts as focused throughout.
vi.mock('@react-navigation/native', () => ({
  useFocusEffect: () => {},
  useIsFocused: () => true,
  useNavigation: () => ({}),
}))
vi.mock('lottie-web/build/player/lottie_light', () => ({ default: {} }))
vi.mock('#/lists/listedDocument', () => ({ useOpenListedDocument: () => () => {} }))
// Shows its name only once it is active, so the names on screen count the started rows. It never
// reports a query as ended or failed, which leaves the timeout as the only way on.
vi.mock('#/lists/home/ViewRow', () => ({
  ViewRow: ({ view, isActive }: Parameters<typeof ViewRow>[0]) => isActive && <i>{view.name}</i>,
}))

afterEach(cleanup)

test('rows that take long start one after another all the same', async () => {
  const library = await startTestLibrary()
  const names = ['First', 'Second', 'Third', 'Fourth']
  const views = names.map((name) => ({ id: name, name, query: 'tag:a' }) as FilteredView)
  library.setPersistentState({
    filteredViews: Object.fromEntries(views.map((view) => [view.id, view])),
    home: { views: names },
  })
  // No row is active while another tab is.
  globalState.setState({ mobileActiveTab: 'home' })
  vi.useFakeTimers()
  try {
    render(<Home cards={null} />)
    const countStarted = () => screen.queryAllByText(/First|Second|Third|Fourth/).length
    expect(countStarted()).toBe(1)
    // The wait is 1000 ms; the other 100 leave room for the animation frame in which the next row
    // is let through.
    await act(() => vi.advanceTimersByTimeAsync(1100))
    expect(countStarted()).toBe(2)
    await act(() => vi.advanceTimersByTimeAsync(1100))
    expect(countStarted()).toBe(3)
  } finally {
    // In `finally`, so that a failed expectation doesn't leave later code with fake timers.
    vi.useRealTimers()
  }
})
