// @vitest-environment happy-dom
import { NavigationContainer } from '@react-navigation/native'
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, test, vi } from 'vitest'
import { DigestListItem } from '#/digest/cards/DigestListItem'
import { startTestLibrary } from '#/documents/testLibrary'
import { DocumentOmbrelAnimationContextProviders } from '#/reading/opening/overlay'

const HOUR_MS = 3_600_000

// The tree is unmounted first, while the fake clock still stands, so that an interval started on
// it is also cleared on it.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test('an open card goes on telling how long ago its document was saved', async () => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'doc', saved_at: Date.now() - 2 * HOUR_MS })
  // The library is filled before the clock is replaced. The timeout functions stay real, because
  // the search for the text below waits by them.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  render(
    <NavigationContainer>
      <DocumentOmbrelAnimationContextProviders>
        <DigestListItem id="doc" height={600} viewable={false} />
      </DocumentOmbrelAnimationContextProviders>
    </NavigationContainer>,
  )
  await screen.findByText('Saved about 2 hours ago')
  // Its clock starts only after it was drawn.
  await act(async () => {})
  // Moves the date and the intervals on together: two hours since saving become three.
  act(() => void vi.advanceTimersByTime(HOUR_MS))
  screen.getByText('Saved about 3 hours ago')
})
