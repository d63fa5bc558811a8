/*
 * Pins the order of choice: a button styled "cancel" wins even though it has an onPress, else one
 * without onPress, else none.
 */
import { expect, test } from 'vitest'
import { findWayOut } from './findWayOut'

const onPress = () => {}

test.each([
  ['a notice', [{ text: 'OK' }], 'OK'],
  [
    'a question',
    [
      { text: 'Delete', onPress },
      { text: 'Cancel', style: 'cancel', onPress },
    ],
    'Cancel',
  ],
  ['an offer', [{ text: 'Switch voice', onPress }, { text: 'Ok' }], 'Ok'],
  ['what must be answered', [{ text: 'Try again', onPress }], undefined],
] as const)('the way out of %s', (_, buttons, text) => {
  expect(findWayOut([...buttons])?.text).toBe(text)
})
