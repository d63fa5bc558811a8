/*
 * Runs highlight note saves and the removal of bare highlights against a test library. One test
 * goes through them in order, each step building on the note that the one before has left, so the
 * steps can't be moved or run alone.
 */
import { expect, test } from 'vitest'
import { getNoteFromHighlight } from '#/documents/stateGetters'
import { startTestLibrary } from '#/documents/testLibrary'
import { Category } from '#/foundations/documents/documentEnums'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { deleteHighlightIfBare, saveHighlightNote } from '#/reading/panels/notes/saveHighlightNote'

test('quick saves leave one note and lose no answer, and a highlight with a note is kept', async () => {
  const library = await startTestLibrary()
  await library.addDocuments(
    { id: 'doc', children: ['noted', 'bare'] },
    { id: 'noted', category: Category.Highlight, parent: 'doc', content: 'a' },
    { id: 'bare', category: Category.Highlight, parent: 'doc', content: 'b' },
  )
  // Neither save is awaited. The second has to wait for the first and find its note, or the
  // highlight would end up with two.
  void saveHighlightNote('noted', 'first', '')
  void saveHighlightNote('noted', 'second', 'first')
  // Queued behind the saves, the check for 'noted' finds a note and keeps the highlight; 'bare'
  // has neither note nor tags and goes.
  await Promise.all([deleteHighlightIfBare('noted'), deleteHighlightIfBare('bare')])

  const [noteId, ...otherNoteIds] = (await library.getDocument('noted'))?.children ?? []
  expect(otherNoteIds).toEqual([])
  expect((await library.getDocument(noteId!))?.content).toBe('second')
  expect(await library.getDocument('bare')).toBeNull()

  // The field hasn't yet shown the answer that has landed on top.
  await saveHighlightNote('noted', 'answer\n\nsecond', 'second')
  // The known text 'second' is still part of the record, so only that part is replaced and
  // 'answer' stays above it.
  await saveHighlightNote('noted', 'second and third', 'second')
  const readNote = async () =>
    getNoteFromHighlight((await library.getDocument('noted')) as Highlight)
  expect(await readNote()).toBe('answer\n\nsecond and third')

  // Nor what another device has made of the note.
  await saveHighlightNote('noted', 'theirs', 'answer\n\nsecond and third')
  // Here the known text is gone from the record, so both versions are kept with a rule between
  // them.
  await saveHighlightNote('noted', 'mine', 'answer\n\nsecond and third')
  expect(await readNote()).toBe('theirs\n\n---\n\nmine')
})
