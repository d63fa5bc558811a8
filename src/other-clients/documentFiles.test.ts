/*
 * Takes one file name through three states, absent, empty and filled, and expects a yes only for
 * the last, because the check wants a size above zero.
 */
import { expect, test } from 'vitest'
import { getFilePath } from '#/foundations/documents/documentFiles'
import { checkIfFileExists } from '#/other-clients/documentFiles'
import { writeFileAsText } from '#/platform/files'

test('an empty file counts as none', async () => {
  expect(await checkIfFileExists(12, '.pdf')).toBe(false)
  await writeFileAsText(getFilePath(12, '.pdf'), '')
  expect(await checkIfFileExists(12, '.pdf')).toBe(false)
  await writeFileAsText(getFilePath(12, '.pdf'), '%PDF')
  expect(await checkIfFileExists(12, '.pdf')).toBe(true)
})
