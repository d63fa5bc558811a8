/*
 * Pins down that the limit counts UTF-16 units, cuts fall at a space and half an emoji goes.
 */
import { expect, test } from 'vitest'
import { shorten } from './shorten'

test.each([
  ['The tide comes.', 15, 'The tide comes.'],
  ['The tide comes in.', 15, 'The tide…'],
  ['The tide comes 🌊🌊', 18, 'The tide comes…'],
  ['潮が来る🌊🌊', 6, '潮が来る…'],
])('%j in %i characters is %j', (text, longest, shortened) => {
  expect(shorten(text, longest)).toBe(shortened)
})
