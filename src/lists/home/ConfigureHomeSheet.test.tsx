// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import type { FilteredView } from '#/foundations/stateTypes'
import { ConfigureHomeSheet } from '#/lists/home/ConfigureHomeSheet'
import { TouchGuard } from '#/ui/window/TouchGuard'

// Puts the bare children in place of the sheet, so the rows render without anything having to open
// it.
vi.mock('#/ui/sheet/TitledSheet', () => ({
  TitledSheet: ({ children }: { children: ReactNode }) => children,
}))

afterEach(cleanup)

// Removing First brings the row of Second up to where the finger was, so the press itself has to
// put the guard up, before the rows change.
test('a second touch does not reach the row that moves up', async () => {
  const library = await startTestLibrary()
  const makeView = (id: string) => ({ id, name: id, query: 'tag:a' }) as FilteredView
  library.setPersistentState({
    filteredViews: { First: makeView('First'), Second: makeView('Second') },
    home: { views: ['First', 'Second'] },
  })
  render(<ConfigureHomeSheet />)
  // Rendered on its own, so that its container counts nothing but what the guard draws.
  const guard = render(<TouchGuard />).container
  const button = await screen.findByLabelText('Remove First')
  expect(guard.childElementCount).toBe(0)
  fireEvent.click(button)
  expect(guard.childElementCount).toBe(1)
  // First now has a button to add it, so the removal went through.
  await screen.findByLabelText('Add First')
})
