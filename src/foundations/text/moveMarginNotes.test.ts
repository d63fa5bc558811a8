/*
 * Lays out pages as pieces in the order in which they are drawn, and compares what moveMarginNotes
 * makes of them as one string. In the first table a note interrupts a sentence and has to move
 * behind its paragraph, or before one that is cut off by the end of the page. In the second, list
 * letters and table cells must keep their places.
 */
import { expect, test } from 'vitest'
import { moveMarginNotes } from './moveMarginNotes'

type Piece = [left: number, bottom: number, width: number, str: string, size?: number]

/**
 * The size fills both scales of the matrix, so it is also the height of the letters. The zero
 * beside it says that the text isn't turned; turned text would come back unchanged. A "|" shows
 * the end of a line.
 */
const read = (pieces: Piece[]): string =>
  moveMarginNotes(
    pieces.map(([left, bottom, width, str, size = 10]) => ({
      str,
      dir: 'ltr',
      transform: [size, 0, 0, size, left, bottom],
      width,
      hasEOL: false,
    })),
  )
    .map(({ str, hasEOL }) => (hasEOL ? `${str.trimEnd()}|` : str))
    .join('')

/**
 * Both lines run from 100 to 400, the edges of the column, so a note at 410 is outside. The step
 * of 24 exceeds 2.2 heights of 10 and parts two paragraphs.
 */
const BEFORE: Piece[] = [
  [100, 760, 300, 'The lamp of Tallow was lit each night. '],
  [100, 736, 300, 'Its keeper wrote down what he saw from '],
]
/**
 * The first ends with a comma: alone, it leaves the paragraph cut off.
 */
const AFTER: Piece[] = [
  [100, 712, 300, 'the weather and the tides of each day, '],
  [100, 700, 150, 'for forty years.'],
  [100, 676, 150, 'The town has it now.'],
]

// biome-ignore format: a table
test.each<[string, Piece[], string]>([
  ['follows the paragraph within which it is drawn', [
    ...BEFORE, [410, 736, 40, 'See '], [410, 724, 40, 'box 12.'], [100, 724, 300, 'his window, with all of its ships and '], ...AFTER,
  ], 'The lamp of Tallow was lit each night. Its keeper wrote down what he saw from|his window, with all of its ships and the weather and the tides of each day, for forty years.|See|box 12.|The town has it now.'],
  ['leaves the words around it apart', [
    ...BEFORE, [100, 724, 50, 'his window,'], [60, 724, 30, 'Ships'], [153, 724, 247, 'with all of its ships and '], ...AFTER,
  ], 'The lamp of Tallow was lit each night. Its keeper wrote down what he saw from his window, with all of its ships and the weather and the tides of each day, for forty years.|Ships|The town has it now.'],
  ['follows it from close by, before a name, and on a page with a large title', [
    [100, 800, 120, 'Chapter 2', 21], ...BEFORE, [400, 736, 7, ' '], [407, 736, 40, 'See ', 9], [407, 725, 40, 'box 12.', 9], [100, 724, 300, 'Tallow, with all of its ships and '], ...AFTER,
  ], 'Chapter 2The lamp of Tallow was lit each night. Its keeper wrote down what he saw from|Tallow, with all of its ships and the weather and the tides of each day, for forty years.|See|box 12.|The town has it now.'],
  ['comes before a paragraph that goes on over the end of the page', [
    ...BEFORE, [410, 736, 40, 'See box 12.'], [100, 724, 300, 'his window, with all of its ships and '], AFTER[0]!,
  ], 'The lamp of Tallow was lit each night. See box 12.|Its keeper wrote down what he saw from|his window, with all of its ships and the weather and the tides of each day,|'],
])('a note in the margin %s', (_, pieces, text) => expect(read(pieces)).toBe(text))

// biome-ignore format: a table
test.each<[string, Piece[]]>([
  ['the letters of a list', [...BEFORE, [80, 724, 8, '(a)'], [100, 724, 300, 'his window, with all of its ships and '], ...AFTER]],
  ['the cells of a table', [...BEFORE, ...AFTER].flatMap(([left, bottom, , str]) => [[left, bottom, 300, `and ${str}`], [420, bottom, 40, 'Tallow']])],
])('%s stay where they are', (_, pieces) =>
  expect(read(pieces)).toBe(pieces.map(([, , , str]) => str).join('')),
)
