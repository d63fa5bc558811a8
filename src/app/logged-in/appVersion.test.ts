/*
 * Pins down that versions compare number by number, so `2.10.0` beats `2.9.5`, and that differing
 * lengths count as unsupported.
 */
import { expect, test } from 'vitest'
import { isVersionSupported } from '#/app/logged-in/appVersion'

// In `2.beta.1` the middle part parses to NaN, which is neither smaller nor larger, so the last
// part decides: 1 against 0.
test.each([
  ['2.10.0', '2.9.5', true],
  ['2.9.5', '2.10.0', false],
  ['2.10.0', '2.10.0', true],
  ['2.10', '2.10.0', false],
  ['2.10.0-3', '2.10.0.3', true],
  ['3.0.0', '2.9.9', true],
  ['2.beta.1', '2.1.0', true],
])('version %s against the minimum %s: %s', (version, minimum, isSupported) => {
  expect(isVersionSupported(version, minimum)).toBe(isSupported)
})
