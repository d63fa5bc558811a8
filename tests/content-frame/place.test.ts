/*
 * Checks that readers keep their place, and can reach the whole text, while the layout changes
 * under them. The main table crosses kinds of text with disturbances: it opens a text, reads on,
 * notes the top line and asks after each step whether that line is still on the screen. Later
 * tests cover slow pictures, a second parse, selections, wide tables and formulas, and the
 * messages about touches and scrolls. One page, one finger and the current `styles` are shared,
 * and `afterEach` puts the screen and the styles back.
 */
import { afterEach, beforeAll, describe, expect, test } from 'vitest'
import type { ReadingPosition } from '#/foundations/documents/documentTypes'
import { DeferredPromise } from '#/foundations/errors'
import type { WebviewStyleProps } from '#/reading-page/pageInputs'
import { openBrowser } from '../chromium'
import { Finger } from '../finger'
import { findTopLine, isOnScreen } from '../topLine'
import { type Chapter, ReadingPage, SCREEN } from './readingPage'

let host: ReadingPage
let finger: Finger
let styles: Partial<WebviewStyleProps> = {}
beforeAll(async () => {
  host = await ReadingPage.start(await openBrowser())
  finger = await Finger.on(host.page)
})
afterEach(async () => {
  await host.close()
  await host.page.setViewportSize(SCREEN)
  // `restyle` merges into `styles`, so they must be emptied first for the defaults to return. The
  // check for problems stands last: it also covers the clearing up, and its failure cannot keep
  // the page from being reset.
  styles = {}
  await restyle({})
  expect(host.problems.splice(0)).toEqual([])
})

function restyle(changes: Partial<WebviewStyleProps>): Promise<void> {
  styles = { ...styles, ...changes }
  return host.setStyles(styles)
}

const list = (count: number, make: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => make(index)).join('')
/** No word stands twice. */
const words = (name: string | number, count = 70) => list(count, (index) => `w${name}x${index} `)
/**
 * The id changes nothing in the look, but gives each embedded picture a data address of its own.
 */
const drawing = (name: string | number) =>
  `<svg xmlns="http://www.w3.org/2000/svg" id="d${name}" width="700" height="1200"/>`
const picture = (name: string | number) =>
  `<img data-qv-name="picture${name}" src="data:image/svg+xml,${encodeURIComponent(drawing(name))}">`
const chapters = (nodeCount: number, wordCount: number, make: (name: string) => string) =>
  [...'abcde'].map((id) => ({
    id,
    html: list(nodeCount, (index) => make(id + index)),
    nodeCount,
    words: wordCount,
  }))

/**
 * The hidden text comes first in the mail, so a position at its very start points to something
 * that has no place on the screen.
 */
const MAIL = `<span style="display:none">What the inbox shows</span>
  <table>${list(40, (index) => `<tr><td>${words(index)}</td></tr>`)}</table>`
/**
 * Six paragraphs of 400 words make the 2400 that each chapter states; the two numbers have to be
 * changed together.
 */
const BOOK = chapters(6, 2400, (name) => `<p>${words(name, 400)}</p>`)
const TEXTS: [name: string, text: string | Chapter[], isPaginated: boolean][] = [
  ['paragraphs', list(40, (index) => `<p>${words(index)}</p>`), false],
  ['divs', list(40, (index) => `<div>${words(index)}</div>`), false],
  ['table cells', MAIL, false],
  ['one huge paragraph', `<p>${words(0, 3000)}</p>`, false],
  ['pictures only', list(12, picture), false],
  ['a book in pages', BOOK, true],
  ['a book of pictures', chapters(1, 0, (name) => `<p>${picture(name)}</p>`), true],
]

async function open(text: string | Chapter[], position?: ReadingPosition): Promise<void> {
  // Set on every opening, so that it is off again for the text after the mail.
  host.isOriginalEmailView = text === MAIL
  const options = { position, isPaginatedMode: styles.isPaginatedMode }
  await (typeof text === 'string' ? host.openArticle(text, options) : host.openBook(text, options))
}

/**
 * Has to go far enough for the first line to leave the screen; the main test checks this before it
 * disturbs anything.
 */
async function readOn(): Promise<void> {
  if (styles.isPaginatedMode) {
    for (let turn = 0; turn < 3; turn++) await host.gate.methods.mobileScrollToNextPage()
  } else {
    await host.scrollTo(3333)
  }
}

async function turnPhone(): Promise<void> {
  // The names are crossed on purpose: a screen of 400 by 800 gives a width of 800 and a height of
  // 400. Doing it twice restores the start.
  const { width: height, height: width } = host.page.viewportSize()!
  await host.page.setViewportSize({ width, height })
  await restyle({ deviceWidth: width, deviceHeight: height })
}

async function switchMode(): Promise<void> {
  await restyle({ isPaginatedMode: !styles.isPaginatedMode })
  // `restyle` assigns `styles` before it returns its promise, so this already passes on the new
  // mode.
  await host.gate.methods.mobileSetScrollingManagerType(styles.isPaginatedMode!)
}

/** `meanwhile`: what happens while the document is closed. */
async function reopen(text: string | Chapter[], meanwhile?: () => Promise<void>): Promise<void> {
  // The last `scroll_end` tells where the page came to rest. It is read before closing, and before
  // `meanwhile` can change the layout.
  const position = host.toReadingPosition(host.sent('scroll_end').at(-1)!)
  await host.close()
  await meanwhile?.()
  // As older versions have stored it for a book without words.
  const isWordless = typeof text !== 'string' && text[0]!.words === 0
  // With a depth of 0, a book of pictures has to be found again by the rest of its position.
  await open(text, isWordless ? { ...position, scrollDepth: 0 } : position)
}

/** Earlier in the paragraph of the top line, or the picture itself. */
async function highlight(line: string): Promise<void> {
  const { methods } = host.gate
  // For the line `w3x42` this gives `w3`, and the words selected are `w3x0 w3x1 w3x2`, the start
  // of the same paragraph. A picture's line is its `data-qv-name` and is used whole.
  const name = line.split('x')[0]
  if (line.startsWith('picture')) {
    await methods.mobileSelectImageElementToHighlight(
      (await host.page.locator(`[data-qv-name=${line}]`).getAttribute('id'))!,
    )
  } else {
    await methods.selectMatchingText(`${name}x0 ${name}x1 ${name}x2`)
  }
  const { text: content, html, location } = (await methods.getCurrentSelectionInfo())!
  expect(await methods.addHighlights([{ id: 'new', content, html, location }])).toEqual([])
  await methods.refreshPaginationPageSnapshots()
}

type Step = (text: string | Chapter[], line: string) => Promise<unknown>
/**
 * After the name come one or more steps. `test.each` spreads the row into arguments, and the test
 * gathers the steps again with a rest parameter.
 */
const DISTURBANCES: [name: string, ...steps: Step[]][] = [
  ['closing and opening', (text) => reopen(text)],
  ['turning the phone, and back', turnPhone, turnPhone],
  [
    'larger letters, and smaller ones',
    () => restyle({ fontSize: 30 }),
    () => restyle({ fontSize: 12, lineHeight: 1.2 }),
  ],
  ['the other mode, and back', switchMode, switchMode],
  [
    'opening with larger letters in the other mode',
    (text) =>
      reopen(text, () => restyle({ fontSize: 26, isPaginatedMode: !styles.isPaginatedMode })),
  ],
  [
    'a highlight that comes and goes',
    (_text, line) => highlight(line),
    () => restyle({ fontSize: 24 }),
    () => host.gate.methods.removeHighlights(['new']),
    () => restyle({ fontSize: 20 }),
  ],
  [
    'a highlight and opening again',
    (_text, line) => highlight(line).then(host.gate.methods.forceScroll),
    (text) => reopen(text),
  ],
]

describe.each(TEXTS)(
  'in %s the top line is still on the screen',
  (_name, text, isPaginatedMode) => {
    test.each(DISTURBANCES)('after %s', async (_disturbance, ...steps) => {
      await restyle({ isPaginatedMode })
      await open(text)
      const first = await findTopLine(host.page)
      await readOn()
      const line = await findTopLine(host.page)
      // Without this the test could pass although nothing ever moved: a text that stayed at its
      // start would keep its line there too.
      expect(await isOnScreen(host.page, first)).toBe(false)
      // The line is noted once, before the first step, so small shifts cannot add up unseen from
      // step to step.
      for (const [index, step] of steps.entries()) {
        await step(text, line)
        expect(await isOnScreen(host.page, line), `${line} after step ${index + 1}`).toBe(true)
      }
    })
  },
)

test('a place stays where it was put while slow pictures come', async () => {
  const make = (source: (index: number) => string) =>
    list(12, (index) => `<p id="p${index}">${words(index, 20)}</p><img src="${source(index)}">`)
  const canAnswer = new DeferredPromise()
  await host.page.route('http://pictures.test/**', async (route) => {
    // Only addresses with `slow` are held back. The first opening gets its pictures at once, while
    // the second has none until `canAnswer` is resolved.
    if (route.request().url().includes('slow')) await canAnswer
    await route.fulfill({ contentType: 'image/svg+xml', body: drawing(0) })
  })
  const haveCome = () =>
    host.page.waitForFunction(() => [...document.images].every(({ complete }) => complete))
  await open(make((index) => `http://pictures.test/${index}`))
  await haveCome()
  // Puts the paragraph 300 px below the top of the screen: if it starts at 5000, the page scrolls
  // to 4700.
  await host.scrollTo((await host.getTop('#p10')) - 300)

  await reopen(make((index) => `http://pictures.test/slow/${index}`))
  // The browser tells of the placing in the next frame.
  await host.page.evaluate(
    () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))),
  )
  // Comes after the placing has been told of and before the pictures are let in, so that the
  // messages gathered next belong to the growing layout.
  host.forget()
  canAnswer.resolve()
  await haveCome()
  // A precision of -1 allows a difference of less than 5 px.
  await expect.poll(() => host.getTop('#p10')).toBeCloseTo(300, -1)
  await host.gate.methods.forceScroll()
  // What the reader has open, as the bar of a highlight, closes only when they move.
  const moves = new Set(host.sent('scroll').map(({ hasMoved }) => hasMoved))
  // Comparing sets asks for two things: at least one scroll was told of, and none of them counted
  // as a move by the reader.
  expect(moves).toEqual(new Set([false]))
  // The counterpart: a real scroll must still be told as a move.
  await host.scrollTo(500)
  expect(host.sent('scroll').some(({ hasMoved }) => hasMoved)).toBe(true)
})

test.each([
  ['scrolling', false],
  ['pages', true],
])('an article that is parsed again stays at its line in %s', async (_mode, isPaginatedMode) => {
  const text = list(40, (index) => `<p><b>Again and</b> again: ${words(index)}</p>`)
  await restyle({ isPaginatedMode })
  await open(text)
  await readOn()
  const line = await findTopLine(host.page)
  // Twenty new blocks in front move the paragraph at index 5 to 25, so its old index no longer
  // finds it. The paragraphs also begin with the same words, so their openings do not tell them
  // apart.
  await host.openAgainWith(list(20, (index) => `<div>${words(`new${index}`)}</div>`) + text)
  expect(await isOnScreen(host.page, line)).toBe(true)
})

test('a stored place that is hidden gives way to its depth', async () => {
  await open(MAIL, { scrollDepth: 0.5, serializedPosition: '0:0' })
  // Half of the 40 rows is the border between rows 19 and 20, so either may be on top.
  expect(await findTopLine(host.page)).toMatch(/^w(19|20)x/)
})

test.each([
  ['top', 10],
  ['bottom', SCREEN.height - 10],
])('a selection dragged into the %s margin of a page ends with the page', async (margin, y) => {
  await restyle({ isPaginatedMode: true })
  await open(BOOK)
  await readOn()
  const line = await findTopLine(host.page)
  const { mouse } = host.page
  await mouse.move(200, 400)
  await mouse.down()
  await mouse.move(200, y, { steps: 12 })
  await mouse.up()
  const selection = await host.waitFor('valid-selection-completed')
  const selected = selection.selectionInfoExpandedToHighlightBounds!.text.trim().split(' ')
  // The drag starts at a height of 400. Upwards it takes in the top line, downwards it leaves it
  // out. In both cases the first and last selected words must be on this page, not on a neighbour.
  expect(selected.includes(line)).toBe(margin === 'top')
  expect(await isOnScreen(host.page, selected[0]!)).toBe(true)
  expect(await isOnScreen(host.page, selected.at(-1)!)).toBe(true)
})

test.each([
  ['scrolling', false],
  ['pages', true],
])(
  "under a book's own styles, all of a wide table is in reach in %s",
  async (_mode, isPaginatedMode) => {
    await restyle({ isPaginatedMode, areEpubOriginalStylesEnabled: true })
    const cover =
      '<svg width="600" height="200" viewBox="0 0 600 200"><path d="M0 0h600v200z"/></svg>'
    const table = `<table width="1195"><tr>${list(9, (index) => `<td>columnnumber${index}</td>`)}</tr></table>`
    await open([{ id: 'a', html: `${cover}${table}<p>${words(0, 900)}</p>`, nodeCount: 3 }])
    const drawn = (await host.page.locator('#document-text-content svg').boundingBox())!
    // The cover is 600 px wide by its own attributes and has to be shrunk to fit, whereas the
    // table may stay wide if it can be scrolled.
    expect(drawn.x + drawn.width).toBeLessThanOrEqual(SCREEN.width)

    const y = (await host.getTop('td')) + 10
    // `scrollLeft` can be a fraction while the two widths are rounded, hence the pixel of
    // tolerance.
    const isAtEnd = () =>
      host.page.$eval('table', (it) => it.scrollLeft + it.clientWidth >= it.scrollWidth - 1)
    // Six drags of 310 px come to 1860, more than the table's 1195. The limit lets a table that
    // does not scroll fail at the check below instead of looping forever.
    for (let drag = 0; drag < 6 && !(await isAtEnd()); drag++) {
      await finger.scroll({ x: 350, y }, { x: 40, y })
    }
    expect(await isOnScreen(host.page, 'columnnumber8')).toBe(true)
  },
)

test.each([
  ['scrolling', false],
  ['pages', true],
])('all of a formula that is longer than a line is in reach in %s', async (_, isPaginatedMode) => {
  await restyle({ isPaginatedMode })
  const kinds = ['inline', 'block']
  const [sum, law] = kinds.map(
    (kind) =>
      `<math display="${kind}"><mrow>${list(30, (index) => `<mi>${kind}${index}</mi><mo>+</mo>`)}</mrow></math>`,
  )
  await open([{ id: 'a', html: `<p>Start ${sum}.</p>${law}<p>${words(0, 900)}</p>`, nodeCount: 3 }])
  for (const [index, kind] of kinds.entries()) {
    const { y, height } = (await host.page.locator('math').nth(index).boundingBox())!
    for (let drag = 0; drag < 15 && !(await isOnScreen(host.page, `${kind}29`)); drag++) {
      await finger.scroll({ x: 350, y: y + height / 2 }, { x: 40, y: y + height / 2 })
    }
    expect(await isOnScreen(host.page, `${kind}29`)).toBe(true)
    // The start of the paragraph must still be there: the formula has to scroll by itself, without
    // moving or turning the page.
    expect(await isOnScreen(host.page, 'Start')).toBe(true)
  }
})

test('in pages, whoever turns them meets all rows of a wide table, also on the way back', async () => {
  await restyle({ isPaginatedMode: true })
  const names = Array.from({ length: 24 }, (_, index) => `Rowers${index}`)
  const rows = names.map((it) => `<tr><td>${it}</td>${'<td>Unbreakable</td>'.repeat(8)}</tr>`)
  const html = `<p>Before</p><table>${rows.join('')}</table><p>${words(0, 900)}</p>`
  await open([{ id: 'a', html, nodeCount: 3 }])
  for (const [x, end] of [
    [SCREEN.width - 10, 'w0x400'],
    [10, 'Before'],
    // From further on, as when the text is opened again there.
    [10, 'Before'],
  ] as const) {
    // Only the third round begins with its end in view, since the second has just stopped there.
    // It jumps away first and waits until `Before` is gone, then turns back from further on.
    if (await isOnScreen(host.page, end)) {
      await host.page.keyboard.press('End')
      await expect.poll(() => isOnScreen(host.page, end)).toBe(false)
    }
    // Begins empty in each round, so rows met on the way forward do not count for the way back.
    const seen = new Set<string>()
    for (let turn = 0; turn < 12; turn++) {
      for (const name of names) {
        if (await isOnScreen(host.page, name)) seen.add(name)
      }
      // The last of them may stand on the same page.
      if (await isOnScreen(host.page, end)) break
      // Above the table, which takes drags for itself.
      await finger.scroll({ x, y: 20 }, { x: SCREEN.width - x, y: 20 })
    }
    expect(names.filter((it) => !seen.has(it))).toEqual([])
  }
})

test('the app is told while a finger is on something that scrolls sideways', async () => {
  await host.openArticle(`<p>Short</p><pre>${'wide '.repeat(99)}</pre>`)
  const touch = async (selector: string) => host.touch([60, (await host.getTop(selector)) + 10])
  host.forget()
  await touch('p')
  await touch('pre')
  // The exact list also shows that the plain paragraph, touched first, sends nothing; both
  // messages belong to the `pre`.
  await expect.poll(() => host.sent('sideways-touch')).toEqual([true, false])
})

test('a scroll that is told of after the next touch has not moved what that touch chose', async () => {
  await host.openArticle(Array.from({ length: 60 }, (_, index) => `<p>Line ${index}</p>`).join(''))
  const scroll = (isTouched: boolean) =>
    host.page.evaluate((isTouched) => {
      // The browser sends the scroll event in a later frame, so a `pointerdown` dispatched right
      // here comes before it, though the scrolling was done first.
      scrollBy(0, 100)
      if (isTouched) document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
    }, isTouched)
  for (const isTouched of [false, true]) {
    host.forget()
    await scroll(isTouched)
    expect(await host.waitFor('scroll')).toMatchObject({ hasMoved: !isTouched })
    // Waits for the scroll to end, so that nothing from this round arrives after `forget` in the
    // next.
    await host.waitFor('scroll_end')
  }
})
