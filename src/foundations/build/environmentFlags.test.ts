import { expect, test } from 'vitest'
import { isIOSDevice, isPreviewBranch } from '#/foundations/build/environmentFlags'

test.each([
  ['iPadOS', 'unknown', 'unknown', false],
  ['IOS', 'unknown', 'unknown', true],
  ['unknown', 'tablet', 'Apple', true],
  ['Mac OS', 'unknown', 'Apple', false],
])('%s on a %s by %s', (osName, type, vendor, isIOS) => {
  expect(isIOSDevice(osName, { type, vendor })).toBe(isIOS)
})

test('the main branch is no preview', () => {
  expect(['master', 'new-look', undefined].map(isPreviewBranch)).toEqual([false, true, false])
})
