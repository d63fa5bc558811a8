/*
 * Uploads small books that are built in memory, each with some oddity in its markup or styles, and
 * measures how the reader shows them. All are packed and uploaded before the first test, and then
 * one phone is opened on the library for most of the tests. These therefore have to close their
 * book at the end, since the next one taps a title in the list. The dark theme and the spoiled
 * downloads need phones of their own, whose contexts are closed again. Most checks read computed
 * styles and rectangles in the open text, as the faults in question would not show in its words.
 */
import { readFile } from 'node:fs/promises'
import { beforeAll, expect, test } from 'vitest'
import { chapter, linkTo, packBook, type TestBook } from '../../server/books/testBook'
import { makeSilence } from '../../server/listening/mp3Frames'
import { paintPicture } from '../../server/pictures/paintPicture'
import { idOf } from '../../server/sample-library/sampleShelf'
import { apprentice } from '../../server/sample-library/texts/books'
import type { RunningServer } from '../../server/startServer'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import { openMenu } from './byFinger'
import { getText } from './reader'

const picture = (await paintPicture('sea-frost-6'))!
/**
 * Two paragraphs with the words forty times in each, so that a chapter fills more than one page,
 * as turnToLastPage demands.
 */
const long = (words: string) => `<p>${words.repeat(40)}</p>`.repeat(2)

/**
 * Each key is packed as the title of its book and is also what the tests tap in the library. The
 * ids "first" and "last" mark the two ends of the chapters whose pages are turned.
 */
const BOOKS: Record<string, TestBook> = {
  Styled: {
    files: {
      'night.css': 'p { font-style: italic }',
      'second.css': 'p { color: blue }',
      'empty.css': '',
      'first.css': `html { writing-mode: vertical-rl } p { color: red } }
        body { position: absolute; width: 1200px } p { font-weight: 700 } div { width: 1200px }`,
      'a.xhtml': chapter(
        `<p id="first">Start</p><div>${long('縦書きの本です。')}</div><p id="last">End</p>`,
        {
          head: `${['first.css', 'empty.css', 'second.css'].map((it) => linkTo(it)).join('')}${linkTo('night.css', 'alternate stylesheet')}`,
        },
      ),
    },
  },
  Hebrew: {
    files: {
      'a.xhtml': chapter(`<p id="first">OK שלום.</p>${long('זה ספר ארוך. ')}<p id="last">סוף</p>`, {
        attributes: ' dir="rtl"',
      }),
    },
  },
  Painted: {
    files: {
      'a.css': `body { background: black } a { color: black !important } .box { background: white }
        .opening { font-variant: small-caps } aside.note { display: none !important }`,
      'a.xhtml': chapter(
        `<p class="box"><a href="#note"><b>One</b></a> <span class="opening">little</span> <span>little</span></p>
        <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 90 30"><text y="20">Drawn</text></svg><aside xmlns:epub="http://www.idpf.org/2007/ops" epub:type="footnote" class="note" id="note">Read before 1800.</aside>`,
        { head: `${linkTo('a.css')}<style>body { color: black }</style>` },
      ),
    },
  },
  Pictures: {
    files: {
      '1.png': picture,
      '2.png': picture,
      'tall.svg': '<svg xmlns="http://www.w3.org/2000/svg" width="600" height="900"/>',
      '3.xhtml': chapter('<div><img src="tall.svg"/></div>'),
    },
    spine: ['1.png', '2.png', '3.xhtml'],
  },
  Sounding: {
    files: {
      'a.xhtml': chapter('<p>The gull calls: <audio src="gull.mp3">No sound</audio></p>'),
      'gull.mp3': makeSilence(400),
    },
  },
  Parted: {
    files: {
      'a.css':
        'p { color: white } .box { background: #123 } .box b { color: #111 } i { color: transparent }',
      'a.xhtml': chapter(
        '<p>Warm days.</p><div class="box"><p>And <b>dark</b> nights.</p></div><i>Scan</i>',
        {
          head: linkTo('a.css'),
        },
      ),
      'nav.xhtml': `<nav epub:type="toc"><ol><li><span>Part One</span>
        <ol><li><a href="a.xhtml">Summer</a></li></ol></li></ol></nav>`,
    },
  },
}

let server: RunningServer
let phone: Phone
beforeAll(async () => {
  server = await serveApp()
  for (const [title, book] of Object.entries(BOOKS)) {
    await new TestClient(server).upload('book.epub', packBook({ title, ...book }))
  }
  const now = Date.now()
  // The last test opens this sample book from the library, so it is put there as new and saved
  // just now.
  server.controls.changeDocument(server.account.email, idOf(apprentice.title), {
    triage_status: 'new',
    saved_at: now,
    last_status_update: now,
  })
  phone = await openAsPhone(server)
  await phone.tap('Library')
})

const inText = (selector: string) =>
  getText(phone.page).locator(`#document-text-content ${selector}`)

/**
 * The root element exists before it is shown. Waiting until it is no longer transparent keeps the
 * tests from measuring or tapping a page that is still being laid out.
 */
async function open(title: string): Promise<void> {
  await phone.tap(title)
  await getText(phone.page).locator('.document-root:not(.transparent)').waitFor()
}

async function close(): Promise<void> {
  await phone.back()
  await phone.sees('Library')
}

/**
 * Other pages of a chapter lie to the left or right of the screen, so the sides tell whether an
 * element is on the current one. An element that is not rendered has a rectangle of zeros, which
 * would pass the other conditions, hence the one for the width. The top is not looked at.
 */
const isShown = (selector: string) =>
  inText(selector).evaluate((element) => {
    const { left, right, bottom, width } = element.getBoundingClientRect()
    return width > 0 && left >= 0 && right <= innerWidth && bottom <= innerHeight
  })

/** Taps at one edge, once for each page of the chapter. */
async function turnToLastPage(edge: 'left' | 'right'): Promise<void> {
  const root = getText(phone.page).locator('.document-root')
  // The place in the chapter is read from the transform of the root, which changes with each turn.
  const getPlace = () => root.evaluate(({ style }) => style.transform)
  // The pages lie side by side: a width of 1170 on a screen of 390 makes three, and so at most two
  // taps.
  const pages = await root.evaluate(({ scrollWidth }) => Math.round(scrollWidth / innerWidth))
  // With a single page the last element would be in view at once, and nothing about turning would
  // be tested.
  expect(pages).toBeGreaterThan(1)
  for (let page = 1; page < pages && !(await isShown('#last')); page++) {
    const before = await getPlace()
    await tapEdge(edge)
    // The turn is animated, so a changed transform only says that it has begun. The animations
    // have to finish before isShown measures, or it would see the page halfway. The empty callback
    // drops the Animation objects, which evaluate would otherwise try to hand back.
    await expect.poll(getPlace).not.toBe(before)
    await root.evaluate((it) =>
      Promise.all(it.getAnimations().map(({ finished }) => finished)).then(() => {}),
    )
  }
  expect(await isShown('#last')).toBe(true)
}

/**
 * Taps 20 pixels from the edge: on a screen 390 wide, the right one is at 370.
 */
const tapEdge = (edge: 'left' | 'right') =>
  phone.finger.tap({ x: edge === 'left' ? 20 : phone.page.viewportSize()!.width - 20, y: 420 })

test('a book with faulty, vertical and fixed styles can be read, and looks the same after a restart', async () => {
  const getLook = () =>
    inText('#first').evaluate((element) => {
      const { color, fontStyle, fontWeight } = getComputedStyle(element)
      return [color, fontStyle, fontWeight]
    })
  await open('Styled')
  await phone.sees(inText('#first'))
  // Blue comes from the second sheet, which overrides the red of the first. The weight of 700
  // stands behind a surplus brace in the first sheet, so that sheet must be read on past the
  // fault. Italics would mean that the alternate sheet was applied.
  expect(await getLook()).toEqual(['rgb(0, 0, 255)', 'normal', '700'])
  // What stands in the page, a book's styles can spell out to a host.
  expect(await getText(phone.page).locator('html').innerHTML()).not.toMatch(/instance-?token/i)
  // The book asks for vertical writing and a body 1200 pixels wide. Its pages must nevertheless
  // turn at the right edge and bring the last paragraph fully into view.
  await turnToLastPage('right')
  await close()
  // Reloading starts the app anew, so the styles have to come out the same a second time.
  await phone.page.reload()
  await phone.tap('Library')
  await open('Styled')
  expect(await getLook()).toEqual(['rgb(0, 0, 255)', 'normal', '700'])
  await close()
})

test('in the dark theme the links, drawings and small capitals of a book can be read', async () => {
  const dark = await openAsPhone(server, { colorScheme: 'dark' })
  await dark.tap('Library')
  await dark.tap('Painted')
  const inDark = (selector: string) =>
    getText(dark.page).locator(`#document-text-content ${selector}`)
  // Gives the brightest channel from 0 to 1, weighted by opacity: white is 1, black is 0, and so
  // is anything fully transparent. A colour written with three numbers counts as opaque.
  const getLightness = (selector: string, property: 'color' | 'backgroundColor') =>
    inDark(selector).evaluate((element, name) => {
      const [red, green, blue, alpha = 1] = getComputedStyle(element)
        [name].match(/[\d.]+/g)!
        .map(Number)
      return (alpha * Math.max(red!, green!, blue!)) / 255
    }, property)
  await dark.sees(inDark('a b'))
  expect(await getLightness('a b', 'color')).toBeGreaterThan(0.7)
  expect(await getLightness('.opening', 'color')).toBeGreaterThan(0.7)
  // The book wants this box white. In the dark theme 0 means that its ground is black or not
  // painted at all.
  expect(await getLightness('.box', 'backgroundColor')).toBe(0)
  // The inline drawing of the book is found as an image here. Its letters are black by default, so
  // it needs a light ground.
  await expect.poll(() => getLightness('img', 'backgroundColor')).toBeGreaterThan(0.9)
  // Both spans hold the word "little", so only the small capitals can make their widths differ. If
  // the style were lost, the two would be equally wide.
  const [small, plain] = await inDark('span').evaluateAll((spans) =>
    spans.map((span) => span.getBoundingClientRect().width),
  )
  expect(small).toBeGreaterThan(plain! * 1.05)
  await dark.page.context().close()
})

test('letters can be read whose ground is not shown, such as the picture that they lay on', async () => {
  // Its black paper is still there when the next book comes.
  await open('Painted')
  await close()
  await open('Parted')
  const getColours = () =>
    inText(':is(p, b, i)').evaluateAll((elements) =>
      elements.map((element) => getComputedStyle(element).color),
    )
  // The elements come in the order of the document. White letters without a ground of their own
  // turn dark, white ones on the dark box stay, the nearly black ones on that box turn light, and
  // transparent ones stay transparent.
  await expect
    .poll(getColours)
    .toEqual(['rgb(30, 39, 48)', 'rgb(255, 255, 255)', 'rgb(247, 250, 251)', 'rgba(0, 0, 0, 0)'])
  await close()
})

test('a drawing that is enlarged lies on paper, and is saved as a picture', async () => {
  await open('Painted')
  await phone.tap(inText('img'))
  const viewer = phone.page.getByRole('dialog', { name: 'Image' })
  // Finds whatever in the viewer has a pure white ground, and gives its share of the screen's
  // width and its proportions.
  const getPapers = () =>
    viewer.locator('*').evaluateAll((elements) =>
      elements
        .filter((element) => getComputedStyle(element).backgroundColor === 'rgb(255, 255, 255)')
        .map((element) => element.getBoundingClientRect())
        .map(({ width, height }) => [width / innerWidth, Math.round(width / height)]),
    )
  // Exactly one sheet of paper, as wide as the screen. The drawing measures 90 by 30, hence the 3.
  await expect.poll(getPapers).toEqual([[1, 3]])
  await phone.tap('Image actions')
  // The wait has to begin before the tap, or a quick download could be over before anyone listens.
  const download = phone.page.waitForEvent('download')
  await phone.tap('Save to Photos')
  const file = await readFile(await (await download).path())
  // A PNG file has these three letters in its second to fourth bytes, so this tells it from an SVG
  // that was merely renamed.
  expect(file.toString('latin1', 1, 4)).toBe('PNG')
  await phone.tap('Done')
  await phone.tap('Close')
  await close()
})

test('a note can be read that its book hides for readers that show it over the text', async () => {
  await open('Painted')
  // The book's own sheet hides the note with an important rule. It must come into view all the
  // same once its link is tapped.
  await phone.tap(inText('a'))
  await phone.sees(inText('#note'))
  await close()
})

test('a Hebrew book runs from the right, and its pages turn at the left', async () => {
  await open('Hebrew')
  await phone.sees(inText('#first'))
  // Measures the two Latin letters at the start of the paragraph. When the text runs from the
  // right, they stand at the right edge although they themselves read from the left.
  const start = await inText('#first').evaluate(({ firstChild }) => {
    const range = new Range()
    range.setStart(firstChild!, 0)
    range.setEnd(firstChild!, 2)
    return range.getBoundingClientRect().right / innerWidth
  })
  expect(start).toBeGreaterThan(0.88)
  await turnToLastPage('left')
  await close()
})

test('a book of nothing but pictures shows them, and reopens in its place', async () => {
  // The original name tells the pictures apart, and the data address shows that the content was
  // really put in.
  const pictureOf = (number: number) => inText(`img[data-original-src="${number}.png"][src^=data]`)
  await open('Pictures')
  await phone.sees(pictureOf(1))
  await tapEdge('right')
  await phone.sees(pictureOf(2))
  await close()
  await open('Pictures')
  // The book was closed at its second picture and must open there, not at the first.
  await phone.sees(pictureOf(2))
  await tapEdge('right')
  await phone.sees(inText('img[data-original-src="tall.svg"][src^=data]'))
  const { width, height } = (await inText('img[data-original-src="tall.svg"]').boundingBox())!
  // The drawing is 600 by 900, so 1.5 shows that it is not distorted. The width below shows that
  // it was not shrunk either.
  expect(height / width).toBeCloseTo(1.5, 1)
  expect(width).toBeGreaterThan(phone.page.viewportSize()!.width * 0.85)
  await close()
})

test('a sound in a book plays at a tap', async () => {
  await open('Sounding')
  const player = inText('video')
  await phone.sees(player)
  // The duration is not a number until the browser has read the beginning of the sound, and until
  // then the comparison fails and is tried again.
  await expect.poll(() => player.evaluate((it: HTMLVideoElement) => it.duration)).toBeGreaterThan(5)
  const { x, y, height } = (await player.boundingBox())!
  expect(height).toBeLessThan(60)
  // The play button is at the left end of the controls, halfway up. The time moves on only if the
  // tap has reached it.
  await phone.finger.tap({ x: x + 27, y: y + height / 2 })
  await expect
    .poll(() => player.evaluate((it: HTMLVideoElement) => it.currentTime))
    .toBeGreaterThan(0)
  await close()
})

test('the bar above a book names the chapter, not the part that begins with it', async () => {
  await open('Parted')
  await openMenu(phone)
  // In the contents "Part One" is a mere label around "Summer", and only the latter links to the
  // chapter.
  await phone.sees('Summer')
  await close()
})

test('the dark paper of a book goes on below its text', async () => {
  const getGround = () =>
    getText(phone.page)
      .locator('body')
      .evaluate((body) => getComputedStyle(body).backgroundColor)
  // A black ground must reach the body, beyond the text itself. The Hebrew book, which sets none,
  // is opened afterwards to show that the black does not stay behind.
  await open('Painted')
  expect(await getGround()).toBe('rgb(0, 0, 0)')
  await close()
  await open('Hebrew')
  expect(await getGround()).not.toBe('rgb(0, 0, 0)')
  await close()
})

// Each case alters the chunks in place. The wrong password is still valid base64, and the changed
// data keep their length: the first character becomes A, or B if it was A already.
test.each<[string, (chunk: { data: string; password: string }) => void]>([
  ['a wrong password', (chunk) => (chunk.password = btoa('x'.repeat(32)))],
  [
    'a changed byte',
    (chunk) => (chunk.data = (chunk.data[0] === 'A' ? 'B' : 'A') + chunk.data.slice(1)),
  ],
])('an enciphered book with %s gives the failure notice', async (_, spoil) => {
  const device = await openAsPhone(server, {
    // The route must be there before the app asks for chunks. It fetches the real answer and
    // spoils each entry, so nothing else about the download differs.
    prepare: (page) =>
      page.route('**/documents/chunks*', async (route) => {
        const json = await (await route.fetch()).json()
        json.data.forEach(spoil)
        await route.fulfill({ json })
      }),
  })
  await device.tap('Library')
  await device.tap(apprentice.title)
  await device.sees(/We failed to parse this document/)
  await device.page.context().close()
})
