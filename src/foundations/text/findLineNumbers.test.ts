import { range } from 'lodash-es'
import { expect, test } from 'vitest'
import { findLineNumbers } from './findLineNumbers'

const place = (text: string, left: number, width: number, bottom: number) => ({
  ...{ text, left, width, bottom, height: 10 },
  isRightToLeft: false,
})
const ROWS = range(12)
const count = (row: number) => `${row + 1}`

// biome-ignore format: a table
test.each<[string, (row: number) => string, string, (row: number) => number, number]>([
  ['each line', (row) => `${row + 40}`, 'some words', () => 300, 12],
  ['each fifth line', (row) => `${row * 5}`, 'The boats come home', () => 300, 12],
  ['the rows of a table', count, 'some words', () => 90, 0],
  ['questions', count, 'Which port is it?', () => 300, 0],
  ['days', count, 'Market on the quay', () => 300, 0],
  ['things in small letters', count, 'market on the quay', (row) => 120 + ((row * 70) % 180), 0],
  ['rules in Japanese', count, '港で泳いではいけません。', () => 300, 0],
  ['no lines', (row) => `${1900 + row * row}`, 'some words', () => 300, 0],
])('the numbers in the margin count %s', (_, write, text, getWidth, found) => {
  const title = place('A long title over all of the page', 10, 330, 500)
  const lines = ROWS.flatMap((row) => [
    place(text, 40, getWidth(row), 400 - row * 20),
    place(write(row), 20 - write(row).length * 5, write(row).length * 5, 400 - row * 20),
  ])
  expect(findLineNumbers([title, ...lines]).size).toBe(found)
})

test('the lines of two columns are counted where each begins', () => {
  const pieces = ROWS.flatMap((row) => [
    place('some words', 40, 200, 400 - row * 20),
    place(count(row), 20, 5, 400 - row * 20),
    ...(row < 5 ? [place('others', 250, 200, 400 - row * 20)] : []),
  ])
  expect(findLineNumbers(pieces).size).toBe(12)
})
