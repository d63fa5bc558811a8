/*
 * Checks the two independent ways to count as iOS: the system's name, or an Apple phone or tablet.
 */
import { expect, test } from 'vitest'
import { isIOSDevice } from '#/foundations/build/userAgent'

// "ipados" doesn't contain "ios", so the name alone fails.
test.each([
  ['iPadOS', 'unknown', 'unknown', false],
  ['IOS', 'unknown', 'unknown', true],
  ['unknown', 'tablet', 'Apple', true],
  ['Mac OS', 'unknown', 'Apple', false],
])('%s on a %s by %s', (osName, type, vendor, isIOS) => {
  expect(isIOSDevice(osName, { type, vendor })).toBe(isIOS)
})
