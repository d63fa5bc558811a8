/*
 * Parses strings of hexadecimal colours into the palettes that the scenes paint with, looked up by
 * name.
 */
import type { Colour, Palette } from './scenes'

/**
 * The cast hides the count from the type checker: a string must hold five colours, parted by
 * single spaces.
 */
const hex = (text: string) =>
  text.split(' ').map((colour): Colour => {
    const value = Number.parseInt(colour, 16)
    // 8fb8c9 becomes 143, 184, 201.
    return [value >> 16, (value >> 8) & 255, value & 255]
  }) as unknown as Palette

export const palettes = {
  dawn: hex('8fb8c9 f6d3b0 b98a8f 3d3a55 ffe9c2'),
  dusk: hex('2b2d5b e2805f 8c4a63 1e1a33 ffd08a'),
  mist: hex('cfdad6 eef0e8 8fa5a0 2f4a4a fbf7e6'),
  ember: hex('f3e3cf e9a35b c8502f 43201f f9d66b'),
  night: hex('16233f 35587d 24406a 0c1426 f4e7b8'),
  moss: hex('e6ead2 b7c489 6d8a4c 26392a e8b04b'),
  clay: hex('f4ece1 dcb79b b5694a 4b2f2a 2f6f73'),
  frost: hex('e3eef5 a9c9de 5b88ad 1f3552 f2a384'),
  plum: hex('efe2ea c79ab8 8a4f7d 35203f f0c05a'),
  ink: hex('f5f1e8 d9d2c3 8b8578 23211e d2452f'),
} satisfies Record<string, Palette>
