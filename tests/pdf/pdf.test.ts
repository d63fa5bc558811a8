/*
 * Drives the app's PDF reader in a phone-like browser page, mostly with small PDFs written in
 * memory, and checks both what shows and what the server has stored. One server and one phone
 * serve the whole run, so highlights, reading places and stored files pass from one test to the
 * next, and some expectations rely on that order. A test opens a file from the library, acts
 * through the helpers for pages and fingers, and then polls the screen or the server's documents.
 * After each test the connection is restored and the file closed, which brings the phone back to
 * the list for the next one.
 */
import { readFile } from 'node:fs/promises'
import { setTimeout } from 'node:timers/promises'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { afterEach, beforeAll, describe, expect, test } from 'vitest'
import { idOf } from '../../server/sample-library/sampleShelf'
import type { RunningServer } from '../../server/startServer'
import type { Highlight } from '../../src/foundations/documents/documentTypes'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import { pressInBars } from '../reading/byFinger'
import { getText } from '../reading/reader'
import {
  chooseAction,
  closePdf,
  findWord,
  getPages,
  getSheet,
  getShownPage,
  getWords,
  openPdf,
  select,
  tapBesideText,
  tapWord,
} from './pages'
import { drawWords, type PageSource, writeLines, writeLockedPdf, writePdf } from './writePdf'

/**
 * Not among FILES, so the served library has to hold a document with this title already.
 */
const REPORT = 'How Quiet Is a Library? A Year of Measurements'
/**
 * The hyphen that ends the first line matters: a stored highlight is expected to join the word to
 * "extraordinary", while the browser's own selection keeps the hyphen and the line break.
 */
const LINES = ['The keeper lit the extra-', 'ordinary lamp at dusk.', 'Ships passed.']
/** A black square in JPEG 2000. */
const SCAN = Buffer.from(
  '0000000c6a5020200d0a870a00000014667479706a703220000000006a7032200000002d6a703268000000166968647200000020000000200001070700000000000f636f6c72010000000000110000006b6a703263ff4fff510029000000000020000000200000000000000000000000200000002000000000000000000001070101ff52000c00000001000004040001ff5c00044040ff640005000178ff90000a0000000000190001ff93df8040115054afff6f8f8dffd9',
  'hex',
)
/** With room between the letters, as headings have it. */
const filler = (page: number): PageSource => ({
  content: `2 Tc ${writeLines([`Leaf ${page}`, page % 4 === 0 ? 'A heron stood there.' : ''])}`,
})
/**
 * Draws an "a" for every letter and names the real one only in ActualText, so a reader that
 * ignores it finds nothing but "a". FEFF is the byte order mark of UTF-16, and the fixed 0 after
 * it leaves room for exactly three hex digits: "ن" is U+0646 and becomes FEFF0646. Letters below
 * U+0100 or above U+0FFF would give a wrong length. The letters come in the order in which they
 * stand on the page from left to right, so Persian and Arabic words are passed in backwards.
 */
const nameLetter = (letter: string): string =>
  letter === ' '
    ? '( ) Tj'
    : `/Span<</ActualText<FEFF0${letter.charCodeAt(0).toString(16)}>>>BDC (a) Tj EMC`
/** As another program marks a line. */
const mark = (y: number, remark: string): string =>
  `<</Subtype/Highlight/C[1 1 0]/Rect[60 ${y - 4} 250 ${y + 16}]/Contents(${remark})` +
  `/QuadPoints[60 ${y + 16} 250 ${y + 16} 60 ${y - 4} 250 ${y - 4}]>>`
/** In the order of the inbox, which the tests go down. */
const FILES: Record<string, Buffer> = {
  'A short file': writePdf([
    { content: writeLines(LINES) },
    { content: writeLines(['Leaf 2, sea-green with a sea-', 'green edge.']) },
    filler(3),
  ]),
  'A turned file': writePdf([
    { content: writeLines(LINES), entries: '/Rotate 90/CropBox[20 30 580 800]' },
  ]),
  // Large enough to be read in ranges.
  'A long file': writePdf(
    Array.from({ length: 12 }, (_, index) => ({
      ...filler(index + 1),
      picture: { entries: '', bytes: Buffer.alloc(500_000) },
    })),
  ),
  'A file with a link': writePdf(
    [
      {
        content: writeLines(LINES),
        entries:
          '/Annots[<</Subtype/Link/Rect[60 690 260 720]/A<</S/URI/URI(https://harbour.example/tides)>>>>' +
          '<</Subtype/Text/Rect[560 600 580 620]/Contents(Which harbour do you mean?)>>' +
          `${mark(676, 'Every dusk?')}${mark(652, 'Which ships?')}]` +
          '/AA<</O<</S/URI/URI(https://harbour.example/unasked)>>>>',
      },
      drawWords(['ﺔﺒﺘﻜﻣ', 'ﻲﻓ']),
      {
        content:
          'BT /F 18 Tf 60 700 Td /Span<</ActualText<FEFF0E170E350E48>>>BDC (ab) Tj EMC ( Leaf) Tj ET',
      },
      drawWords(['Łódź']),
      drawWords(['בוט רפס', '12', 'יל שי']),
      // As browsers write it.
      {
        content: `BT /F 18 Tf 60 700 Td ${[...'دنوریم رهن ىلع'].map(nameLetter).join(' ')} ET`,
      },
    ],
    {
      catalog:
        '/OpenAction<</S/JavaScript/JS(app.launchURL\\("https://harbour.example/script"\\))>>',
    },
  ),
  // The heading comes last, as browsers draw it.
  'A printed file': writePdf(
    [
      {
        content: `${writeLines(['It rained.', '', '', 'It went.'])} BT /F 18 Tf 60 664 Td /H2<</MCID 0>>BDC (Tides) Tj EMC ET`,
      },
    ],
    { trailer: '/Info<</Creator(Mozilla/5.0)>>' },
  ),
  'A file with heads': writePdf(
    ['So it rained in all', 'of the ports that day,', 'and on the sea.'].map((line, index) => ({
      content: `BT /F 9 Tf 60 800 Td (The Harbour Review) Tj ET ${writeLines([line])} BT /F 9 Tf 60 30 Td (Page ${index + 1}) Tj ET`,
    })),
  ),
  'A scan': writePdf([
    { ...filler(1), entries: '/Annots[<</Subtype/Link/Rect[60 600 260 630]/Dest[15 0 R/Fit]>>]' },
    ...[2, 3, 4, 5].map(filler),
    {
      content: 'q 595 0 0 400 0 0 cm /P Do Q BT /J 18 Tf 60 700 Td <93fa967b> Tj ET',
      fonts:
        '/J<</Type/Font/Subtype/Type0/BaseFont/HeiseiMin-W3/Encoding/90ms-RKSJ-H/DescendantFonts[<</Type/Font/Subtype/CIDFontType0/BaseFont/HeiseiMin-W3/CIDSystemInfo<</Registry(Adobe)/Ordering(Japan1)/Supplement 2>>/FontDescriptor<</FontName/HeiseiMin-W3/Flags 6>>>>]>>',
      picture: { entries: '/Width 32/Height 32/Filter/JPXDecode', bytes: SCAN },
    },
  ]),
  'A printed gradient': writePdf([
    {
      content: `q 595 0 0 842 0 0 cm /S sh Q ${writeLines(['Sunset'])}`,
      shade: '{pop 0 exch 0 exch}',
    },
  ]),
  'A cut file': writePdf([filler(1)]).subarray(0, 60),
  'No PDF at all': Buffer.from('<html>Not found</html>'),
  'An empty file': Buffer.alloc(0),
  'A locked file': writeLockedPdf('sesame'),
  'A late file': writePdf([filler(1)]),
}

let server: RunningServer
let phone: Phone
// Runs once for the whole file. Nothing resets the documents between tests, so a test that needs
// an untouched file has to come before those that change it.
beforeAll(async () => {
  server = await serveApp()
  // Backwards, because what is added last stands on top: "A short file" is the last to be added
  // and so comes first in the list.
  for (const [title, bytes] of Object.entries(FILES).reverse()) {
    await server.controls.addPdf(server.account.email, title, bytes)
  }
  // To the top of the inbox.
  const now = Date.now()
  server.controls.changeDocument(server.account.email, idOf(REPORT), {
    saved_at: now,
    last_status_update: now,
  })
  // Gives the scan the state of a file whose conversion to text has failed, before the phone loads
  // the library. The test that taps Listen relies on it.
  server.controls.changeDocument(server.account.email, idOf('A scan'), {
    source_specific_data: { pdf: { pdf_to_html_parsing_status: 'fail' } },
  })
  phone = await openAsPhone(server)
  await phone.tap('Library')
})
// Goes back exactly once, so a test has to end on the file's own screen with no sheet left open
// above it. Otherwise the step back would close the sheet, and the wait for the PDF view to go
// would run out.
afterEach(async () => {
  // Comes first, as the test without a connection leaves it switched off, and the tests after it
  // need the server.
  await phone.page.context().setOffline(false)
  await closePdf(phone)
  expect(phone.errors).toEqual([])
})

/**
 * Calls the function again and again until the matcher holds or 30 seconds have passed. It needs a
 * function and not a value, since a value read once could never change, and the result has to be
 * awaited.
 */
const soon = <Value>(look: () => Value) => expect.poll(look, { timeout: 30_000 })
const onServer = (id: string) => server.controls.readDocument(server.account.email, id)
/**
 * There can be several of these for one highlight, as each line it covers has its own.
 */
const getMarks = () => getPages(phone).locator('[data-highlight-id]')
/**
 * Follows the children of the document, in their stored order. Highlights of earlier tests are
 * still among them, so a test on a file that was marked before compares with "contains" and not
 * with the whole list.
 */
const getHighlightsOnServer = (title: string) =>
  (onServer(idOf(title))?.children ?? []).map((id) => onServer(id)!)

/**
 * Tells whether the middle of the word lies strictly inside the box of some highlight. Both are
 * measured from the corner of the window, as findWord adds the place of the frame. A mark that
 * isn't visible has no box and counts as a miss. The word itself has to be on the page, or
 * findWord waits in vain.
 */
async function isMarked(word: string): Promise<boolean> {
  const { x, y } = await findWord(phone, word)
  const boxes = await Promise.all((await getMarks().all()).map((mark) => mark.boundingBox()))
  return boxes.some(
    (box) => box && x > box.x && x < box.x + box.width && y > box.y && y < box.y + box.height,
  )
}

test('the sample report goes by its outline, and to its text and back', async () => {
  await openPdf(phone, REPORT)
  await tapBesideText(phone)
  await phone.tap('Table of contents')
  await phone.sees('Thumbnails')
  await phone.tap(/^4\. What we/)
  await soon(() => getShownPage(phone)).toBeGreaterThan(1)
  // Kept to compare with after the way through the text: the PDF has to come back at this page,
  // not at its start.
  const page = await getShownPage(phone)
  await phone.tap('Document actions')
  await phone.tap('View as text')
  // The text is there before it shows, so this waits until its root is no longer transparent.
  await getText(phone.page).locator('.document-root:not(.transparent) p').first().waitFor()
  await phone.sees(getText(phone.page).getByText(/^4\. What we/))
  await pressInBars(phone, 'Document actions')
  await phone.tap('View as PDF')
  await soon(() => getShownPage(phone)).toBe(page)
  // Back would be the sheet's as long as it goes.
  await phone.seesNo('View as PDF')
})

test('a PDF that was left open follows whoever reads on in it on another device', async () => {
  await openPdf(phone, REPORT)
  const shown = await getShownPage(phone)
  // Goes to the other page first and then back, so that each round asks for a real change: from
  // page 1 the pages are 2 and 1, from page 2 they are 1 and 2. This works only while the report
  // has two pages, as the division by 2 for the depth also assumes: page 1 gives 0.5 and page 2
  // gives 1.
  for (const pageNumber of [3 - shown, shown]) {
    const place = { scrollDepth: pageNumber / 2, serializedPosition: null, pageNumber }
    // The place changes on the server while the phone is away, so the open file can learn of it
    // only on its return.
    await phone.leaveAndReturn(async () => {
      server.controls.changeDocument(server.account.email, idOf(REPORT), {
        currentScrollPosition: place,
      })
    })
    await soon(() => getShownPage(phone)).toBe(pageNumber)
  }
})

describe('highlights', () => {
  test('a selection becomes one, which keeps its place and goes into the notebook, the server and the copy', async () => {
    await openPdf(phone, 'A short file')
    await select(phone, 'keeper', 'lamp')
    await phone.tap('Highlight')
    // One highlight over two lines, "keeper lit the extra-" and "ordinary lamp", hence two marks.
    await soon(() => getMarks().count()).toBe(2)
    await tapWord(phone, 'keeper')
    await phone.tap('Note')
    await phone.type('Add a highlight note...', 'Every night')
    await phone.tap('Done')
    // The note is a child of the highlight, as the highlight is one of the document. Waiting for
    // it makes sure that both have arrived before they are read below.
    await soon(() => getHighlightsOnServer('A short file')[0]?.children?.length).toBe(1)
    const [highlight] = getHighlightsOnServer('A short file')
    // A precision of -1 allows a difference of less than 5 (10 / 2), so small shifts in measuring
    // the text don't matter to the offset.
    expect(highlight).toMatchObject({
      content: 'keeper lit the extraordinary lamp',
      offset: expect.closeTo(1_999_328, -1),
      source_specific_data: {
        pdf_highlight: { page: 1, data: expect.stringContaining(highlight!.id) },
      },
    })

    await phone.seesNo('Done')
    await phone.sees(getWords(phone, 'keeper'))
    // Measured before the pinch, as only the comparison tells that the page has grown: a word 50
    // wide has to become wider than 65.
    const before = await findWord(phone, 'keeper')
    await phone.finger.pinch({ x: 150, y: 200 }, 2)
    await soon(async () => (await findWord(phone, 'keeper')).width).toBeGreaterThan(
      before.width * 1.3,
    )
    // The second word guards against a mark that covers the whole page, for which the first alone
    // would pass too.
    expect([await isMarked('keeper'), await isMarked('dusk')]).toEqual([true, false])

    await closePdf(phone)
    await openPdf(phone, 'A short file')
    // Begun before the tap, without awaiting it: a download that starts before anyone listens
    // would be missed.
    const download = phone.page.waitForEvent('download')
    await chooseAction(phone, 'Download with annotations')
    expect((await download).suggestedFilename()).toBe('A-short-file.pdf')
    // Reads the saved file afresh, so the checks below concern what was written into the copy and
    // not what the app shows.
    const copy = await getDocument(new Uint8Array(await readFile(await (await download).path())))
      .promise
    const annotations = await (await copy.getPage(1)).getAnnotations()
    const marked = annotations.find(({ subtype }) => subtype === 'Highlight')
    // Two lines with four corners each, and two numbers for each corner, make 16.
    expect(marked).toMatchObject({
      contentsObj: { str: 'Every night' },
      quadPoints: { length: 16 },
    })
    // The second marked line starts at the left margin, so the box round both lines begins there
    // and not at "keeper". Less than 5 away from 60 will do.
    expect(marked.rect[0]).toBeCloseTo(60, -1)

    await phone.tap('Document info')
    await phone.tap(/^Notebook/)
    await phone.sees('keeper lit the extraordinary lamp')
    await tapBesideText(phone)
    await phone.sees(getWords(phone, 'keeper'))
  })

  test('a mouse selects the lines beside which it is pressed and let go', async () => {
    await openPdf(phone, 'A short file')
    const [first, last] = await Promise.all(
      ['The keeper', 'Ships'].map(async (words) => (await getWords(phone, words).boundingBox())!),
    )
    const { mouse } = phone.page
    // Moves in nine steps, as a hand would, so the page gets moves in between and not just a jump
    // to the end. It returns the browser's own selection, before anything is made of it.
    const selectFrom = async (from: [number, number], to: [number, number]) => {
      await mouse.move(...from)
      await mouse.down()
      await mouse.move(...to, { steps: 9 })
      await mouse.up()
      return getPages(phone)
        .locator('body')
        .evaluate(() => String(getSelection()))
    }
    // Both ends lie 10 px outside the text, at half the height of their lines, so no letter is
    // under the mouse when it is pressed or let go.
    const start: [number, number] = [first!.x - 10, first!.y + first!.height / 2]
    const end: [number, number] = [last!.x + last!.width + 10, last!.y + last!.height / 2]
    const whole = LINES.join('\n')
    expect(await selectFrom(start, end)).toBe(whole)
    expect(await selectFrom(end, start)).toBe(whole)
    // Just 3 px above the first line, where the press meets no line at its side and still has to
    // count as its beginning.
    const above: [number, number] = [first!.x + 1, first!.y - 3]
    expect(await selectFrom(above, end)).toBe(whole)
  })

  test('one that is deleted leaves the page, and comes back with Undo', async () => {
    await openPdf(phone, 'A short file')
    await select(phone, 'Ships')
    await phone.tap('Highlight')
    await soon(() => isMarked('Ships')).toBe(true)
    // Deletes by way of the mark itself, so it needs the highlight to be on the page when it is
    // called.
    const remove = async () => {
      await tapWord(phone, 'Ships')
      await phone.tap('Delete highlight')
    }
    await remove()
    // At once: it is offered for four seconds.
    await phone.tap('Undo')
    // The offer of the first deletion has to be gone before the second one makes its own.
    await phone.seesNo('Undo')
    await soon(() => isMarked('Ships')).toBe(true)
    // Deleted again, this time without Undo, to see that the mark then stays away.
    await remove()
    await soon(() => isMarked('Ships')).toBe(false)
  })

  test('a selection over two pages makes one on each', async () => {
    await openPdf(phone, 'A short file')
    await select(phone, 'passed', 'edge')
    await phone.tap('Highlight')
    // On the first page the selection runs to the end and takes the full stop; on the second it
    // ends after "edge" and leaves it out. Here the hyphen at the line's end stays, unlike in
    // "extraordinary", as the word is "sea-green". The list also holds the highlight of an earlier
    // test, so only these two are asked for.
    await soon(() =>
      getHighlightsOnServer('A short file').map((it) => (it as Highlight).content),
    ).toEqual(expect.arrayContaining(['passed.', 'Leaf 2, sea-green with a sea-green edge']))
    await soon(async () => [await isMarked('passed'), await isMarked('Leaf 2')]).toEqual([
      true,
      true,
    ])
  })

  test('what is selected over the ends of pages has no page numbers and running heads', async () => {
    await openPdf(phone, 'A file with heads')
    await select(phone, 'rained', 'ports')
    await phone.tap('Highlight')
    // Between the two words the file also draws "Page 1" and "The Harbour Review", which must not
    // get into either part.
    await soon(() =>
      getHighlightsOnServer('A file with heads').map((it) => (it as Highlight).content),
    ).toEqual(['rained in all', 'of the ports'])
  })

  test('Arabic words are stored in the order in which they are read', async () => {
    await openPdf(phone, 'A file with a link')
    await select(phone, 'ﻓﻲ', 'ﻣﻜﺘﺒﺔ')
    await phone.tap('Highlight')
    // The page has the joined shapes of the letters, which are selected above, but plain letters
    // are stored. The whole list is compared, so this has to be the first highlight made in this
    // file; the cases below add theirs after it.
    await soon(() =>
      getHighlightsOnServer('A file with a link').map((it) => (it as Highlight).content),
    ).toEqual(['في مكتبة'])
  })

  // Each row has what is typed into the search, the word to select, where the selection ends if it
  // goes further, and what is stored. What is typed may differ from the file: "lodz" finds "Łódź",
  // and the Persian word is found although the file has no joiner sign in it.
  test.each([
    ['ที่', 'ที่', 'Leaf', 'ที่ Leaf'],
    ['على نهر', 'على', undefined, 'على'],
    ['می\u200cروند', 'میروند', undefined, 'میروند'],
    ['lodz', 'Łódź', undefined, 'Łódź'],
    ['לי 12', 'לי', 'ספר', 'לי 12 ספר'],
  ])('"%s" is found, and stored as the file names it', async (typed, word, upTo, stored) => {
    await openPdf(phone, 'A file with a link')
    await chooseAction(phone, 'Find in document')
    await phone.type('Find on page...', typed)
    await phone.page.keyboard.press('Enter')
    await phone.sees('1 of 1')
    await phone.tap('Done')
    // The marks of the search split a line's text into pieces, while findWord counts letters in
    // the first piece only. They have to be gone before a word is selected.
    await getPages(phone).locator('.highlight').first().waitFor({ state: 'detached' })
    await select(phone, word, upTo)
    await phone.tap('Highlight')
    await soon(() =>
      getHighlightsOnServer('A file with a link').map((it) => (it as Highlight).content),
    ).toContain(stored)
  })

  test('on a printed web page, one has only what stands between its ends', async () => {
    await openPdf(phone, 'A printed file')
    await select(phone, 'rained', 'Tides')
    await phone.tap('Highlight')
    // "It went." is drawn before the heading but stands below it, so going by the order in the
    // file would wrongly put it between the two.
    await soon(() =>
      getHighlightsOnServer('A printed file').map((it) => (it as Highlight).content),
    ).toEqual(['rained. Tides'])
  })

  test('they stay on their words on a page that is cropped, turned, and turned again elsewhere', async () => {
    await openPdf(phone, 'A turned file')
    await select(phone, 'lamp')
    await phone.tap('Highlight')
    await soon(() => isMarked('lamp')).toBe(true)
    await soon(() => getHighlightsOnServer('A turned file').length).toBe(1)
    server.controls.changeDocument(server.account.email, idOf('A turned file'), {
      source_specific_data: { pdf: { rotation: 270 } },
    })
    // Shows that the turn has arrived before the marks are looked at. The page is cropped to 560
    // by 770 and has a turn of 90 of its own; with 270 more it stands upright, and its height is
    // then 1.375 times its width instead of about 0.73 times.
    await soon(async () => (await getSheet(phone, 1).boundingBox())!.height).toBeGreaterThan(500)
    await soon(() => isMarked('lamp')).toBe(true)
    expect(await isMarked('dusk')).toBe(false)
  })
})

describe('finding the way', () => {
  test('by thumbnail and by search; the page is kept, and progress only grows', async () => {
    await openPdf(phone, 'A long file')
    await tapBesideText(phone)
    await phone.tap('Table of contents')
    // The picture has to be drawn, not just its button, which shows that thumbnails work for pages
    // that weren't opened yet.
    await phone.page.getByLabel('Page 6').locator('img').waitFor({ state: 'attached' })
    await phone.tap('Page 6')
    await soon(() => getShownPage(phone)).toBe(6)

    await phone.tap('Document actions')
    await phone.tap('Find in document')
    await phone.type('Find on page...', 'HERON')
    await phone.page.keyboard.press('Enter')
    // The bird is on pages 4, 8 and 12, as filler puts it on each fourth page. From page 6 the
    // next one is on page 8, the second of three.
    await phone.sees('2 of 3')
    await phone.tap('Next')
    await phone.sees('3 of 3')
    await phone.sees(getPages(phone).locator('.highlight.selected'))
    await soon(() => getShownPage(phone)).toBe(12)
    await phone.tap('Done')
    await getPages(phone).locator('.highlight').first().waitFor({ state: 'detached' })
    // Looking something up is no reading.
    await closePdf(phone)
    await openPdf(phone, 'A long file')
    expect(await getShownPage(phone)).toBe(6)

    await tapBesideText(phone)
    await phone.tap('Table of contents')
    // Goes back from 6 to 2 so that place and progress part: the place has to follow, and the
    // progress has to stay where it was.
    await phone.tap('Page 2')
    await soon(() => getShownPage(phone)).toBe(2)
    await phone.tap('Document actions')
    await phone.tap('Appearance')
    await phone.tap('Rotate right')
    await getPages(phone).locator('[data-main-rotation="90"]').first().waitFor()
    await phone.back()
    await phone.seesNo('Rotate right')
    await closePdf(phone)
    await openPdf(phone, 'A long file')
    expect(await getShownPage(phone)).toBe(2)
    // The place is page 2 of 12, while the progress still stands at page 6 of 12.
    await soon(() => onServer(idOf('A long file'))).toMatchObject({
      currentScrollPosition: { pageNumber: 2, scrollDepth: 2 / 12, serializedPosition: null },
      readingPosition: { scrollDepth: 6 / 12 },
    })
  })

  test('pages that are read on beside an open search are kept', async () => {
    await openPdf(phone, 'A long file')
    await chooseAction(phone, 'Find in document')
    await phone.type('Find on page...', 'heron')
    await phone.page.keyboard.press('Enter')
    await phone.sees(getPages(phone).locator('.highlight.selected'))
    // On page 4.
    while ((await getShownPage(phone)) !== 5) {
      // Each drag moves the pages by at most 200 px, which has to stay below the height of a page:
      // the loop ends only when page 5 is the one shown.
      await phone.finger.scroll({ x: 200, y: 400 }, { x: 200, y: 200 })
    }
    await phone.tap('Done')
    await closePdf(phone)
    await openPdf(phone, 'A long file')
    expect(await getShownPage(phone)).toBe(5)
  })

  test('the text begins where a search has led', async () => {
    await openPdf(phone, REPORT)
    await chooseAction(phone, 'Find in document')
    await phone.type('Find on page...', 'Oil the doors')
    await phone.page.keyboard.press('Enter')
    await phone.sees(getPages(phone).locator('.highlight.selected'))
    await phone.tap('Done')
    await pressInBars(phone, 'Document actions')
    await phone.tap('View as text')
    // The words that were searched for belong to the fourth section, so its heading has to be in
    // sight and not the start of the text.
    await phone.sees(getText(phone.page).getByText(/^4\. What we/))
    await pressInBars(phone, 'Document actions')
    await phone.tap('View as PDF')
    await phone.sees(getPages(phone).getByText(/Oil the doors/))
    // Back would be the sheet's as long as it goes.
    await phone.seesNo('View as PDF')
  })

  test('turning the phone turns no page, and the one that then shows counts once it is read on', async () => {
    await openPdf(phone, 'A long file')
    await phone.finger.scroll({ x: 200, y: 300 }, { x: 200, y: 200 })
    // Puts the top of a page at the given share of the window's height. In a window 800 high, a
    // page whose top is at 900 is moved by 900 - 360 = 540 for a share of 0.45. As getShownPage
    // looks a third down, a share above that leaves the page before it as the one shown.
    const showStart = (page: number, share: number) =>
      getSheet(phone, page).evaluate((sheet, share) => {
        const start = sheet.getBoundingClientRect().top - innerHeight * share
        sheet.closest('.pdfViewer')!.parentElement!.scrollBy(0, start)
      }, share)
    const getPlace = () => onServer(idOf('A long file'))!.currentScrollPosition
    const upright = phone.page.viewportSize()!
    const turned = { width: upright.height, height: upright.width }

    await showStart(8, 0.45)
    // A fixed wait, as there is nothing to poll for when a place must not change: a late save has
    // to get the time to happen and be noticed.
    await setTimeout(1500)
    const place = getPlace()
    await phone.page.setViewportSize(turned)
    await setTimeout(1500)
    expect(getPlace()).toEqual(place)

    await phone.finger.scroll({ x: 400, y: 250 }, { x: 400, y: 200 })
    // Page 10 begins at 0.7 of the height, so page 9 is the one that counts until the phone is
    // turned back.
    await showStart(10, 0.7)
    await soon(() => getPlace()?.pageNumber).toBe(9)
    await phone.page.setViewportSize(upright)
    await setTimeout(500)
    await tapBesideText(phone)
    await setTimeout(1500)
    // Neither turning the phone nor a tap in the margin is reading, so the place is still 9; only
    // the drag below makes it 10.
    expect(getPlace()?.pageNumber).toBe(9)
    await phone.finger.scroll({ x: 200, y: 500 }, { x: 200, y: 440 })
    await soon(() => getPlace()?.pageNumber).toBe(10)
  })

  test('a file that is begun anew goes to its start, of which nothing is read yet', async () => {
    await openPdf(phone, 'A long file')
    await tapBesideText(phone)
    await phone.tap('Table of contents')
    await phone.tap('Page 3')
    await soon(() => getShownPage(phone)).toBe(3)
    await phone.tap('Document actions')
    await phone.tap('Edit metadata')
    await phone.tap('Reset')
    await phone.tap('Save')
    await soon(() => getShownPage(phone)).toBe(1)
    await closePdf(phone)
    await openPdf(phone, 'A long file')
    await chooseAction(phone, 'Edit metadata')
    // This button is offered for a file that isn't read, so it tells that the reset has cleared
    // the progress and not only the place.
    await phone.sees('Mark read')
    await phone.back()
    await phone.seesNo('Mark read')
  })

  test('who begins a file anew and goes back to the same page finds it kept', async () => {
    const goToThird = async () => {
      await phone.tap('Table of contents')
      await phone.tap('Page 3')
      await soon(() => getShownPage(phone)).toBe(3)
    }
    await openPdf(phone, 'A long file')
    await tapBesideText(phone)
    await goToThird()
    await phone.tap('Document actions')
    await phone.tap('Edit metadata')
    await phone.tap('Reset')
    await phone.tap('Save')
    await soon(() => getShownPage(phone)).toBe(1)
    // The same page as before the reset, on purpose: if the place were compared with the one kept
    // earlier, it would seem unchanged and not be saved, and the file would open at page 1.
    await goToThird()
    await closePdf(phone)
    await openPdf(phone, 'A long file')
    expect(await getShownPage(phone)).toBe(3)
  })

  test('where a link within the file leads is read to once somebody reads on there', async () => {
    const followLink = async () => {
      await openPdf(phone, 'A scan')
      await phone.tap(getPages(phone).locator('a'))
      await soon(() => getShownPage(phone)).toBe(5)
    }
    await followLink()
    await closePdf(phone)
    // The link is on the first page, so tapping it again also shows that the file has opened there
    // and that the mere jump to page 5 wasn't kept.
    await followLink()
    // A short drag of 60 px stays on the page but counts as reading on, which is what makes the
    // jump last.
    await phone.finger.scroll({ x: 200, y: 400 }, { x: 200, y: 340 })
    await closePdf(phone)
    await openPdf(phone, 'A scan')
    expect(await getShownPage(phone)).toBe(5)
  })

  test('a file without text says so to whoever would hear it, and keeps its pages', async () => {
    await openPdf(phone, 'A scan')
    await tapBesideText(phone)
    await phone.tap('Listen')
    await phone.sees('This PDF has no text to read aloud')
    await closePdf(phone)
    await openPdf(phone, 'A scan')
  })

  test('a link is offered when it is tapped, and nothing opens by itself', async () => {
    const asked: string[] = []
    phone.page.context().on('request', (request) => asked.push(request.url()))
    await openPdf(phone, 'A file with a link')
    await phone.tap(getPages(phone).locator('a'))
    await phone.sees(/harbour\.example\/tides/)
    await phone.back()
    await phone.seesNo(/harbour\.example/)
    // Requests for the tapped link itself are let pass. What must not occur are the addresses that
    // the file would open by itself, one from its start action and one from an action of the page.
    expect(
      asked.filter((url) => url.includes('harbour.example/') && !url.includes('tides')),
    ).toEqual([])
  })

  test('a remark in the margin opens within the screen, in letters as large as anywhere', async () => {
    await openPdf(phone, 'A file with a link')
    // The remark sits close to the right edge of the page, so a box that opened to its right would
    // leave the screen.
    await phone.tap(getPages(phone).locator('.textAnnotation'))
    const remark = getPages(phone).getByText('Which harbour do you mean?')
    await remark.waitFor()
    expect(
      await remark.evaluate((element) => {
        const { left, right, bottom } = element.getBoundingClientRect()
        const isWithin = left >= 0 && right <= innerWidth && bottom <= innerHeight
        return { isWithin, size: getComputedStyle(element).fontSize }
      }),
    ).toEqual({ isWithin: true, size: '16px' })
    await phone.tap(remark)
    await remark.waitFor({ state: 'hidden' })
  })

  test('marks of other programs show what is said to them, one at a time, and can be marked', async () => {
    await openPdf(phone, 'A file with a link')
    const [first, second] = ['Every dusk?', 'Which ships?'].map((it) =>
      getPages(phone).getByText(it),
    )
    // Goes to the second mark and back to the first, so that each remark is seen both to open and
    // to give way to the other.
    for (const [word, shown, hidden] of [
      ['lamp', first, second],
      ['Ships', second, first],
      ['lamp', first, second],
    ] as const) {
      await tapWord(phone, word)
      await shown!.waitFor()
      expect(await hidden!.isVisible()).toBe(false)
    }
    await tapBesideText(phone)
    await first!.waitFor({ state: 'hidden' })
    // This word lies under the mark of the other program, which must not keep it from being
    // selected.
    await select(phone, 'passed')
    await phone.tap('Highlight')
    await soon(() => isMarked('passed')).toBe(true)
  })

  test('a shade that a function gives for each place has its colours', async () => {
    await openPdf(phone, 'A printed gradient')
    const getColour = () =>
      getSheet(phone, 1)
        .locator('canvas')
        .evaluate((canvas: HTMLCanvasElement) => {
          // Near the lower right corner, where the shade is almost at its end. The function drops
          // y and returns 0, 0 and x, so x = 0.97 gives no red and a blue of about 247. Blank
          // paper has as much blue but also full red, which is why both are checked.
          const place = [canvas.width - 20, canvas.height - 20] as const
          const [red, , blue] = canvas.getContext('2d')!.getImageData(...place, 1, 1).data
          return { red, isBlue: blue! > 200 }
        })
    await soon(getColour).toEqual({ red: 0, isBlue: true })
  })

  test('a file that was opened once opens without a connection, with its scans and foreign fonts', async () => {
    await openPdf(phone, 'A scan')
    await closePdf(phone)
    // Cut off only after the file was opened and closed once. Page 6 wasn't visited then, so its
    // font and its picture have to be at hand without having been shown.
    await phone.page.context().setOffline(true)
    await openPdf(phone, 'A scan')
    await tapBesideText(phone)
    await phone.tap('Table of contents')
    await phone.tap('Page 6')
    await getWords(phone, '日本').waitFor()
    const getShade = () =>
      getSheet(phone, 6)
        .locator('canvas')
        .evaluate((canvas: HTMLCanvasElement) => [
          ...canvas.getContext('2d')!.getImageData(50, canvas.height - 50, 1, 1).data,
        ])
    // The scan is a black square stretched over the lower part of the page. The last number tells
    // it from a canvas that is still blank, where it would be 0.
    await soon(getShade).toEqual([0, 0, 0, 255])
  })
})

describe('a file that does not show', () => {
  test.each([
    ['A cut file', "The file is damaged, or it isn't a PDF."],
    ['No PDF at all', "The file is damaged, or it isn't a PDF."],
    ['An empty file', "The server doesn't have its file right now."],
  ])('%s says why', async (title, message) => {
    // A plain tap and not openPdf, which waits for the text of a page that never comes here.
    await phone.tap(title)
    await phone.sees(message)
    await phone.sees('Back')
  })

  test('an answer without a byte is called empty', async () => {
    // Ordered before the tap, so that it meets the download. The same file gives another message
    // in the cases above, where the server has nothing to send; here it answers with success and
    // no bytes.
    server.controls.orderFault({ path: '/ombrel/document_raw_content', status: 200, body: '' })
    await phone.tap('An empty file')
    await phone.sees('This PDF is empty')
  })

  test('a locked one asks for its password until it is right', async () => {
    await phone.tap('A locked file')
    // A wrong password first, to see that the question stays open and takes another.
    await phone.type('Password', 'open')
    await phone.tap('Unlock')
    await phone.sees("That password isn't right.")
    await phone.type('Password', 'sesame')
    await phone.tap('Unlock')
    await phone.sees(getSheet(phone, 1))
  })

  test('a download that broke off can be tried again', async () => {
    server.controls.orderFault({ path: '/ombrel/document_raw_content', dropConnection: 'during' })
    // No test before this one opens the file, which matters because a file that was opened once is
    // at hand without a download.
    await phone.tap('A late file')
    await phone.sees("Couldn't download this PDF")
    // The fault strikes one download only, so the second try gets the whole file.
    await phone.tap('Try again')
    await getWords(phone, 'Leaf 1').waitFor()
  })
})
