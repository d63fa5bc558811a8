/*
 * Runs the object from `makeFormPart` through Expo's own form encoder and compares the multipart
 * body that comes out. The file system is mocked, so the bytes of a part are made from its address
 * and show which file was read.
 */
import { convertFormDataAsync } from 'expo/src/winter/fetch/convertFormData'
import { expect, test, vi } from 'vitest'
import { makeFormPart } from '#/platform/files/formPart'

vi.mock('expo-file-system', () => ({
  File: class {
    constructor(private readonly uri: string) {}
    bytes = async () => new TextEncoder().encode(`content of ${this.uri}`)
  },
}))

test("the phone's HTTP client sends a local file with its name and type", async () => {
  const part = makeFormPart('file:///list.csv', { name: 'list.csv', type: 'text/csv' })
  // Node's own forms refuse what the phone's take.
  const form = { entries: () => [['file', part]] } as unknown as FormData
  const { body } = await convertFormDataAsync(form, 'edge')
  // Split at the line breaks, the empty text in the middle is the blank line between headers and
  // content, and the last one shows that the body ends with a line break.
  expect(new TextDecoder().decode(body).split('\r\n')).toEqual([
    '--edge',
    'content-disposition: form-data; name="file"; filename="list.csv"',
    'content-type: text/csv',
    '',
    'content of file:///list.csv',
    '--edge--',
    '',
  ])
})
