// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { useMemo } from 'react'
import { expect, test } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import {
  appendToHighlightNote,
  useHighlightNoteTextsMap,
  useHighlightsMap,
} from '#/other-clients/highlights'

test('a text is added to a note under a line, and starts one, and screens see it', async () => {
  const library = await startTestLibrary()
  await library.addDocuments(
    { id: 'doc', children: ['h'] },
    { id: 'h', category: 'highlight', parent: 'doc', offset: 9 },
  )
  // The first call finds no note and creates one; the second extends it. Both texts are trimmed,
  // so the blank lines in the result come from the separator alone.
  await appendToHighlightNote('h', ' A ', { userInteraction: 'tap' })
  await appendToHighlightNote('h', ' B ', { userInteraction: 'tap' })
  const { result } = renderHook(() => {
    const highlights = useHighlightsMap('doc')
    // Kept between renders, because `useHighlightNoteTextsMap` memoizes by the identity of the
    // list and would otherwise work out its ids anew each time.
    const list = useMemo(() => Object.values(highlights), [highlights])
    return [highlights['h']?.offset, useHighlightNoteTextsMap(list)]
  })
  await waitFor(() => expect(result.current).toEqual([9, { h: 'A\n\n---\n\nB' }]))
})
