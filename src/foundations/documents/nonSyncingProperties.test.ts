/*
 * Runs one record through the removal twice, as an article and as a highlight; each call gets a
 * fresh spread because the function deletes keys from the object it is given.
 */
import { expect, test } from 'vitest'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'

test("a saved item's content stays on the device, a highlight's is the user's own text", () => {
  const record = { id: '1', content: 'text', localOnly: undefined, selected: true, tts: {} }
  expect(removeNonSyncingProperties({ ...record, category: 'article' })).toEqual({
    id: '1',
    category: 'article',
    selected: true,
  })
  expect(removeNonSyncingProperties({ ...record, category: 'highlight' })).toEqual({
    id: '1',
    category: 'highlight',
    content: 'text',
    tts: {},
  })
})
