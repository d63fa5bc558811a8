// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import { updateDocument } from '#/documents/updateDocument'
import {
  documentOmbrelNavigationState,
  setCurrentlyReadingDocumentAndId,
} from '#/reading/openDocumentState'
import { useCurrentDocument } from '#/reading/useCurrentDocument'
import { globalState } from '#/store/state/globalState'

test('a highlight opens its document, which then follows its changes', async () => {
  const library = await startTestLibrary()
  // The mark is linked from both ends, as a child of the article and by its own parent field.
  await library.addDocuments(
    { id: 'article', title: 'Old', children: ['mark'] },
    { id: 'mark', category: 'highlight', parent: 'article' },
  )
  const { result } = renderHook(useCurrentDocument)
  expect(result.current).toBeNull()

  // Only the highlight's id is given, so the article has to be found through its parent.
  await act(() => setCurrentlyReadingDocumentAndId(null, 'mark'))
  await waitFor(() => expect(result.current?.title).toBe('Old'))
  expect(documentOmbrelNavigationState.getState()).toMatchObject({
    currentlyReadingId: 'article',
    highlightIdToScrollTo: 'mark',
  })
  // The focus goes to the article as well, not to the highlight that was asked for.
  expect(globalState.getState().focusedDocumentId).toBe('article')

  // Nothing is opened again here: the new title can reach the hook only if it follows the stored
  // document rather than keeping the one it first found.
  await act(async () => {
    await updateDocument('article', (doc) => void (doc.title = 'New'), {
      eventName: 'renamed',
      userInteraction: null,
    })
  })
  await waitFor(() => expect(result.current?.title).toBe('New'))
})
