/*
 * Checks the rules for tag names and the changes to the tags of a plain document object, without a
 * database. The document made here has one generated tag with time 1, so a replaced entry can be
 * told from a kept one.
 */
import { describe, expect, test } from 'vitest'
import {
  addTagToDocObject,
  asArray,
  hasTag,
  removeTagFromDocObject,
} from '#/documents/tags/tagRecords'
import type { Document } from '#/foundations/documents/documentTypes'
import { cleanAndValidateTagName } from '#/foundations/documents/tagNames'

const createDocument = (): Document => ({
  id: 'doc',
  category: 'article',
  saved_at: 1,
  tags: { news: { name: 'news', created: 1, type: 'generated' } },
})

describe('cleanAndValidateTagName', () => {
  test.each([
    ['|a', 'Tag name cannot start with |'],
    ['a"b', 'Tag name cannot contain quotation mark'],
    ['“a”', 'Tag name cannot contain quotation mark'],
    ['a]b', 'Tag name cannot contain square brackets'],
    ['a\\b', 'Tag name cannot contain a backlash'],
    [' __PROTO__', 'Tag name cannot be __proto__'],
    [' \n', 'Tag name cannot be empty'],
  ])('refuses %j', (name, message) => {
    expect(cleanAndValidateTagName(name).validationError?.message).toBe(message)
  })

  // The leading space hides the | from the check of the typed name. Cleaning then strips the outer
  // spaces and the line breaks, which leaves |Read.
  test('looks at the name as typed, then cleans it', () => {
    expect(cleanAndValidateTagName(' |Re\nad\r ')).toEqual({ cleanTagName: '|Read' })
  })
})

describe('the tags of a document', () => {
  test('names that differ in case share one key, and the last one wins', () => {
    const doc = createDocument()
    addTagToDocObject(doc, ' News\n')
    expect(doc.tags).toEqual({
      news: { name: 'News', created: expect.any(Number), type: 'manual' },
    })
    // The fixture's time is 1, so a greater one proves that the entry was made anew.
    expect(doc.tags!.news!.created).toBeGreaterThan(1)
    // The key is still news, but hasTag compares the stored name, which is now News.
    expect(hasTag(doc.tags, 'news')).toBe(false)

    removeTagFromDocObject(doc, 'NEWS')
    expect(doc.tags).toEqual({})
  })

  test('a tag that is there already keeps its time and type', () => {
    const doc = createDocument()
    addTagToDocObject(doc, 'news')
    expect(doc).toEqual(createDocument())
  })
})

test.each([
  [
    ['a', 'b'],
    ['a', 'b'],
  ],
  [{ x: 'a', y: 'b' }, ['a', 'b']],
  ['a', ['a']],
])('%j as a list', (value, list) => {
  expect(asArray<unknown>(value)).toEqual(list)
})
