import { range } from 'lodash-es'
import { expect, test } from 'vitest'
import { findLineNumbers } from './findLineNumbers'

const place = (text: string, left: number, width: number, bottom: number) => ({
  ...{ text, left, width, bottom, height: 10 },
  isRightToLeft: false,
})
const ROWS = range(12)

test.each([
  ['each line', (row: number) => `${row + 40}`, 300, 12],
  ['each fifth line', (row: number) => `${row * 5}`, 300, 12],
  ['the rows of a table', (row: number) => `${row + 1}`, 90, 0],
  ['no lines', (row: number) => `${1900 + row * row}`, 300, 0],
])('the numbers in the margin count %s', (_, write, width, count) => {
  const title = place('A long title over all of the page', 10, 330, 500)
  const lines = ROWS.flatMap((row) => [
    place('some words', 40, width, 400 - row * 20),
    place(write(row), 20 - write(row).length * 5, write(row).length * 5, 400 - row * 20),
  ])
  expect(findLineNumbers([title, ...lines]).size).toBe(count)
})
