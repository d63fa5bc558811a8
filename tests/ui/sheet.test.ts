/*
 * Drives a bottom sheet in a real browser and judges it by where its dialog's top rests, or by the
 * dialog being gone. The tests share one server and one page. Opening a sheet loads the page anew,
 * with a query that chooses the content, so nothing is left over from an earlier test. Positions
 * are polled, because the sheet takes time to move.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBrowser } from '../chromium'
import { servePage } from '../servePage'

/** A sheet of 300 in a window of 800 rests with its top here. */
const OPEN = 500

let served: Awaited<ReturnType<typeof servePage>>
let page: Page

beforeAll(async () => {
  served = await servePage('ui/sheetPage.tsx')
  page = await (await openBrowser()).newPage()
  await page.setViewportSize({ width: 400, height: 800 })
})
afterAll(() => served.close())

async function openSheet(query: string) {
  await page.goto(`${served.address}/?${query}`)
  await page.getByText('Open').click()
  await expectTop(OPEN)
}

/**
 * A dialog that isn't there counts as 0, so waiting for OPEN can't pass before the sheet is up.
 */
const expectTop = (top: number) =>
  expect
    .poll(async () => Math.round((await page.getByRole('dialog').boundingBox())?.y ?? 0))
    .toBe(top)
const expectClosed = () => expect.poll(() => page.getByRole('dialog').count()).toBe(0)

/**
 * Begins 150 below the top of an open sheet, so inside it. A positive distance goes down.
 */
async function drag(distance: number) {
  await page.mouse.move(200, 650)
  await page.mouse.down()
  await page.mouse.move(200, 650 + distance, { steps: 10 })
  await page.mouse.up()
}

test('a sheet closes by Escape, by a touch beside it and by a drag down, and opens again', async () => {
  await openSheet('rows=3')
  // The touch at 200 lies above the sheet's top at 500. Each round reopens the sheet for the next.
  for (const close of [
    () => page.keyboard.press('Escape'),
    () => page.mouse.click(200, 200),
    () => drag(60),
  ]) {
    await close()
    await expectClosed()
    await page.getByText('Open').click()
    await expectTop(OPEN)
  }
})

test('what was typed into a sheet outlives a touch beside it and a drag down', async () => {
  await openSheet('rows=3&field')
  const field = page.getByRole('textbox')
  const isTyping = () => field.evaluate((it) => it === document.activeElement)
  await field.fill('Tides')
  expect(await isTyping()).toBe(true)
  for (const slip of [() => page.mouse.click(200, 200), () => drag(60), () => drag(200)]) {
    await slip()
    await expect.poll(isTyping).toBe(false)
    await expectTop(OPEN)
  }
  expect(await field.inputValue()).toBe('Tides')

  // With the field empty nothing is held any more, so the same touch closes the sheet. Escape
  // closes it even with text.
  await field.fill('')
  await page.mouse.click(200, 200)
  await expectClosed()
  await page.getByText('Open').click()
  await expectTop(OPEN)
  await field.fill('Tides')
  await page.keyboard.press('Escape')
  await expectClosed()
})

test('a sheet whose content fits comes back from a drag up, or stays where it may stand', async () => {
  await openSheet('rows=3')
  await drag(-150)
  await expectTop(OPEN)

  await openSheet('rows=3&allowance=100')
  await drag(-60)
  // A drag of 60 would leave the top at 440, but it goes on to the whole allowance: 500 - 100 =
  // 400.
  await expectTop(OPEN - 100)
})

test('long content scrolls by wheel and drag up to its end, and the end of a drag presses no row', async () => {
  await openSheet('rows=30')
  await drag(-100)
  await expect.poll(async () => (await page.getByText('Row 0').boundingBox())!.y).toBeLessThan(OPEN)
  // The wheel turns where the drag left the mouse, at 650 - 100 = 550, which is over the sheet.
  await page.mouse.wheel(0, 9999)
  const lastRow = page.getByText('Row 29')
  await expect.poll(async () => (await lastRow.boundingBox())!.y).toBeLessThan(800)
  await expectTop(OPEN)
  expect(await page.getByText('Pressed nothing').count()).toBe(1)

  await lastRow.click()
  await expect.poll(() => page.getByText('Pressed Row 29').count()).toBe(1)
})
