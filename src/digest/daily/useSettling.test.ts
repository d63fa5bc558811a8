// @vitest-environment happy-dom
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useSettling } from '#/digest/daily/useSettling'
import { startTestLibrary } from '#/documents/testLibrary'
import { SubMenu } from '#/foundations/screenEnums'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'

// Unmounts the rendered hook.
afterEach(cleanup)

test('a page gets the focus as it comes to rest, unless a sheet is open by then', async () => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'a' }, { id: 'b' }, { id: 'c' })
  const isSeen = async (id: string) => Boolean((await library.getDocument(id))?.firstOpenedAt)
  const { result } = renderHook(() =>
    useSettling({ entries: ['a', 'b', 'c'], places: [0, 2, 3, 4] }),
  )
  // Page 1 holds b, which stands at place 2 because the document at place 1 is left out. The
  // stored progress must be that place, not the page.
  result.current(1)
  await waitFor(() => expect(globalState.getState().focusedDocumentId).toBe('b'))

  expect(globalState.getState().persistent.dailyDigestProgress?.currentIndex).toBe(2)

  result.current(2)
  // Opened within the delay before the focus would move to c.
  await setMobileSubmenuOpen(SubMenu.Tags, true)
  // Once b is marked as opened, the delayed step has run, so the focus still being on b is no
  // matter of timing.
  await waitFor(async () => expect(await isSeen('b')).toBe(true))
  expect(globalState.getState().focusedDocumentId).toBe('b')
})
