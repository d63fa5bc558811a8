/*
 * Checks how a device is recognised by its system name or its maker, and what the platform line
 * says when nothing is known.
 */
import { expect, test } from 'vitest'
import { getPlatformInfo, isIOSDevice } from '#/other-clients/environment'

// "iPadOS" does not contain "ios", so the first row fails for want of a maker; the third passes by
// its type and maker alone.
test.each([
  ['iPadOS', 'unknown', 'unknown', false],
  ['IOS', 'unknown', 'unknown', true],
  ['unknown', 'tablet', 'Apple', true],
  ['Mac OS', 'unknown', 'Apple', false],
])('%s on a %s by %s', (osName, type, vendor, isIOS) => {
  expect(isIOSDevice(osName, { type, vendor })).toBe(isIOS)
})

test('a platform that tells nothing of itself is described all the same', () => {
  const line = 'unknown unknown on unknown unknown (device: unknown unknown unknown)'
  expect(getPlatformInfo()).toBe(line)
})
