// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import type { Document } from '#/foundations/documents/documentTypes'
import { createInitialTransientDocumentData } from '#/foundations/documents/transientDocumentData'
import { useTableOfContentsManager } from '#/reading/page/tableOfContents'
import { startTestPage } from '#/reading/page/testPage'
import { globalState } from '#/store/state/globalState'

/**
 * The id and the file name differ on purpose: the entry's id in the result shows which of the two
 * was used.
 */
const toc = [{ title: 'One', level: 1, id: 'one', href: 'one.xhtml' }]
const book = {
  id: 'book',
  category: 'epub',
  source_specific_data: { epub: { toc } },
} as unknown as Document

/**
 * Reads the state anew on each call, which lets `waitFor` repeat it until the effects have
 * written.
 */
const getEntryIds = () => globalState.getState().mobileDocumentTableOfContents.map(({ id }) => id)

// Vitest treats a function returned from this hook as a cleanup, so `void` drops whatever the
// start resolves to.
beforeEach(async () => void (await startTestLibrary()))

/**
 * Parsing has succeeded and chunking is on in both tests. Only the manifest differs: without one
 * the book is shown whole, with one, even an empty one, in chunks.
 */
function setBookContent(manifest?: object): void {
  const transientData = createInitialTransientDocumentData({ contentParsingStatus: 'success' })
  globalState.setState({
    persistent: { ...globalState.getState().persistent, isChunkingEnabled: true },
    transientDocumentsData: { book: { ...transientData, manifest } as typeof transientData },
  })
}

test('headings come from the page, for a book from the book, and go with the document', async () => {
  const page = startTestPage({})
  const { rerender } = renderHook(({ doc }) => useTableOfContentsManager(doc), {
    initialProps: { doc: { id: 'article', category: 'article' } as Document },
  })
  // A call may come in while the document is loading.
  act(() => globalState.setState({ mobileAppState: 'inactive' }))
  const entry = { id: 'h__0', headingDisplay: 'Heading', headingLevel: 1 }
  await act(() => page.tell('table_of_contents', { tableOfContentsData: [entry] }))
  expect(getEntryIds()).toEqual(['h__0'])

  // The content state has to be there for the book's chapters to appear, since the hook waits
  // until it knows whether the book is chunked.
  setBookContent()
  rerender({ doc: book })
  await waitFor(() => expect(getEntryIds()).toEqual(['one']))

  // This article reports no headings of its own. An empty list therefore shows that neither the
  // book's chapter nor the first article's `h__0` is left over.
  rerender({ doc: { id: 'other', category: 'article' } as Document })
  await waitFor(() => expect(getEntryIds()).toEqual([]))
})

test('a book in chunks names its chapters by their files', async () => {
  startTestPage({})
  // The empty manifest makes the book chunked, so the entry is named `one.xhtml` and not `one`.
  setBookContent({})
  renderHook(() => useTableOfContentsManager(book))
  await waitFor(() => expect(getEntryIds()).toEqual(['one.xhtml']))
})
