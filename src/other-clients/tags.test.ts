/*
 * Follows tags through a test library: adding them to one document or a whole list, removing them,
 * and undoing a removal. Two further tests need no library calls of their own and check how tags
 * are converted and how names are compared.
 */
import { beforeEach, expect, test } from 'vitest'
import { addTags } from '#/documents/tags/tags'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import {
  addTagToAllDocsInList,
  convertDocumentTagToGlobalTag,
  convertGlobalTagToDocumentTag,
  keepTagNamesThatDontExist,
  removeTags,
  removeTagsFromAllDocs,
} from '#/other-clients/tags'

const tap = { userInteraction: 'tap' }

let library: TestLibrary

beforeEach(async () => {
  library = await startTestLibrary()
  await library.addDocuments({ id: 'doc' })
})

/**
 * A document that is missing or has no tags gives an empty list.
 */
const tagNames = async (id = 'doc') =>
  Object.values((await library.getDocument(id))?.tags ?? {}).map(({ name }) => name)

test('several tags leave a document, then all documents, and come back with Undo', async () => {
  // 'missing' matches no document, and 'c' is left out of the query, so it must stay without tags
  // throughout.
  const listQuery = { selector: { id: { $in: ['doc', 'b', 'missing'] } } }
  await library.addDocuments({ id: 'b' }, { id: 'c' })
  await addTags('doc', ['Old', 'New', 'Constructor'], tap)
  const allTagNames = () => Promise.all(['doc', 'b', 'c'].map(tagNames))

  // The spaces and line break are cleaned away, giving 'News'. The '|' in the next call is refused
  // with a toast and adds nothing.
  await addTagToAllDocsInList({ listQuery, tagName: ' News\n', options: tap })
  await addTagToAllDocsInList({ listQuery, tagName: '|', options: tap })
  expect(await allTagNames()).toEqual([['Old', 'New', 'Constructor', 'News'], ['News'], []])

  // Lower-case names remove 'Old' and 'New', and the unknown 'none' is passed over.
  await removeTags('doc', ['old', 'new', 'none'], { ...tap, showToast: true, isUndoable: true })
  await removeTagsFromAllDocs({ tagNames: ['news', 'constructor'] })
  await removeTagsFromAllDocs({ tagNames: [] })
  expect(await allTagNames()).toEqual([[], [], []])
  expect(library.toasts).toEqual([
    'News tag added',
    'Tag name cannot start with |',
    'Tags removed',
    '2 tags removed',
  ])
  // Takes back just the latest removal: 'Constructor' and 'News' return, while 'Old' and 'New'
  // stay gone.
  await library.pressToastButton()
  expect(await allTagNames()).toEqual([['Constructor', 'News'], ['News'], []])
})

test("a document's tag and the account's can stand for each other", () => {
  const tag = { name: 'News', created: 1_700_000_000_000, type: 'manual' } as const
  const globalTag = convertDocumentTagToGlobalTag(tag)
  expect(globalTag).toMatchObject({ id: 'news', totalCount: 0 })
  expect(convertGlobalTagToDocumentTag(globalTag, 'manual')).toEqual(tag)
  // Such a name throws by default, but with 'warn' a tag is still made from it.
  const odd = { ...tag, name: '|odd' }
  expect(() => convertDocumentTagToGlobalTag(odd)).toThrow('cannot start with |')
  expect(convertDocumentTagToGlobalTag(odd, 'warn')).toMatchObject({ id: '|odd' })
})

test('names that are new to a document are told by their letters', () => {
  const tags = { news: { name: 'news', created: 1, type: 'generated' } } as const
  // ' news ' is cleaned to the existing 'news' and drops out, while 'News' differs in case and is
  // new. 'constructor' must not be taken for a tag because plain objects inherit a property of
  // that name.
  const names = ['News', ' news ', 'art\n', 'constructor']
  expect(keepTagNamesThatDontExist(tags, names)).toEqual(['News', 'art', 'constructor'])
  expect(keepTagNamesThatDontExist(undefined, ['art'])).toEqual(['art'])
})
