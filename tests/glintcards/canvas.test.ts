/*
 * Draws highlights in a real browser and checks where the ink ends up, in the units of a picture
 * that is 500 wide. The page is served while the module loads, opened once, and shared by the
 * tests, which reach it through `call` alone. Each call draws on a canvas of its own, so the tests
 * don't depend on their order.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { commonplaceEntries } from '../../server/sample-library/texts/commonplaceEntries'
import { openBrowser } from '../chromium'
import { servePage } from '../servePage'
import type { CanvasPage } from './canvasPage'

const [SQUARE, PORTRAIT, LANDSCAPE] = [1, 0.8, 16 / 9]
const long = commonplaceEntries[0]!

const served = await servePage('glintcards/canvasPage.ts')
let page: Page
beforeAll(async () => {
  page = await (await openBrowser()).newPage()
  await page.goto(served.address)
})
afterAll(served.close)

/**
 * Name and arguments cross into the browser as serialized values, so no function or element can be
 * handed over. A promise of the page is awaited there, and its rejection rejects here, which the
 * last test relies on.
 */
const call = <Name extends keyof CanvasPage>(name: Name, ...args: Parameters<CanvasPage[Name]>) =>
  page.evaluate(([name, args]) => Reflect.get(window, 'canvasPage')[name](...args), [
    name,
    args,
  ] as [string, unknown[]]) as Promise<Awaited<ReturnType<CanvasPage[Name]>>>

test.each([
  ['one long word', 'Incomprehensibilities', SQUARE],
  ['an address', `See https://example.org/${'a1B2'.repeat(300)}`, PORTRAIT],
  ['bold words', `**${'WWW mmm '.repeat(30).trim()}**`, SQUARE],
  ['a whole chapter', long.repeat(20), LANDSCAPE],
  ['many short lines', 'one\n\n'.repeat(60), SQUARE],
  ['Arabic', 'لا تؤجل **عمل اليوم** إلى الغد، فالوقت كالسيف.', LANDSCAPE],
])('%s stays clear of the edges, of the title and of the author', async (_name, text, ratio) => {
  const { left, right, top, bottom } = await call('findMargins', text, ratio)
  expect(Math.min(left, right)).toBeGreaterThan(20)
  expect(Math.min(top, bottom)).toBeGreaterThan(60)
  // A blank canvas would report 500 on the left and 500 on the right and pass the checks above. A
  // sum below 500 proves that ink was found.
  expect(left + right).toBeLessThan(500)
})

test.each(['i'.repeat(400), 'W'.repeat(90), long])(
  'a long name is cut short (%#)',
  async (name) => {
    const { right, top, bottom } = await call('findMargins', 'a', SQUARE, name)
    expect(right).toBeGreaterThan(20)
    // Less than half the width, so the name has to run past the middle before it is cut.
    expect(right).toBeLessThan(250)
    expect(Math.max(top, bottom)).toBeLessThan(48)
  },
)

test('the short search finds the size that trying them all finds', async () => {
  expect((await call('findFontSizes', 'Word', SQUARE)).found).toBeCloseTo(48.8)
  for (const length of [40, 100, 170, 250, 400, 560]) {
    for (const ratio of [SQUARE, PORTRAIT, LANDSCAPE]) {
      const { found, walked } = await call('findFontSizes', long.slice(0, length), ratio)
      // toBe allows no rounding difference: the search has to arrive at the very same
      // floating-point number.
      expect(found, `${length} characters at ${ratio}`).toBe(walked)
    }
  }
})

test('a list of short lines can be read', async () => {
  const list = 'What to take:\n\n*   Bread\n*   A **knife**\n*   The map\n*   Time\n\nNothing else.'
  expect((await call('findFontSizes', list, SQUARE)).found).toBeGreaterThan(15)
})

test.each(['        ', '\t\t\t\t'])('the lines of code keep their indents (%j)', async (indent) => {
  const { right } = await call('findMargins', 'if\nrun', SQUARE)
  const indented = await call('findMargins', `if\n${indent}run`, SQUARE)
  // The indent moves the second line to the right, so the margin on that side has to shrink, here
  // by more than 50 units.
  expect(indented.right).toBeLessThan(right - 50)
})

test('a paragraph of Arabic below an English one runs from the right, its full stop at the left', async () => {
  const [bare, ended] = [
    await call('findMargins', 'At\nكلمة', SQUARE),
    await call('findMargins', 'At\nكلمة.', SQUARE),
  ]
  expect(ended.right).toBeLessThan(60)
  // Were the full stop drawn at the right end, it would be the rightmost ink instead of the word.
  // Zero digits allow a difference of less than half a unit.
  expect(ended.right).toBeCloseTo(bare.right, 0)
})

test('what cannot be drawn fails, and keeps nobody waiting', async () => {
  await expect(call('findMargins', ' \n', SQUARE)).rejects.toThrow('could not draw highlight')
  await expect(call('findMargins', 'a', SQUARE, '', 'data:image/png,')).rejects.toThrow(
    'background',
  )
})
