/*
 * Checks that outer spaces go along with the emoji, that naming one spares the others, and that
 * shouldRemoveAll: false leaves the text untouched.
 */
import { expect, test } from 'vitest'
import { removeEmojiFromString } from '#/lists/row/removeEmojiFromString'

test.each([
  [{ input: ' 🌊 Sea 🐟 ' }, 'Sea'],
  [{ input: '🌊 Sea 🐟', emojiToRemove: '🌊' }, 'Sea 🐟'],
  [{ input: ' 🌊 ', shouldRemoveAll: false }, ' 🌊 '],
])('%j gives "%s"', (options, text) => {
  expect(removeEmojiFromString(options)).toBe(text)
})
