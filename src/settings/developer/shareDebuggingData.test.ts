/*
 * Checks that text cut into pieces survives when each piece is encoded to bytes separately.
 */
import { expect, test, vi } from 'vitest'
import { cutIntoPieces } from '#/settings/developer/shareDebuggingData'

vi.mock('#/platform/share', () => ({}))

test.each([1, 2, 3, 4, 20])(
  'pieces of %i, each written by itself, are the whole text',
  (length) => {
    // Each umbrella takes two UTF-16 units, 10 in all here. Lengths 1 to 4 each have a plain cut
    // that would split one; 20 exceeds the text.
    const text = 'ab🌂c🌂🌂d'
    const written = [...cutIntoPieces(text, length)].map((piece) => Buffer.from(piece))
    expect(Buffer.concat(written).toString()).toBe(text)
  },
)
