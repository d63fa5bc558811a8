// @vitest-environment happy-dom
import { cleanup, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { addTag } from '#/documents/tags/tags'
import { startTestLibrary } from '#/documents/testLibrary'
import { useFilteredTagItems } from '#/reading/panels/tags/useFilteredTagItems'
import { useGlobalTagsAsArray } from '#/store/lists/libraryHooks'

afterEach(cleanup)

/**
 * The hook returns an array of elements, so it can serve as a component; rerendering it with other
 * props plays a search, a closing or an opening.
 */
const Picker = ({ isShown = true, filterValue = '' }) =>
  useFilteredTagItems({ docId: 'doc', filterValue, isShown })

test('rows keep their places under the finger until the next search or opening', async () => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'doc' }, { id: 'other' })
  for (const [id, name] of [
    ['doc', 'history'],
    ['doc', 'Maps'],
    ['other', 'attention'],
    ['other', 'quotes'],
  ] as const) {
    await addTag(id, name, { userInteraction: null })
  }
  // The picker doesn't sort anew when the account's tags change, so all four have to be counted
  // before it is rendered.
  const countedTags = renderHook(() => useGlobalTagsAsArray()[0])
  await waitFor(() => expect(countedTags.result.current).toHaveLength(4))
  // Text and tick in one string let a single comparison cover both order and state.
  const rows = () =>
    screen
      .queryAllByRole('checkbox')
      .map((row) => `${row.textContent} ${row.getAttribute('aria-checked')}`)
  const press = (name: string) => fireEvent.click(screen.getByText(name))
  const { rerender } = render(<Picker />)
  await waitFor(() =>
    expect(rows()).toEqual(['history true', 'Maps true', 'attention false', 'quotes false']),
  )

  // The top tags were taken at opening, so 'quotes' is ticked in its place, and 'history' below
  // keeps the first row though it is taken off.
  press('quotes')
  await waitFor(() =>
    expect(rows()).toEqual(['history true', 'Maps true', 'attention false', 'quotes true']),
  )
  press('history')
  await waitFor(() =>
    expect(rows()).toEqual(['history false', 'Maps true', 'attention false', 'quotes true']),
  )

  // A press during a search adds the name to the top tags, which keeps it in the list when the
  // filter is emptied.
  rerender(<Picker filterValue="new one" />)
  press('new one')
  rerender(<Picker />)
  await waitFor(() => expect(rows()[0]).toBe('new one true'))

  // Closing drops the top tags and opening takes them from the document again: 'quotes' is now
  // among them, 'history' no longer.
  rerender(<Picker isShown={false} />)
  rerender(<Picker />)
  await waitFor(() =>
    expect(rows().slice(0, 3)).toEqual(['new one true', 'quotes true', 'Maps true']),
  )
})

test('a tag that another document spells otherwise is ticked, and taken off by one press', async () => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'doc' }, { id: 'other' })
  await addTag('doc', 'recipes', { userInteraction: null })
  await addTag('other', 'Recipes', { userInteraction: null })
  const countedTags = renderHook(() => useGlobalTagsAsArray()[0])
  // Both spellings share one id, so the account counts a single tag, here under the other
  // document's spelling.
  await waitFor(() =>
    expect(countedTags.result.current).toMatchObject([{ name: 'Recipes', totalCount: 2 }]),
  )
  render(<Picker />)
  // The tick is found by id; comparing names would leave 'Recipes' unticked, and a press would add
  // instead of remove.
  const row = await screen.findByRole('checkbox', { name: /recipes/i, checked: true })
  fireEvent.click(row)
  await waitFor(async () => expect((await library.getDocument('doc'))?.tags).toEqual({}))
})
