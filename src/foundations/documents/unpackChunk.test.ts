/*
 * Feeds `unpackChunk` one plain text chunk with a few fields swapped per case, to pin which types
 * come out as text, as bytes or not at all. Enciphered chunks follow, without a password and with
 * a wrong one.
 */
import { expect, test, vi } from 'vitest'
import type { DocumentChunk } from '#/foundations/documents/documentTypes'
import { unpackChunk } from '#/foundations/documents/unpackChunk'

/**
 * `btoa` takes one character per byte, so the é is spelled as its two UTF-8 bytes. The text
 * expected below therefore proves that the bytes are decoded as UTF-8.
 */
const chunk: DocumentChunk = {
  id: '7',
  internal_id: 'ch1',
  type: 'DOCUMENT',
  filename: 'ch1.xhtml',
  data: btoa('<p>caf\xc3\xa9</p>'),
  is_encrypted: false,
  html_child_node_count: 1,
  word_count: 1,
}

test.each<[Partial<DocumentChunk>, unknown]>([
  [{}, { type: 'DOCUMENT', id: 'ch1', text: '<p>café</p>' }],
  [
    { type: 'STYLE', data: '' },
    { type: 'STYLE', id: 'ch1', text: '' },
  ],
  [
    { type: 'IMAGE', data: btoa('\xff\x00') },
    { type: 'IMAGE', id: 'ch1', data: Uint8Array.of(255, 0) },
  ],
  [{ type: 'GAME' as never }, undefined],
])('%j', async (fields, unpacked) => {
  expect(await unpackChunk({ ...chunk, ...fields }, vi.fn())).toEqual(unpacked)
})

test('an enciphered chunk is never taken for text, and no report holds its content', async () => {
  const captureMessage = vi.fn()
  const enciphered = { ...chunk, is_encrypted: true }
  expect(await unpackChunk(enciphered, captureMessage)).toBe(undefined)
  expect(captureMessage).toHaveBeenCalledOnce()
  expect(JSON.stringify(captureMessage.mock.lastCall)).not.toContain(chunk.data)
  // This password decodes to 4 bytes where the cipher needs a 32-byte key, so the call rejects
  // instead of giving undefined.
  await expect(unpackChunk({ ...enciphered, password: 'secret' }, captureMessage)).rejects.toThrow()
})
