/*
 * Runs the tag operations against a test library that is started anew for each test, and looks at
 * the stored documents, the recent names, the toasts and the events sent. The first tests cover
 * one document, then come removal from all documents and the recent names. The renaming tests go
 * from the rewriting of a query to whole runs, two runs at once, and a run that is taken up again
 * from its note.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { MIN_TIMESTAMP } from '#/database/schemas/schemaFields'
import { mergeTags } from '#/documents/highlights/highlights'
import { addTagNamesToRecentlyUsedTags } from '#/documents/tags/recentlyUsedTags'
import {
  addTag,
  addTags,
  removeTag,
  removeTagFromAllDocs,
  renameTags,
  resumeRenamingTags,
  toggleTag,
} from '#/documents/tags/tags'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { renameTagInQuery } from '#/filters-compiler/tagNames'
import { partingNote } from '#/platform/partingNote'
import { globalState } from '#/store/state/globalState'
import { TAG_RENAMED_IN_VIEWS_EVENT_NAME } from '#/syncing/steeringEvents'

const tap = { userInteraction: 'tap' }

let library: TestLibrary
beforeEach(async () => {
  library = await startTestLibrary()
  await library.addDocuments({ id: 'doc' })
})

const tagNames = async (id = 'doc') =>
  Object.values((await library.getDocument(id))?.tags ?? {}).map(({ name }) => name)
const recentTags = () => globalState.getState().tagNamesUsedRecently

describe('tags of one document', () => {
  test('are added, removed and remembered', async () => {
    await addTags('doc', ['Old', ' New\n'], tap)
    expect(await tagNames()).toEqual(['Old', 'New'])
    expect(recentTags()).toEqual(['Old', 'New'])

    // Given in lower case although the tag is Old: removal goes by the lower-case key, so the
    // letters needn't match.
    await removeTag('doc', 'old', { ...tap, showToast: true, isUndoable: true })
    expect(await tagNames()).toEqual(['New'])
    await library.pressToastButton()
    // Undo has to bring the tag back, but its place among the others is left open.
    expect(await tagNames()).toEqual(expect.arrayContaining(['Old', 'New']))
  })

  // Plain objects inherit a member called constructor, so a merge that looks up keys without care
  // would take it for an existing tag.
  test('a name that every object knows is a tag like any other', async () => {
    await addTag('doc', 'Constructor', tap)
    const { tags } = (await library.getDocument('doc'))!
    expect(Object.keys(mergeTags([{}, tags]))).toEqual(['constructor'])
  })

  test('an invalid name is told, and none of the names is added', async () => {
    // The first name is valid, yet it must not be written: addTags checks all names before its
    // update.
    await addTags('doc', ['fine', 'b"ad'], tap)
    await addTag('doc', '', tap)
    // With several names the toast tells which one was refused; addTag has just one and leaves it
    // out.
    expect(library.toasts).toEqual([
      'Tag name cannot contain quotation mark (tag name: b"ad)',
      'Tag name cannot be empty',
    ])
    expect(library.sentEvents).toEqual([])
  })

  test('a toggle in other letters replaces the name instead of removing it', async () => {
    await toggleTag('doc', 'news', tap)
    // Presence is judged by exact letters, so News counts as absent and is added. It lands on the
    // same key, news, and thereby replaces the old form; only the third toggle finds News and
    // removes it.
    await toggleTag('doc', 'News', tap)
    expect(await tagNames()).toEqual(['News'])
    await toggleTag('doc', 'News', tap)
    expect(await tagNames()).toEqual([])
    await expect(toggleTag('missing', 'News', tap)).rejects.toThrow('Document does not exist')
  })
})

test('a tag leaves every document that has it, and comes back with Undo', async () => {
  const tag = (name: string) => ({ [name.toLowerCase()]: { name, created: MIN_TIMESTAMP } })
  await library.addDocuments(
    { id: 'a', tags: { ...tag('News'), ...tag('Old') } },
    { id: 'b', tags: tag('news') },
    { id: 'c', tags: tag('News of the day') },
  )
  const allTagNames = () => Promise.all(['a', 'b', 'c'].map(tagNames))
  // Returns before the documents have changed, so the test waits for the final toast.
  removeTagFromAllDocs({ tagName: 'News', options: tap })
  await vi.waitFor(() => expect(library.toasts).toEqual(['News tag removed']))
  // Document b loses its tag though it is spelt news, while c keeps a longer name that merely
  // begins with the same word.
  expect(await allTagNames()).toEqual([['Old'], [], ['News of the day']])
  await library.pressToastButton()
  expect((await allTagNames()).map(({ length }) => length)).toEqual([2, 1, 1])
})

test('recently used names move to the head, and invalid ones are passed over', async () => {
  await addTagNamesToRecentlyUsedTags(['a', 'b', 'c'], tap)
  // The invalid | is dropped, and b moves from the middle to the head without leaving a second b
  // behind.
  await addTagNamesToRecentlyUsedTags(['b', '|'], tap)
  expect(recentTags()).toEqual(['b', 'a', 'c'])
})

describe('renaming', () => {
  // A value is replaced whether bare or in quotation marks of several styles, and the new name is
  // always put in straight ones. Left alone are longer names such as new york, also without
  // quotes, text inside another field's quotes, and tag__contains, which asks for a part of a
  // name.
  test.each([
    ['tag:new', 'tag:"fresh"'],
    ['tag:"new" AND (in:later OR tag:new)', 'tag:"fresh" AND (in:later OR tag:"fresh")'],
    ['tag:news OR tag:"new york"', 'tag:news OR tag:"new york"'],
    ['tag:new york or tag:new Orleans', 'tag:new york or tag:new Orleans'],
    ['Tag:"New" NOT (tag__not:new )', 'Tag:"fresh" NOT (tag__not:"fresh" )'],
    ['tag:„new“ OR tag:«new» OR title:„new“', 'tag:"fresh" OR tag:"fresh" OR title:„new“'],
    ['title:"tag:new" and tag__contains:new', 'title:"tag:new" and tag__contains:new'],
  ])('in the query %s', (query, expected) => {
    expect(renameTagInQuery(query, 'new', 'fresh')).toBe(expected)
  })

  test('takes names literally', () => {
    // The + has a meaning in regular expressions and $& in replacement strings; both have to be
    // treated as plain text, and tag:cc must not match.
    expect(renameTagInQuery('tag:"c++" OR tag:cc', 'c++', '$& c')).toBe('tag:"$& c" OR tag:cc')
  })

  test('changes documents and saved views', async () => {
    library.setPersistentState({ filteredViews: { v: { id: 'v', name: 'v', query: 'tag:a' } } })
    // Sixty documents are more than one renaming batch of 50, so the run needs a second update.
    const ids = Array.from({ length: 60 }, (_, index) => `doc-${index}`)
    await library.addDocuments(
      ...ids.map((id) => ({ id, tags: { a: { name: 'a', created: MIN_TIMESTAMP } } })),
    )
    await renameTags({ prevTagNames: ['a'], newTagName: 'B', options: tap })
    expect(new Set((await Promise.all(ids.map(tagNames))).flat())).toEqual(new Set(['B']))
    // The document from the setup never had the old tag, so it must not get the new one.
    expect(await tagNames('doc')).toEqual([])
    expect(globalState.getState().persistent.filteredViews?.v?.query).toBe('tag:"B"')
    // The views and both batches of documents count as one action.
    expect(new Set(library.sentEvents.map(({ correlationId }) => correlationId)).size).toBe(1)
    // An app that ends meanwhile leaves documents that can be renamed again, but no view of a tag that is gone.
    expect(library.sentEvents[0]?.name).toBe(TAG_RENAMED_IN_VIEWS_EVENT_NAME)
  })

  test('once more, before all documents have the first new name', async () => {
    library.setPersistentState({ filteredViews: { v: { id: 'v', name: 'v', query: 'tag:a' } } })
    // At 50 a batch this makes three batches (50, 50 and 20), while the second renaming is called
    // before the first has changed anything.
    const ids = Array.from({ length: 120 }, (_, index) => `doc-${index}`)
    await library.addDocuments(
      ...ids.map((id) => ({ id, tags: { a: { name: 'a', created: MIN_TIMESTAMP } } })),
    )
    await Promise.all(
      ['B', 'C'].map((newTagName) => renameTags({ prevTagNames: ['a'], newTagName, options: tap })),
    )
    // The second call also names a, but is turned into a renaming of B to C that runs after the
    // first. Without that it would look for a, find none, and leave B everywhere.
    expect(new Set((await Promise.all(ids.map(tagNames))).flat())).toEqual(new Set(['C']))
    expect(globalState.getState().persistent.filteredViews?.v?.query).toBe('tag:"C"')
  })

  test('goes on at the next start if the app ends meanwhile, also with a second one', async () => {
    const tags = (name: string) => ({ [name]: { name, created: MIN_TIMESTAMP } })
    const note = partingNote('tagRenamings')
    const renamings = ['b', 'c'].map((newTagName) =>
      renameTags({ prevTagNames: ['a'], newTagName, options: tap }),
    )
    // Each call writes its entry before it first waits, so both are in the note by now: a to b,
    // and b to c.
    const left = note.read()
    await Promise.all(renamings)
    expect(note.read()).toBeNull()

    await library.addDocuments({ id: 'first', tags: tags('a') }, { id: 'second', tags: tags('b') })
    // Puts the note back as an app that ended midway would have left it. The first document then
    // goes from a to b to c; the second already has b and needs only the last step.
    note.write(left)
    await resumeRenamingTags()
    expect(await Promise.all(['first', 'second'].map(tagNames))).toEqual([['c'], ['c']])
    expect(note.read()).toBeNull()
    // Resuming happens without the user asking, so success is not announced.
    expect(library.toasts).toEqual([])
  })
})
