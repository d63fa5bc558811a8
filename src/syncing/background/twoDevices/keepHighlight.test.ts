/*
 * Checks that a returning highlight brings back its own deleted note, but not one whose parent is
 * another highlight by now, though its list of children still names both.
 */
import { expect, test } from 'vitest'
import { keepHighlight } from '#/syncing/background/twoDevices/keepHighlight'
import { ServerState } from '#/syncing/background/twoDevices/ServerState'

test('a highlight comes back with the notes that went with it, not with one that was replaced elsewhere', () => {
  const make = (id: string, category: string, parent: string, children: string[] = []) =>
    ({ id, category, parent, children, content: id, deleted_at: 1 }) as never
  const highlight = make('highlight', 'highlight', 'document', ['note', 'moved note'])
  // The parent document is left out, so no operation lists the highlight there and the patch holds
  // revived records alone.
  const documents = {
    highlight,
    note: make('note', 'note', 'highlight'),
    'moved note': make('moved note', 'note', 'longer highlight'),
  }
  const patch = keepHighlight({ highlight, notes: [], tags: {} }, new ServerState({ documents }))
  expect(patch.map(({ path }) => path)).toEqual(['/documents/highlight', '/documents/note'])
})
