import { expect, test } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import { Category } from '#/foundations/documents/documentEnums'
import { deleteHighlightIfBare, saveHighlightNote } from '#/reading/panels/notes/saveHighlightNote'

test('quick saves leave one note, and a highlight with a note is kept', async () => {
  const library = await startTestLibrary()
  await library.addDocuments(
    { id: 'doc', children: ['noted', 'bare'] },
    { id: 'noted', category: Category.Highlight, parent: 'doc', content: 'a' },
    { id: 'bare', category: Category.Highlight, parent: 'doc', content: 'b' },
  )
  void saveHighlightNote('noted', 'first')
  void saveHighlightNote('noted', 'second')
  await Promise.all([deleteHighlightIfBare('noted'), deleteHighlightIfBare('bare')])

  const [noteId, ...otherNoteIds] = (await library.getDocument('noted'))?.children ?? []
  expect(otherNoteIds).toEqual([])
  expect((await library.getDocument(noteId!))?.content).toBe('second')
  expect(await library.getDocument('bare')).toBeNull()
})
