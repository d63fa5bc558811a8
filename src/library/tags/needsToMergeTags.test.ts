/*
 * Checks that a tag counts as taken whatever the locale of the device.
 */
import { expect, test, vi } from 'vitest'
import type { GlobalTag } from '#/foundations/documents/documentTypes'
import { needsToMergeTags } from '#/library/tags/needsToMergeTags'

test('on a phone in Turkish, too, a name is taken that differs only in its case', () => {
  vi.spyOn(String.prototype, 'toLocaleLowerCase').mockImplementation(function (this: string) {
    return this.replaceAll('I', 'ı').toLowerCase()
  })
  const globalTagsObject = { italy: {} as GlobalTag }
  expect(needsToMergeTags({ globalTagsObject, prevTagName: 'Rome', newTagName: 'ITALY' })).toBe(
    true,
  )
})
