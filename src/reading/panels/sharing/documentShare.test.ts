/*
 * Runs enabling and disabling against a test library with two documents, one from a publisher who
 * refuses and one from elsewhere, and reads the stored `sharedAt` after each step.
 */
import { expect, test } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import { disableDocumentShare, enableDocumentShare } from '#/reading/panels/sharing/documentShare'

test('a publisher who refuses keeps the document without a public page', async () => {
  const library = await startTestLibrary()
  await library.addDocuments(
    { id: 'refused', url: 'https://www.dailyledger.example/1' },
    { id: 'free', url: 'https://free.example/1' },
  )
  const share = (docId: string) => enableDocumentShare({ docId, userInteraction: 'click' })

  expect(await share('refused')).toBe(false)
  expect((await library.getDocument('refused'))?.sharedAt).toBeUndefined()
  expect(library.toasts).toEqual([expect.stringContaining('requested it not be shared')])

  expect(await share('free')).toBe(true)
  const sharedAt = (await library.getDocument('free'))?.sharedAt
  expect(sharedAt).toBeGreaterThan(0)
  // A document that is already shared answers true before anything is written, so the first time
  // stays.
  expect(await share('free')).toBe(true)
  expect((await library.getDocument('free'))?.sharedAt).toBe(sharedAt)

  await disableDocumentShare({ docId: 'free', userInteraction: 'click' })
  // Disabling leaves null, unlike the refused document, which never got a value.
  expect((await library.getDocument('free'))?.sharedAt).toBeNull()
})
