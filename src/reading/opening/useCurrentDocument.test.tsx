// @vitest-environment happy-dom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { useLayoutEffect } from 'react'
import { afterEach, expect, test } from 'vitest'
import { saveDocumentNote } from '#/documents/documentActions'
import { startTestLibrary } from '#/documents/testLibrary'
import { updateDocument } from '#/documents/updateDocument'
import {
  documentOmbrelNavigationState,
  setCurrentlyReadingDocumentAndId,
} from '#/reading/opening/openDocumentState'
import { useCurrentDocument } from '#/reading/opening/useCurrentDocument'
import { useFocusOnShownDocument } from '#/reading/opening/useFocusOnShownDocument'
import { usePartialDocument } from '#/store/documentHooks'
import { globalState } from '#/store/state/globalState'
import { setFocusedDocumentId } from '#/store/transientState'

// Runs useCurrentDocument and useFocusOnShownDocument against a test library, to check which
// document is open, how it follows stored changes and who holds the focus. The tests open a
// document by id alone, with null for the record, so the hook has to find the record itself.
// Results arrive later than the calls, hence the waiting. Unmounting after each test keeps its
// hooks from acting on the stores that the next one uses.
afterEach(cleanup)

test('a highlight opens its document, which then follows its changes', async () => {
  const library = await startTestLibrary()
  await library.addDocuments(
    { id: 'article', title: 'Old', children: ['mark'] },
    { id: 'mark', category: 'highlight', parent: 'article' },
  )
  const { result } = renderHook(() => {
    const doc = useCurrentDocument()
    useFocusOnShownDocument(doc?.id)
    return doc
  })
  expect(result.current).toBeNull()

  // The id of the highlight is given as the open one. It is then replaced by its parent 'article',
  // and 'mark' becomes the place to scroll to.
  await act(() => setCurrentlyReadingDocumentAndId(null, 'mark'))
  await waitFor(() => expect(result.current?.title).toBe('Old'))
  expect(documentOmbrelNavigationState.getState()).toMatchObject({
    currentlyReadingId: 'article',
    highlightIdToScrollTo: 'mark',
  })
  expect(globalState.getState().focusedDocumentId).toBe('article')

  await act(async () => {
    await updateDocument('article', (doc) => void (doc.title = 'New'), {
      eventName: 'renamed',
      userInteraction: null,
    })
  })
  await waitFor(() => expect(result.current?.title).toBe('New'))
})

test('the document that is seen keeps the focus; one that is covered or closed does not take it', async () => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'open' }, { id: 'other' })
  const getFocusedId = () => globalState.getState().focusedDocumentId
  const focus = (id: string | null) => setFocusedDocumentId(id, { userInteraction: null })
  const { result, rerender } = renderHook(
    (isSeen: boolean) => {
      const doc = useCurrentDocument()
      // With undefined the hook has no document to hold the focus on, while useCurrentDocument
      // keeps following the open one, as when something covers the reading screen.
      useFocusOnShownDocument(isSeen ? doc?.id : undefined)
      return doc
    },
    { initialProps: true },
  )
  await act(() => setCurrentlyReadingDocumentAndId(null, 'open'))
  await waitFor(() => expect(getFocusedId()).toBe('open'))
  // As the undoing of a move does.
  await act(() => focus('other'))
  await waitFor(() => expect(getFocusedId()).toBe('open'))

  rerender(false)
  await act(() => focus('other'))
  // A change to the covered document renders the hooks anew, which must not pull the focus away
  // from 'other'.
  await act(() => saveDocumentNote('open', 'changed', { userInteraction: null }))
  // Waiting for the note proves that the change has arrived; checked earlier, the focus would say
  // nothing about it.
  await waitFor(() => expect(result.current?.notes).toBe('changed'))
  expect(getFocusedId()).toBe('other')

  rerender(true)
  await waitFor(() => expect(getFocusedId()).toBe('open'))
  // Both calls start before either is awaited, focus first, in the order that onSlideEnd uses. The
  // hook must not take the focus back for a document that is just closing.
  await act(() => Promise.all([focus(null), setCurrentlyReadingDocumentAndId(null, null)]))
  expect(getFocusedId()).toBeNull()
})

test('a document that is closed in the moment in which it changes stays closed', async () => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'open', title: 'Old' })
  const { result } = renderHook(() => {
    const doc = useCurrentDocument()
    // A second subscription to the same document, so that the test notices the new title by
    // itself.
    const [stored] = usePartialDocument('open', ['title'])
    // Layout effects run before passive ones, so the close comes in the very commit that brings
    // the title 'New'.
    useLayoutEffect(() => {
      if (stored?.title === 'New') void setCurrentlyReadingDocumentAndId(null, null)
    }, [stored])
    return doc
  })
  await act(() => setCurrentlyReadingDocumentAndId(null, 'open'))
  // The record must have been loaded first, or the null awaited below could be the one from before
  // it was found.
  await waitFor(() => expect(result.current?.title).toBe('Old'))
  await act(() =>
    updateDocument('open', (doc) => void (doc.title = 'New'), {
      eventName: 'renamed',
      userInteraction: null,
    }),
  )
  await waitFor(() => expect(result.current).toBeNull())
  // Were the changed record written back after the close, the id would be 'open' again.
  expect(documentOmbrelNavigationState.getState().currentlyReadingId).toBeNull()
})
