/*
 * Changes the appearance of an open document and reads the result from the computed styles of the
 * text behind the sheet. One phone serves the whole file, and the tests run in order: the first
 * ones need the appearance sheet that the setup leaves open, and the font size, the dark theme and
 * e-ink mode stay as a test has left them. Later tests rely on this, such as the one that finds a
 * PDF inverted because the dark theme was chosen long before.
 */
import type { Locator } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import { closePdf, getPages, getSheet, getWords, openPdf } from '../pdf/pages'
import { closeText, pressInBars } from '../reading/byFinger'
import { getText } from '../reading/reader'
import { inSettings, openTab } from './settingsOnPhone'

const WORDS = 'A queue makes four promises'
const REPORT = /^How Quiet Is a Library/

let server: RunningServer
let phone: Phone

/**
 * The callback runs inside the page and cannot see this function's variables, so the name is
 * handed over as an argument.
 */
const getStyle = (name: string) =>
  getText(phone.page)
    .locator('#document-text-content p')
    .first()
    .evaluate((it, name) => getComputedStyle(it).getPropertyValue(name), name)
/**
 * A style reaches the text some time after the tap, so it is read again until it fits.
 */
const pollStyle = (name: string) => expect.poll(() => getStyle(name), { timeout: 20_000 })
const backToAppearance = () => phone.tap(phone.page.getByRole('dialog').getByText('Back'))

beforeAll(async () => {
  server = await serveApp()
  phone = await openAsPhone(server)
  await phone.tap('A Queue Is a Promise')
  await phone.sees(getText(phone.page).getByText(WORDS))
  for (const step of ['Open the menu', 'Document actions', 'Appearance']) await phone.tap(step)
})

test.each([
  ['Increase font size', 'font-size', '21px'],
  ['Increase line spacing', 'line-height', '31.5px'],
  ['Decrease font size', 'font-size', '20px'],
])('"%s" shows behind the sheet', async (button, name, value) => {
  await phone.tap(button)
  await pollStyle(name).toBe(value)
})

test('the theme shows behind the sheet', async () => {
  const onLight = await getStyle('color')
  await phone.tap('Dark')
  await pollStyle('color').not.toBe(onLight)
})

test('every font is loaded and drawn, in its row and in the text', async () => {
  await phone.tap('Typeface')
  const fonts = [
    'Literata',
    'Piazzolla',
    'Source Serif',
    'Atkinson Hyperlegible',
    'Inter',
    'IBM Plex Sans',
    'Public Sans',
    'Source Sans',
    'OpenDyslexic',
  ]
  // Runs in the page, so it may use nothing from outside itself. `fonts.load` gives an empty list
  // for a family without a font face, and the empty name then fails the check. Otherwise "Source
  // Serif" in quotes becomes SourceSerif, to be compared with the label without its spaces.
  const getLoadedFamily = async (element: Element) => {
    const family = getComputedStyle(element).fontFamily.split(',')[0]!
    const faces = await document.fonts.load(`16px ${family}`)
    return faces.length > 0 ? family.replace(/\W/g, '') : ''
  }
  for (const font of fonts) {
    // The font is set on the label, so the text inside the radio is measured and not the radio.
    const row = phone.page.getByRole('radio', { name: font }).getByText(font)
    const name = font.replaceAll(' ', '')
    await phone.tap(row)
    expect(await row.evaluate(getLoadedFamily)).toContain(name)
    const paragraph = getText(phone.page).getByText(WORDS)
    await expect
      .poll(() => paragraph.evaluate(getLoadedFamily), { timeout: 20_000 })
      .toContain(name)
  }
  await backToAppearance()
})

test('justifying and the direction show behind their sheet', async () => {
  await phone.tap('More style options')
  await phone.tap('Justify text')
  await pollStyle('text-align').toBe('justify')
  await phone.tap('Right to left')
  await pollStyle('direction').toBe('rtl')
  await pollStyle('text-align').toBe('justify')
  // Without justifying, text that runs from right to left has to rest on the right. The next tap
  // justifies again, so that the change of direction starts from the same state as the first.
  await phone.tap('Justify text')
  await pollStyle('text-align').toBe('right')
  await phone.tap('Justify text')
  await phone.tap('Left to right')
  await pollStyle('direction').toBe('ltr')
  await backToAppearance()
})

test('the line being read stays in sight above the sheet', async () => {
  const getTop = (paragraph: Locator) => paragraph.evaluate((it) => it.getBoundingClientRect().top)
  const paragraph = getText(phone.page).locator('#document-text-content p').nth(4)
  const pollTop = () =>
    expect.poll(async () => Math.abs((await getTop(paragraph)) - 100), { timeout: 20_000 })
  // Brings the fifth paragraph to within 40px below a top of 100px. The finger starts at y 200 and
  // moves 190px at most, to stay on the screen: a paragraph at 450 is 350 away, so the first drag
  // ends at y 10 and the next covers what is left. The distance is measured anew each time, as a
  // scroll need not match the drag.
  for (let way = (await getTop(paragraph)) - 100; way > 40; way = (await getTop(paragraph)) - 100) {
    await phone.finger.scroll({ x: 200, y: 200 }, { x: 200, y: 200 - Math.min(way, 190) })
  }
  for (const size of ['21px', '22px', '23px', '24px']) {
    await phone.tap('Increase font size')
    await pollStyle('font-size').toBe(size)
  }
  // The paragraph's top may end anywhere between 0 and 200, although four larger sizes have
  // lengthened the text above it.
  await pollTop().toBeLessThan(100)
})

test('in e-ink mode a sheet is there at once, without a way up', async () => {
  await phone.tap('E-ink mode')
  await phone.tap(phone.page.getByRole('switch', { name: 'E-ink mode' }))
  await phone.sees(phone.page.getByRole('switch', { name: 'Reduce motion', checked: true }))
  // Not awaited here, because the page has to be watching before the tap on Back brings the sheet
  // up.
  const watching = phone.page.evaluate(async () => {
    const tops = new Set<number>()
    for (let framesSeen = 0; framesSeen < 30; await new Promise(requestAnimationFrame)) {
      const top = document
        .querySelector('[role=dialog][aria-label="Customize appearance"]')
        ?.getBoundingClientRect().top
      // Frames in which the sheet is missing or still below the screen don't count, so the watch
      // may begin early. A sheet that slides up gives several tops in its 30 frames; one that is
      // simply there gives one.
      if (top !== undefined && top < innerHeight) {
        tops.add(top)
        framesSeen++
      }
    }
    return tops.size
  })
  await backToAppearance()
  expect(await watching).toBe(1)
  await phone.tap('Done')
  await phone.seesNo('Customize appearance')
})

test('a report that fails keeps its text, and can be sent again', async () => {
  const path = '/ombrel/api/feedback_request'
  await pressInBars(phone, 'Document actions')
  for (const step of ['Support and feedback', 'Bug report', 'Performance']) await phone.tap(step)
  await phone.type('Describe your performance bug report', 'It is slow')
  server.controls.orderFault({ path, status: 500 })
  await phone.tap('Send')
  await phone.glimpses('Oops! Failed to report issue (code: 500)')

  // The wait begins after the failed attempt and so catches the second request. The description is
  // not typed again, so finding it there proves that the form kept it.
  const sent = phone.page.waitForRequest(server.address + path)
  await phone.tap('Send')
  expect((await sent).postDataJSON()).toMatchObject({
    description: 'It is slow',
    category: 'BUG',
    subCategory: 'PERFORMANCE',
    metadata: { url: expect.stringMatching(/^tallvane:\/\/read\/\w+/) },
  })
  await phone.glimpses('Issue reported. Thanks!')
  await phone.seesNo('Send')
  expect(phone.errors).toEqual([])
})

test('in e-ink mode the page has no transitions, and the drawer is there at once', async () => {
  const root = getText(phone.page).locator('.document-root')
  // Evaluating on the root runs the callback in the document that holds the text, so `document` is
  // that one and not the app's.
  const movingParts = await root.evaluate(
    () =>
      [...document.querySelectorAll('*')].filter(
        (it) => getComputedStyle(it).transitionDuration !== '0s',
      ).length,
  )
  expect(movingParts).toBe(0)
  await closeText(phone)

  // The handle refers to the living array in the page. A plain `evaluate` would copy it while it
  // is still empty, and miss each transition that starts afterwards.
  const moved = await phone.page.evaluateHandle(() => {
    const properties: string[] = []
    addEventListener('transitionrun', ({ propertyName }) => properties.push(propertyName))
    return properties
  })
  await phone.tap('Open menu')
  await phone.sees('Types')
  expect(await moved.jsonValue()).toEqual([])
  await phone.back()
})

test('the sheet stays while a PDF turns into text and back', async () => {
  await openPdf(phone, REPORT)
  await pressInBars(phone, 'Document actions')
  await phone.tap('Appearance')
  await phone.tap('Enhanced text mode')
  await getText(phone.page).getByText('Sound levels in four reading rooms').last().waitFor()
  await phone.sees('Typeface')
  await phone.tap('Enhanced text mode')
  await getWords(phone, 'Nandakumar').waitFor()
  await phone.tap('Rotate left')
  // A sheet wider than it is high lies on its side.
  await expect
    .poll(async () => {
      const { width, height } = (await getSheet(phone, 1).boundingBox())!
      return width / height
    })
    .toBeGreaterThan(1)
  await phone.tap('Done')
})

test('a PDF is as dark as the app, until that is switched off', async () => {
  const getFilter = () =>
    getPages(phone)
      .locator('canvas')
      .first()
      .evaluate((it) => getComputedStyle(it).filter)
  expect(await getFilter()).toContain('invert(1)')
  // The setting is changed outside the reader, and the PDF is opened anew to show it.
  await closePdf(phone)
  await inSettings(phone, 'Invert PDFs in dark mode')
  await openTab(phone, 'Library')
  await openPdf(phone, REPORT)
  expect(await getFilter()).toBe('none')
})
