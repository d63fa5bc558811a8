/*
 * Pins down that only a named branch other than `master` is a preview.
 */
import { expect, test } from 'vitest'
import { isPreviewBranch } from '#/foundations/build/environmentFlags'

test('the main branch is no preview', () => {
  expect(['master', 'new-look', undefined].map(isPreviewBranch)).toEqual([false, true, false])
})
