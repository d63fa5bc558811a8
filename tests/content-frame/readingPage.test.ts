/*
 * Opens articles and books in the reading page and checks what a reader meets: where a text opens,
 * how it is laid out, how touch, wheel, keys and links move it, and what the page tells the app.
 * The host plays the app's part: tests open a text through it, call the page's methods on its gate
 * and look at the events that the page sent. It is shared by all tests, so styles set in one of
 * them reach the next unless they are put back. The helpers build chapters with known ids and node
 * counts, so that positions can be worked out by hand.
 */
import { afterEach, beforeAll, describe, expect, test } from 'vitest'
import { Category } from '#/foundations/documents/documentEnums'
import { DeferredPromise } from '#/foundations/errors'
import { openBrowser } from '../chromium'
import { type Chapter, ReadingPage, SCREEN } from './readingPage'

let host: ReadingPage
beforeAll(async () => {
  host = await ReadingPage.start(await openBrowser())
})
// A problem that the page reported fails the test even when its own expectations held. Taking the
// entries out with splice leaves an empty list for the next test.
afterEach(async () => {
  await host.close()
  expect(host.problems.splice(0)).toEqual([])
})

/**
 * Ends in a blank, so that repeats do not run together.
 */
const SENTENCE = 'The harbour was quiet, and the boats lay on the sand until the water came back. '
const ARABIC = `<p>${'كان الميناء هادئا والقوارب على الرمل حتى عاد الماء. '.repeat(6)}</p>`
/**
 * Puts no white space between the paragraphs, so a paragraph's number is also its index among the
 * nodes. The name keeps ids apart where two runs stand in one page.
 */
const paragraphs = (count: number, name = 'p') =>
  Array.from(
    { length: count },
    (_, index) => `<p id="${name}${index}">${index}. ${SENTENCE.repeat(3)}</p>`,
  ).join('')

/**
 * Every chapter has its container, and one that is not loaded has an empty one. Loaded is not the
 * same as shown: a neighbour of the current chapter is in the page but has no height.
 */
const getLoadedChapters = () =>
  host.page.$$eval('.qv-chunk-container', (containers) =>
    containers
      .filter((container) => container.hasChildNodes())
      .map((container) => (container as HTMLElement).dataset['chunkId']),
  )

/**
 * Goes by height and not by content, so a chapter with nothing in it can still be found as the one
 * shown.
 */
const getShownChapters = () =>
  host.page.$$eval('.qv-chunk-container', (containers) =>
    containers
      .filter((container) => (container as HTMLElement).offsetHeight > 0)
      .map((container) => (container as HTMLElement).dataset['chunkId']),
  )

describe('an article', () => {
  test('opens again at the same line', async () => {
    await host.openArticle(paragraphs(60))
    // The report at the end of a scroll carries the place, and toReadingPosition turns it into
    // what the next opening takes.
    const report = await host.scrollTo(3333)
    const top = await host.getTop('#p30')
    await host.close()

    await host.openArticle(paragraphs(60), { position: host.toReadingPosition(report) })
    // A precision of 0 allows half a pixel, so the paragraph has to stand at the same height and
    // not just nearby.
    expect(await host.getTop('#p30')).toBeCloseTo(top, 0)
  })

  test('opens about where it was left when its text has changed', async () => {
    // Sixty paragraphs have no node 977, so only the depth is of use. Half of 60 is about
    // paragraph 30, and the screen may lie anywhere between 25 and 35.
    const position = { scrollDepth: 0.5, serializedPosition: '0/977:3' }
    await host.openArticle(paragraphs(60), { position })
    const [top, bottom] = [await host.getTop('#p25'), await host.getTop('#p35')]
    expect(top).toBeLessThan(SCREEN.height)
    expect(bottom).toBeGreaterThan(0)
  })

  test('without any text opens all the same', async () => {
    await host.openArticle('')
    expect(await host.page.isVisible('.document-root')).toBe(true)
  })

  test('in Hebrew that speaks of code shows it from the left', async () => {
    await host.openArticle('<p>הפקודה <code>print()</code> מדפיסה</p>')
    // Measures the "p" and the two brackets of print(). Brackets have no direction of their own,
    // and in a line that runs from the right the closing ones would move to the left of the word.
    const lefts = await host.page.$eval('code', ({ firstChild }) =>
      [0, 5, 6].map((index) => {
        const sign = new Range()
        sign.setStart(firstChild!, index)
        sign.setEnd(firstChild!, index + 1)
        return sign.getBoundingClientRect().left
      }),
    )
    // Sorted by their left edges the three signs must keep their order.
    expect(lefts).toEqual(lefts.toSorted((a, b) => a - b))
  })

  test('shows facts in rows, and the columns of a newsletter below one another', async () => {
    const table = (...rows: string[][]) =>
      `<table>${rows.map((row) => `<tr>${row.map((cell) => `<td><p>${cell}</p></td>`).join('')}</tr>`).join('')}</table>`
    const picture = '<img src="boat.png">'
    const long = SENTENCE.repeat(9)
    const tables = [
      table(['Do', 'Don’t'], ['Wear gloves', 'Smoke']),
      table(['1 May', SENTENCE, picture], ['2 May', SENTENCE, ''], ['3 May', SENTENCE, '']),
      table([picture, SENTENCE], [picture, SENTENCE]),
      table(['', SENTENCE, ''], ['', SENTENCE, ''], ['', SENTENCE, '']),
      table(['Ferries', 'Trains']),
      // News and events in a letter, but a law and its draft on a page.
      table(['In force', 'Draft'], [long, long]),
      table(['4.1', long, 'Ask'], ['4.2', SENTENCE, ''], ['4.3', SENTENCE, 'Pay']),
    ]
    // A table counts as shown in rows when the first cell of its first row ends before the second
    // begins. What comes back are the indices of such tables in the list above.
    const findThoseInRows = () =>
      host.page.$$eval('table', (all) =>
        all.flatMap(({ rows }, index) => {
          const [first, second] = [...rows[0]!.cells].map((cell) => cell.getBoundingClientRect())
          return first!.right <= second!.left ? [index] : []
        }),
      )
    await host.openArticle(tables.join(''), { category: Category.Email })
    // In a letter only the short pairs (0) and the dated entries (1) stay in rows. On a page the
    // law with its draft (5) and the numbered clauses (6) do so too, while pictures beside text
    // (2), empty side columns (3) and a single row of two (4) are still stacked.
    expect(await findThoseInRows()).toEqual([0, 1])
    await host.close()
    await host.openArticle(tables.join(''))
    expect(await findThoseInRows()).toEqual([0, 1, 5, 6])
    await host.close()
    // An old page has its menu beside all of its text.
    await host.openArticle(table(['Contents', 'Welcome'], ['Boats', long]))
    expect(await findThoseInRows()).toEqual([])
  })

  test('a timetable fits the screen, and no icon lies over the figures beside it', async () => {
    const row = `<tr><th>Old Mill</th>${'<td>10:12</td>'.repeat(6)}</tr>`
    const sun = `<svg xmlns="http://www.w3.org/2000/svg" width="60" height="60"/>`
    const day = `<td><img src="data:image/svg+xml,${encodeURIComponent(sun)}"> <b>12°</b></td>`
    await host.openArticle(
      `<table>${row.repeat(3)}</table><table><tr>${'<th>Day</th>'.repeat(7)}</tr><tr>${day.repeat(7)}</tr></table>`,
    )
    // Each row has a heading and six figures, so the cell with index 5 is the last one of the
    // first row and marks the table's right edge.
    const { x, width } = (await host.page.locator('td').nth(5).boundingBox())!
    expect(x + width).toBeLessThanOrEqual(SCREEN.width)
    // Lists for each day the left edge of the cell and then the right edge of its widest content.
    // If the list is in rising order, nothing in a cell reaches into the next one.
    const edges = await host.page.$$eval('td:has(img)', (cells) =>
      cells.flatMap((cell) => [
        cell.getBoundingClientRect().left,
        Math.max(...[...cell.children].map((it) => it.getBoundingClientRect().right)),
      ]),
    )
    // Seven days give two edges each. The count guards the order check, which an empty list would
    // pass.
    expect(edges).toHaveLength(14)
    expect(edges).toEqual(edges.toSorted((a, b) => a - b))
  })

  test('pictures of a letter that is made for computers are whole, and small ones stay small', async () => {
    const wide = `<svg xmlns="http://www.w3.org/2000/svg" width="1200" height="600"/>`
    // The picture itself is 1200 wide. The first three name widths or limits of 564 and more in
    // various spellings and have to fill the column, while the last is limited to 120 and has to
    // keep that.
    const pictures = [
      'width="564" style="max-width:1200px; display: inline !important"',
      'width="600" style="width: 100%; max-width: 600px; height: auto"',
      'style="MAX-WIDTH: 600px !important"',
      'width="600" style="max-width:120px"',
    ].map((it) => `<p><img ${it} src="data:image/svg+xml,${encodeURIComponent(wide)}"></p>`)
    await host.openArticle(pictures.join(''), { category: Category.Email })
    const widths = () => host.page.$$eval('p img', (all) => all.map((it) => it.clientWidth))
    const column = SCREEN.width - 32
    // Polls, because a picture has its width only after it has loaded.
    await expect.poll(widths).toEqual([column, column, column, 120])
  })

  test.each([
    ['998 to 1000', '<ol start="998">', 3],
    ['I to XXIV', '<ol type="I">', 24],
    ['xxviii from the right', '<ol dir="rtl" type="i" start="28">', 1],
    ['XVIII down to XVI', '<ol type="I" reversed start="18">', 3],
  ])('shows the whole numbers %s of a list in large letters', async (_name, list, count) => {
    await host.setStyles({ fontSize: 40 })
    await host.openArticle(`${list}${'<li>Pay the rent</li>'.repeat(count)}`)
    // Finds how much room is left beside the widest number: the space between the screen's edge
    // and the items, less the width of the numbers. Above zero means that no number is cut off. A
    // list from the right is measured from the right edge.
    const room = await host.page.$eval('ol', (element) => {
      const items = [...element.querySelectorAll('li')]
      const isFromLeft = element.dir !== 'rtl'
      const { left, right } = items[0]!.getBoundingClientRect()
      // Only numbers within the text can be measured.
      const measure = (position: string) => {
        // With the items emptied, the padding gone and the numbers moved inside, the list shrinks
        // to the width of its widest number. This spoils the layout, so the items' edges are read
        // beforehand.
        element.style.cssText += `; width: max-content; padding: 0; list-style-position: ${position}`
        for (const item of items) {
          item.textContent = ''
        }
        return element.getBoundingClientRect().width
      }
      return (isFromLeft ? left : innerWidth - right) - measure('inside')
    })
    // Put back before the expectation, so that a failure does not leave the large letters to the
    // next test.
    await host.setStyles({})
    expect(room).toBeGreaterThan(0)
  })

  test('leaves the room beside an icon to the words of a note, also in large letters', async () => {
    await host.setStyles({ fontSize: 40 })
    const draw = (width: number) =>
      `<img src="data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="25"/>`)}">`
    await host.openArticle(
      `<table><tr><td rowspan="2">${draw(25)}</td><th>Warnung</th></tr><tr><td><p>Der Sitzungsmanager.</p></td></tr></table>
      <table><tr><th>Sum</th><td>${draw(900)}</td></tr></table>`,
    )
    // Gives for each table how far its content runs over and how wide its picture is, the latter
    // cut at 100. The icon must keep its 25 pixels. The picture of 900 may shrink to fit, but not
    // below 100.
    const getMeasures = () =>
      host.page.$$eval('table', (tables) =>
        tables.map((table) => [
          table.scrollWidth - table.clientWidth,
          Math.min(100, table.querySelector('img')!.offsetWidth),
        ]),
      )
    await expect.poll(getMeasures).toEqual([
      [0, 25],
      [0, 100],
    ])
    await host.setStyles({})
  })

  test('that is a mail in its own styling lies on the whole of its ground', async () => {
    // The view is switched on in two places, on the host and in the styles, and both have to be
    // put back.
    host.isOriginalEmailView = true
    await host.setStyles({ isEmailOriginalView: true })
    const picture = '<img src="data:image/gif;base64,R0lGODlhAQABAAAAACw=" width="640" height="9">'
    await host.openArticle(
      `<body bgcolor="#101820" text="#fff"><table width="640" cellpadding="10" cellspacing="0"><tr><td style="padding: 0">${picture}</td></tr><tr><td>${paragraphs(3)}</td></tr></table></body>`,
    )
    const getEnds = (selector: string) =>
      host.page.$eval(selector, (it) => {
        const { left, right } = it.getBoundingClientRect()
        return [left, right]
      })
    // Measured while the mail view is still on, and compared only after it has been switched off.
    const [ground, table] = [await getEnds('.qv-mail-body'), await getEnds('table')]
    host.isOriginalEmailView = false
    await host.setStyles({})
    // The coloured ground reaches both edges of the screen, while the table, 640 wide in its
    // markup, is fitted between margins of 10 pixels.
    expect([ground, table]).toEqual([
      [0, SCREEN.width],
      [10, SCREEN.width - 10],
    ])
  })

  test('shows its new text when it was fetched again', async () => {
    await host.openArticle(paragraphs(3))
    await host.openAgainWith('<p>New words</p>')
    expect(await host.page.textContent('#document-text-content')).toBe('New words')
  })

  test('the text caret goes on from the place on the screen', async () => {
    await host.openArticle(paragraphs(60))
    // The second round goes back up, so a caret left near 3000 by the first would be found far off
    // the screen.
    for (const top of [3000, 500]) {
      await host.scrollTo(top)
      await host.page.keyboard.press('ArrowLeft')
      const { x, y } = await host.page.evaluate(() =>
        getSelection()!.anchorNode!.parentElement!.getBoundingClientRect().toJSON(),
      )
      // What is measured is the whole paragraph, which may begin a little above the screen
      // although the caret's line is on it, hence the 100 pixels. The scroll position is compared
      // along with it so that a failure names its round.
      expect({ top, isShown: x >= 0 && y > -100 && y < SCREEN.height }).toEqual({
        top,
        isShown: true,
      })
    }
  })

  test('reports depths from 0 to 1', async () => {
    await host.openArticle(paragraphs(60))
    const depths = []
    // The last value is far beyond the end. The browser stops at the bottom, where the depth has
    // to be exactly 1 and the sound is played once.
    for (const top of [10, 5000, 1_000_000]) {
      const { currentScrollPositionData } = await host.scrollTo(top)
      depths.push(currentScrollPositionData.scrollDepthWithinChunk)
    }
    expect(depths[0]).toBeLessThan(0.01)
    expect(depths[1]).toBeGreaterThan(0.2)
    expect(depths[1]).toBeLessThan(0.8)
    expect(depths[2]).toBe(1)
    expect(host.sent('play_sound')).toEqual([{ sound: 'click-done' }])
  })
})

/**
 * The heading and the paragraphs are all top-level nodes, so there is one node more than there are
 * paragraphs. The count must fit the html, because positions count through the nodes of the
 * chapters before.
 */
const chapter = (id: string, count = 20): Chapter => ({
  id,
  html: `<h1 id="${id}-title">Chapter ${id}</h1>${paragraphs(count, `${id}-`)}`,
  nodeCount: count + 1,
})
const BOOK = ['a', 'b', 'c', 'd', 'e'].map((id) => chapter(id))

describe('a book', () => {
  test('has only the chapter on the screen and its neighbours in the page', async () => {
    await host.openBook(BOOK)
    // The first chapter has a neighbour on one side only. In the second, three chapters are
    // loaded.
    expect(await getLoadedChapters()).toEqual(['a', 'b'])
    expect(await getShownChapters()).toEqual(['a'])
  })

  test('a pull past the end leads to the next chapter, and back again', async () => {
    await host.openBook(BOOK)
    await host.scrollTo(1_000_000)
    // Drops the events of the scroll to the end, so that the feedback and the report below come
    // from the pull alone.
    host.forget()
    // The finger moves up by 201 pixels in all, from 700 to 499. The feedback for it is two light
    // ticks and then a heavy one.
    await host.touch([200, 700], [200, 650], [200, 600], [200, 499])
    await expect.poll(getShownChapters).toEqual(['b'])
    expect(await host.getTop('#b-title')).toBeLessThan(SCREEN.height / 2)
    expect(host.sent('haptics_feedback').map((event) => event?.style)).toEqual([
      ...['light', 'light', 'heavy'],
    ])
    // The new place is told even if nobody scrolls there.
    const report = await host.waitFor('scroll_end')
    expect(report.currentScrollPositionData).toMatchObject({ chunkIndex: 1 })
    expect(await getLoadedChapters()).toEqual(['a', 'b', 'c'])

    // The header stands above the first chapter, so it goes away with that chapter and comes back
    // with it.
    expect(await host.page.isVisible('#QVHeaderContainer')).toBe(false)

    await host.touch([200, 300], [200, 350], [200, 501])
    await expect.poll(getShownChapters).toEqual(['a'])
    expect(await host.page.isVisible('#QVHeaderContainer')).toBe(true)
    // Going back arrives at the end of the chapter before and not at its beginning: the last of
    // its 20 paragraphs is on the screen.
    await expect.poll(() => host.getTop('#a-19')).toBeLessThan(SCREEN.height)
  })

  test('a mouse turns its wheel at the end, after a rest', async () => {
    await host.openBook(BOOK)
    // Turns the wheel without a break and then rests for 400 milliseconds. The rest is what
    // separates one movement from the next: five turns in a row stop at the end of the chapter,
    // and only a turn after the rest leads on.
    const turnWheel = async (times: number) => {
      for (let i = 0; i < times; i++) await host.page.mouse.wheel(0, 2000)
      await host.page.waitForTimeout(400)
    }
    await host.page.mouse.move(200, 400)
    await turnWheel(5)
    expect(await getShownChapters()).toEqual(['a'])
    await turnWheel(1)
    await expect.poll(getShownChapters).toEqual(['b'])
  })

  test('a further press of a key at the end leads on, and at the top back', async () => {
    await host.openBook(BOOK)
    const { keyboard } = host.page
    // At the top of the first chapter there is nothing to go back to, so this press must change
    // nothing.
    await keyboard.press('PageUp')
    await keyboard.press('End')
    const getDepth = () =>
      host.sent('scroll_end').at(-1)!.currentScrollPositionData.scrollDepthWithinChunk
    await expect.poll(getDepth).toBe(1)
    expect(await getShownChapters()).toEqual(['a'])
    // Each key starts from where the one before it arrived. Leading on ends at the top of b, where
    // PageUp leads back, and that ends at the bottom of a, where the blank leads on again.
    for (const [key, shown] of [
      ['PageDown', 'b'],
      ['PageUp', 'a'],
      [' ', 'b'],
      ['ArrowUp', 'a'],
    ] as const) {
      await keyboard.press(key)
      await expect.poll(getShownChapters).toEqual([shown])
      // Waits for a report from the new place, so that the next key is not pressed while the
      // chapter is still changing.
      host.forget()
      await host.waitFor('scroll_end')
    }
  })

  test.each([false, true])(
    'a screen reader goes on by a button, in pages: %s',
    async (isPaginatedMode) => {
      await host.setStyles({ isPaginatedMode })
      await host.openBook(BOOK, { isPaginatedMode })
      host.forget()
      // Pressed without a pointer.
      await host.page
        .getByRole('button', { name: 'Next chapter' })
        .evaluate((button) => (button as HTMLElement).click())
      await expect.poll(getShownChapters).toEqual(['b'])
      await host.waitFor('scroll_end')
      await host.setStyles({})
    },
  )

  test('opens in the chapter where it was left', async () => {
    // Each chapter has 21 nodes, so 74 - 3 * 21 = 11 is a node of the fourth chapter, d. Its node
    // 0 is the heading, which makes node 11 the paragraph d-10. The offset 5 lies in text 0 of
    // that.
    await host.openBook(BOOK, { position: { scrollDepth: 0.6, serializedPosition: '0/74:5' } })
    expect(await getShownChapters()).toEqual(['d'])
    // A negative precision widens the tolerance: -1.5 allows about 16 pixels either way.
    expect(await host.getTop('#d-10')).toBeCloseTo(150, -1.5)
  })

  test('a chapter with nothing in it does not stop the reader', async () => {
    const empty = { id: 'empty', html: '', nodeCount: 0 }
    await host.openBook([chapter('a'), empty, chapter('b')])
    // Sent before the table of contents has been set up, this must neither move the text nor raise
    // a problem.
    await host.gate.emit('scroll-to-active-heading', 'unheard')
    await host.gate.methods.mobileInitTableOfContents(Category.EPUB, [])
    // A chapter is picked by the path of its file, here made of its id. The empty one has to be
    // shown like any other, and the way on from it must stay open.
    await host.gate.emit('scroll-to-active-heading', 'text/empty.xhtml')
    await expect.poll(getShownChapters).toEqual(['empty'])
    await host.gate.emit('scroll-to-active-heading', 'text/b.xhtml')
    await expect.poll(getShownChapters).toEqual(['b'])
  })

  test('who picks a chapter that has yet to come sees that it is on its way', async () => {
    await host.openBook(BOOK)
    await host.gate.methods.mobileInitTableOfContents(Category.EPUB, [])
    await host.gate.methods.mobileSetIsSlowChunkLoadingEnabled(true)
    // Only a and b are loaded at the beginning, so d has to be fetched, and with slow loading
    // switched on that takes long enough for the spinner to appear.
    await host.gate.emit('scroll-to-active-heading', 'text/d.xhtml')
    const spinner = host.page.locator('.chunk-loading-spinner-active')
    await spinner.waitFor({ state: 'attached', timeout: 2000 })
    // Loading goes on at full speed from here, and the spinner has to go once the chapter is
    // there.
    await host.gate.methods.mobileSetIsSlowChunkLoadingEnabled(false)
    await expect.poll(getShownChapters, { timeout: 10_000 }).toEqual(['d'])
    await spinner.waitFor({ state: 'detached' })
  })

  test('its pictures come from the app, once near the screen', async () => {
    const dot = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw=='
    // The app knows pictures by their path in the book, while the chapter names them relative to
    // its own file, so ../images/near.png has to be resolved to images/near.png.
    host.images = { 'images/near.png': dot, 'images/far.png': dot }
    // The name 100%.png is no valid percent encoding, and decoding it would throw. The nodes are 1
    // + 40 + 1 = 42.
    const html = `<p><img src="../images/near.png"><img src="100%.png"></p>${paragraphs(40)}<p><img src="../images/far.png"></p>`
    const manifest = {
      1: { id: '1', type: 'IMAGE', filename: 'images/near.png', image_width: 80, image_height: 40 },
    } as const
    await host.openBook([{ id: 'a', html, nodeCount: 42 }, chapter('b')], {}, manifest)
    const getSources = () =>
      host.page.$$eval('#document-text-content img', (images) =>
        images.map((image) => image.getAttribute('src')),
      )
    // The picture behind 40 paragraphs is still without a source. The one that the app does not
    // have keeps the name from the book.
    await expect.poll(getSources).toEqual([dot, '100%.png', ''])
    await host.scrollTo(1_000_000)
    await expect.poll(getSources).toEqual([dot, '100%.png', dot])
  })
})

describe('links', () => {
  test('inside an article scroll, others are told to the app', async () => {
    await host.openArticle(
      `<p><a id="in" href="#p30"><b>Note</b></a> <a id="out" href="https://example.com/x">Site</a></p>${paragraphs(40)}`,
    )
    await host.page.click('#out')
    // The address goes to the app as an event, and the page itself must not leave for it.
    expect(host.sent('link-clicked')).toEqual(['https://example.com/x'])
    expect(host.page.url()).not.toContain('example.com')
    // Clicks the bold word inside the link, so the link has to be found from an element within it.
    await host.page.click('#in b')
    await expect.poll(() => host.getTop('#p30')).toBeCloseTo(150, 0)
  })

  test('lead to a picture', async () => {
    await host.openArticle(
      `<p><a href="#map">Map</a></p>${paragraphs(20)}<img id="map" src="map.png">${paragraphs(20, 'q')}`,
    )
    await host.page.click('text=Map')
    // The picture is looked up by its tag, as pictures carry ids like img-index-0 in the page,
    // which other tests here rely on.
    await expect.poll(() => host.getTop('#document-text-content img')).toBeCloseTo(150, 0)
  })

  test('can be gone to by their address and words', async () => {
    // All three links have the same words, so the address has to decide between them. Twenty
    // paragraphs before each keep them apart on the screen.
    const links = ['/rivers', '/rivers?page=2', '/lakes'].map(
      (path) => `${paragraphs(20)}<p><a href="https://example.com${path}">Read on</a></p>`,
    )
    await host.openArticle(links.join(''))
    const url = 'https://www.example.com/rivers'
    await host.gate.methods.scrollToAnchor({ url, anchorText: 'Read on' })
    // The address asked for has a www and no query, and the link expected on the screen is the
    // second one, whose address goes on with page=2.
    const link = 'a[href$="page=2"]'
    expect(await host.getTop(link)).toBeGreaterThan(0)
    expect(await host.getTop(link)).toBeLessThan(SCREEN.height)
  })

  test('lead from chapter to chapter', async () => {
    // The first chapter shrinks to one paragraph with the link, so its node count becomes 1. The
    // link names a file and an id within it, and that chapter is not loaded yet.
    const first = { ...chapter('a'), html: '<p><a href="d.xhtml#d-7">On</a></p>', nodeCount: 1 }
    await host.openBook([first, ...BOOK.slice(1)])
    await host.page.click('text=On')
    await expect.poll(getShownChapters).toEqual(['d'])
    await expect.poll(() => host.getTop('#d-7')).toBeCloseTo(150, 0)
  })
})

describe('find in document', () => {
  // Puts the word into the paragraphs with the given numbers. The bracket in front of the number
  // belongs to the paragraph's tag and keeps 3 from matching 13.
  const withWord = (id: string, ...places: number[]): Chapter => {
    const { html, nodeCount } = chapter(id)
    const found = places.reduce(
      (text, place) => text.replace(`>${place}. `, `>${place}. A Whale? `),
      html,
    )
    return { id, html: found, nodeCount }
  }
  // The count may be reported more than once while chapters are searched, so the last report is
  // the one that holds.
  const getCount = () => host.sent('find-in-document-occurrence-count-updated').at(-1)
  // Matches are drawn as CSS highlights, which leave no elements in the text, so they are read
  // from the browser's registry. The current match is told by the id of its paragraph.
  const getMarked = () =>
    host.page.evaluate(() => ({
      all: CSS.highlights.get('search-results')?.size ?? 0,
      current: [...(CSS.highlights.get('search-results-active') ?? [])].map(
        (range) => (range as Range).startContainer.parentElement!.id,
      ),
    }))

  test('goes from match to match, chapter by chapter', async () => {
    await host.openBook([chapter('a'), withWord('b', 3, 9), chapter('c'), withWord('d', 5)])
    // The sought word differs from the text in case, and its question mark has to be taken as it
    // stands.
    await host.gate.methods.findInDocumentInit('whale?')
    await expect.poll(getCount).toEqual({ count: 3, isExhaustive: true })
    // There are three matches in the book, but only the two in the shown chapter are marked.
    // Chapter a has none, so the search has moved on to b.
    expect(await getMarked()).toEqual({ all: 2, current: ['b-3'] })

    // Occurrences count from 0 through the whole book: 0 and 1 are in b, so 2 is the one in d.
    await host.gate.methods.findInDocumentGoToOccurrence(2)
    expect(await getMarked()).toEqual({ all: 1, current: ['d-5'] })
    expect(await host.getTop('#d-5')).toBeCloseTo(300, -1.5)

    await host.gate.methods.findInDocumentReset()
    expect(await getMarked()).toEqual({ all: 0, current: [] })
  })

  test('without a match or a word it ends', async () => {
    await host.openArticle(paragraphs(3))
    await host.gate.methods.findInDocumentInit('nowhere')
    // A word that is not found still gets an exhaustive count of 0, and both this search and the
    // empty one have to report that they are finished.
    expect(getCount()).toEqual({ count: 0, isExhaustive: true })
    await host.gate.methods.findInDocumentInit('')
    expect(host.sent('find-in-document-finished')).toHaveLength(2)
  })
})

test('the table of contents lists the headings and follows the reader', async () => {
  await host.openArticle(
    `<h2>One</h2>${paragraphs(20)}<h3 id="two" data-qv-toc-title="Second">Two</h3>${paragraphs(20, 'q')}`,
  )
  await host.gate.methods.mobileInitTableOfContents(Category.Article)
  const { tableOfContentsData } = await host.waitFor('table_of_contents')
  // Levels count from the highest heading in the text, so h2 becomes 1 and h3 becomes 2. A heading
  // without an id is given one, and a title in its data attribute goes before its words.
  expect(tableOfContentsData).toEqual([
    { id: 'h__0', headingDisplay: 'One', headingLevel: 1 },
    { id: 'two', headingDisplay: 'Second', headingLevel: 2 },
  ])
  // At 600 pixels the second heading is still far below, so the first is the current one.
  await host.scrollTo(600)
  expect(await host.waitFor('toc_current_heading')).toEqual({ headingId: 'h__0' })
  await host.gate.emit('scroll-to-active-heading', 'two')
  // The scroll before may still be told of.
  await expect.poll(() => host.sent('toc_current_heading').at(-1)).toEqual({ headingId: 'two' })
})

test('headings of one id are each found, and links lead to the first of them', async () => {
  const version = (name: string) =>
    `<h2>${name}</h2><h3 id="added">Added</h3>${paragraphs(20, name)}`
  // Lists six headings, a name and an "Added" for each version, and the three "Added" share one id
  // in the markup.
  await host.openArticle(
    `<p><a id="in" href="#added">Added</a></p>${version('v3')}${version('v2')}${version('v1')}`,
  )
  await host.gate.methods.mobileInitTableOfContents(Category.Article)
  const { tableOfContentsData } = await host.waitFor('table_of_contents')
  await host.page.click('#in')
  await expect.poll(() => host.getTop('#added')).toBeCloseTo(150, -1)
  // Index 3 is the "Added" of the second version, after v3, Added and v2. Its id in the table has
  // to lead there and not to the first element with the id from the markup.
  const { id } = tableOfContentsData[3]!
  await host.gate.emit('scroll-to-active-heading', id)
  await expect.poll(() => host.getTop('h3:nth-of-type(2)')).toBeCloseTo(150, -1)
  await expect.poll(() => host.sent('toc_current_heading').at(-1)).toEqual({ headingId: id })
})

test('the button at the end takes shape with the last pixels and finishes the document', async () => {
  await host.openArticle(paragraphs(20))
  await host.gate.methods.updateEndOfReadingText('Archive <and next')
  // With 45 pixels to go, the drawing has to stand half a second into its animation, which the
  // negative delay does.
  await host.scrollToBottom(45)
  expect(
    await host.page.$eval('#end-of-reading', (svg) => (svg as SVGElement).style.cssText),
  ).toContain('animation-delay: -0.5s')
  await host.scrollToBottom(0)
  expect(host.sent('play_sound')).toEqual([{ sound: 'click-done' }])
  // Goes 200 pixels up and returns to the end. The second arrival plays no sound.
  await host.scrollToBottom(200)
  await host.scrollToBottom(0)
  expect(host.sent('play_sound')).toEqual([])
  // So soon after the opening it would pass for a second touch.
  await host.page.waitForTimeout(600)
  await host.page.click('#end-of-reading')
  expect(host.sent('go_to_next_doc_or_exit')).toHaveLength(1)
  // Beside it, a tap turns the page.
  const { y, height } = (await host.page.locator('#end-of-reading-button').boundingBox())!
  // The click is at the height of the button but 18 pixels from the left edge, so the count of 1
  // below must not grow.
  await host.page.mouse.click(18, y + height / 2)
  expect(host.sent('go_to_next_doc_or_exit')).toHaveLength(1)
  // The bracket in the label has to appear as a character and must not begin a tag.
  expect(await host.page.textContent('#end-of-reading-text')).toBe('Archive <and next')
})

test('a text that opens at its end is not finished by a second touch on the button of the one before', async () => {
  // Depth 1 opens the text at its end, so the button is under the finger from the start.
  const position = { scrollDepth: 1, serializedPosition: null }
  await host.openArticle(paragraphs(20), { position })
  await host.close()
  // Runs inside the page and is started before the opening: it looks at every frame until the text
  // is no longer transparent and clicks at once. It is awaited only afterwards, as both have to go
  // on at the same time.
  const touch = host.page.evaluate(async () => {
    while (document.querySelector('.document-root.transparent')) {
      await new Promise(requestAnimationFrame)
    }
    document
      .querySelector<SVGElement>('#end-of-reading-text')!
      .dispatchEvent(new MouseEvent('click', { bubbles: true }))
  })
  await host.openArticle(paragraphs(20), { position })
  await touch
  expect(host.sent('go_to_next_doc_or_exit')).toEqual([])
})

test('in pages, a tap too many at the end does not finish the document', async () => {
  await host.setStyles({ isPaginatedMode: true })
  await host.openArticle(paragraphs(6), { isPaginatedMode: true })
  // Lets the time pass in which a touch right after the opening is ignored, so that only the
  // arrival at the last page is tested below.
  await host.page.waitForTimeout(600)
  const button = host.page.locator('#end-of-reading')
  // Pages lie side by side, so the button is on the screen once its left edge is less than one
  // screen width away.
  const isShown = () => button.evaluate((it) => it.getBoundingClientRect().left < innerWidth)
  while (!(await isShown())) {
    await host.page.mouse.click(SCREEN.width - 20, 300)
  }
  const press = () =>
    host.page
      .locator('#end-of-reading-text')
      .evaluate((it) => it.dispatchEvent(new MouseEvent('click', { bubbles: true })))
  // The first press comes right after the turn that brought the button and has to be ignored.
  // After 650 milliseconds the same press counts.
  await press()
  expect(host.sent('go_to_next_doc_or_exit')).toEqual([])
  await host.page.waitForTimeout(650)
  await press()
  expect(host.sent('go_to_next_doc_or_exit')).toHaveLength(1)
})

test.each([
  (id: string) => `<span id="${id}"></span>`,
  (id: string) => `<p><a id="${id}"></a></p> <div><br><br></div>`,
])(
  'in pages, a link to an empty mark before a heading leads to the page of the heading (%#)',
  async (makeMark) => {
    await host.setStyles({ isPaginatedMode: true })
    // The first paragraph grows by 7 words with each chapter, from 30 to 233, so that marks and
    // headings fall on many different heights of a page. A mark at the foot of one page with its
    // heading on the next is the case that matters.
    const chapters = Array.from(
      { length: 30 },
      (_, at) =>
        `<p>${'word '.repeat(30 + at * 7)}</p>${makeMark(`m${at}`)}<h2 id="h${at}">Chapter ${at}</h2><p>${SENTENCE.repeat(9)}</p>`,
    )
    await host.openArticle(
      `<p>${chapters.map((_, at) => `<a id="to${at}" href="#m${at}">${at}</a> `).join('')}</p>${chapters.join('')}`,
      { isPaginatedMode: true },
    )
    for (const at of chapters.keys()) {
      // Clicks through the DOM, because all links stand in the first paragraph, which is off the
      // screen after the first jump.
      await host.page.locator(`#to${at}`).evaluate((link) => (link as HTMLElement).click())
      await expect
        .poll(() =>
          host.page
            .locator(`#h${at}`)
            .evaluate((it) => Math.floor(it.getBoundingClientRect().left / innerWidth)),
        )
        .toBe(0)
    }
  },
)

test('the letters of a book that names a size for its pages have the size that the reader chose', async () => {
  await host.setStyles({ fontSize: 30, areEpubOriginalStylesEnabled: true })
  await host.openArticle('<p id="text">Preview</p>')
  const size = await host.page.locator('#text').evaluate((text) => {
    // Turns the text into one with the book's own styles, and then adds a rule like a book's. The
    // rule sets a size on the element around the text, which must not win over the reader's 30
    // pixels.
    text.closest('.document-content')!.classList.add('epub-original-styles')
    const book = '.epub-original-styles { font-size: medium; line-height: 12pt }'
    document.head.append(Object.assign(document.createElement('style'), { textContent: book }))
    return getComputedStyle(text).fontSize
  })
  expect(size).toBe('30px')
})

test.each([false, true])(
  'what a program writes in a book is smaller than the text, and keeps its columns (in pages: %s)',
  async (isPaginatedMode) => {
    const row = '12    Rodriguez 45   10         186            42\n'
    await host.setStyles({ areEpubOriginalStylesEnabled: true, isPaginatedMode })
    await host.openBook([{ id: 'a', html: `<pre><code>${row.repeat(4)}</code></pre>` }], {
      css: '.epub-original-styles code { font-family: monospace; white-space: pre-wrap }',
      isPaginatedMode,
    })
    // Every line of text has its own top, however many boxes it consists of. Four rows with four
    // different tops mean that none was wrapped, although the book's rule allows wrapping.
    const { size, lines } = await host.page.locator('pre code').evaluate((code) => ({
      size: Number.parseFloat(getComputedStyle(code).fontSize),
      lines: new Set([...code.getClientRects()].map(({ top }) => top)).size,
    }))
    expect(size).toBeLessThan(18)
    expect(lines).toBe(4)
  },
)

test('in pages a listing keeps its columns only as long as none of its lines is cut off', async () => {
  const row = '12    Rodriguez 45   10         186            42\n'
  await host.setStyles({ isPaginatedMode: true, fontSize: 20 })
  // Twelve rows fit on a page, so the first listing keeps its columns. Sixty do not, and the
  // second has to give them up to run on over pages.
  await host.openArticle(`<pre>${row.repeat(12)}</pre><pre>${row.repeat(60)}</pre>`, {
    isPaginatedMode: true,
  })
  const measure = () =>
    host.page.locator('pre').evaluateAll((listings) =>
      listings.map((it) => {
        const hasColumns = getComputedStyle(it).whiteSpace === 'pre'
        // A listing that keeps its columns is cut off when its content is higher than its box. One
        // pixel is allowed for rounding.
        return { hasColumns, isCut: hasColumns && it.scrollHeight > it.clientHeight + 1 }
      }),
    )
  expect((await measure()).map(({ hasColumns }) => hasColumns)).toEqual([true, false])
  // The size changes while the text is open, so the choice between columns and wrapping has to be
  // made anew each time.
  for (const fontSize of [28, 40, 56]) {
    await host.setStyles({ isPaginatedMode: true, fontSize })
    expect((await measure()).filter(({ isCut }) => isCut)).toEqual([])
  }
  await host.setStyles({})
})

test('white words of a book can be read where the picture that they are made for is not shown', async () => {
  await host.setStyles({ areEpubOriginalStylesEnabled: true })
  const html = `<div id="opener"><h1>One</h1></div><div><img src="a.png"><h1>Two</h1></div>`
  // The first title is made for a background picture and the second lies beside a picture in the
  // text. Both are white by the book's rule.
  await host.openBook([{ id: 'a', html }], {
    css: `#opener { background-image: url(map.jpg) }
      .epub-original-styles h1 { position: absolute; color: #fff }`,
  })
  const colours = await host.page
    .locator('.qv-chunk-container h1')
    .evaluateAll((titles) => titles.map((title) => getComputedStyle(title).color))
  // Without its background the first title gets a dark colour, while the second keeps its white.
  expect(colours).toEqual(['rgb(30, 39, 48)', 'rgb(255, 255, 255)'])
})

test('the header shows tags and summary, and opens the address', async () => {
  await host.openArticle(paragraphs(3))
  // Title and tag contain markup, which has to be shown as characters.
  await host.setHeader({ summary: 'About a harbour', title: 'A <b>title' }, [{ name: '<i>sea' }])
  const { page } = host
  expect(await page.textContent('.document-header-title')).toBe('A <b>title')
  expect(await page.textContent('.tags-container')).toBe('<i>sea')

  await page.click('.document-header-title')
  expect(host.sent('title_clicked')).toHaveLength(1)
  host.forget()
  const { x, y } = (await (await page.$('#summary-toggle'))!.boundingBox())!
  // A finger that moves 25 pixels is scrolling and must not open the summary. The next one moves 3
  // across and 4 down, which is 5 pixels, and still counts as a tap.
  await host.touch([x + 5, y + 5], [x + 5, y + 30])
  expect(host.sent('summary-container-toggled')).toHaveLength(0)
  await host.touch([x + 5, y + 5], [x + 8, y + 9])
  expect(host.sent('summary-container-toggled')).toHaveLength(1)
  // A tap that the header has used must not reach the page as well.
  expect(host.sent('root-clicked')).toEqual([])
})

test('a picture stands in the header, unless the icon beside it shows the same', async () => {
  // Colours are given by name, since a # would end the picture's address here.
  const draw = (color: string, size: number) =>
    `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}"><rect width="100%" height="100%" fill="${color}"/></svg>`
  // Waits until the picture is no longer transparent, so that the state is read after the choice
  // has been made.
  const getPicture = (state: string) =>
    host.page.locator(`.header-secondary-image-container${state}:not(.transparent)`)
  await host.openArticle(paragraphs(3))
  await host.setHeader({ image: draw('teal', 200), faviconUrl: draw('gold', 100) })
  await getPicture(':not(.hidden-image)').waitFor()
  // The same colour in two sizes and under two addresses has to be recognised as the same picture.
  await host.setHeader({ image: draw('teal', 200), faviconUrl: draw('teal', 100) })
  await getPicture('.hidden-image').waitFor({ state: 'attached' })
})

test('a notice says why an article behind a paywall ends early', async () => {
  await host.openArticle(paragraphs(3))
  const notice = host.page.getByText('Unfortunately, the paywall prevents us')
  await host.gate.methods.toggleTruncatedArticleBanner(
    'https://example.com/',
    'https://a.example/help',
  )
  await notice.waitFor()
  await host.page.click('text=read more here')
  expect(host.sent('link-clicked')).toHaveLength(1)
  // Without an address the notice goes away again.
  await host.gate.methods.toggleTruncatedArticleBanner(null, '')
  await notice.waitFor({ state: 'hidden' })
})

test('the late error of an earlier header does not cost the new one its pictures', async () => {
  // The two promises fix the order: the picture has been asked for, then the old header's errors
  // arrive, and only then is the request answered.
  const isAsked = new DeferredPromise()
  const canAnswer = new DeferredPromise()
  // Like most sites, this one gives its pictures to whoever shows them, but lets nobody read them.
  await host.page.route('http://pictures.test/*', async (route) => {
    // The page may ask for the picture more than once, and only the first request has to be noted.
    if (isAsked.status === 'pending') {
      isAsked.resolve()
    }
    await canAnswer
    const body = '<svg xmlns="http://www.w3.org/2000/svg" width="90" height="90"/>'
    await route.fulfill({ contentType: 'image/svg+xml', body })
  })
  await host.openArticle(paragraphs(3))
  await host.setHeader({ image: 'http://pictures.test/a.svg' })
  await isAsked
  await host.page.evaluate(() => {
    // biome-ignore lint/suspicious/noExplicitAny: what the header's pictures call
    const { onHeaderImageError, onSecondaryHeaderImageError } = window as any
    // Calls the handlers directly, as the pictures of an earlier header would do if they failed
    // late.
    onHeaderImageError()
    onSecondaryHeaderImageError()
  })
  canAnswer.resolve()
  // The picture has to appear in spite of the errors, which must not have hidden its container for
  // good.
  const picture = host.page.locator('#header-image-container:not(.transparent) #header-image')
  await picture.waitFor({ state: 'attached', timeout: 5000 })
  await host.setHeader({ image: '' })
})

describe('a finger', () => {
  test('on the text taps the page; on a link, or moving, it does not', async () => {
    await host.openArticle(
      `<p id="link"><a href="https://example.com/">Link</a></p>${paragraphs(9)}`,
    )
    // Aims a little inside the element's corner, so that the touch meets its words and not its
    // edge.
    const at = async (selector: string): Promise<[number, number]> => {
      const { x, y } = (await (await host.page.$(selector))!.boundingBox())!
      return [x + 20, y + 10]
    }
    await host.touch(await at('#p1'))
    expect(host.sent('root-clicked')).toHaveLength(1)
    await host.touch(await at('#link a'))
    const [x, y] = await at('#p1')
    await host.touch([x, y], [x, y + 30])
    // The count stays at 1: neither the tap on the link nor the finger that moved 30 pixels was
    // taken for a tap on the page.
    expect(host.sent('root-clicked')).toHaveLength(1)
  })

  test('on a picture opens it, holds it to highlight it, or follows its link', async () => {
    const picture = `<img src="data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100"/>')}">`
    await host.openArticle(
      `<p>${picture}</p><p><a href="https://example.com/">${picture}</a></p><p><a href="https://example.com/a.jpg">${picture}</a></p>`,
    )
    // Forgets first, so that what is looked at afterwards comes from this touch alone. Pictures
    // are found by the ids that they get in their order on the page.
    const press = async (id: string) => {
      host.forget()
      const { x, y } = (await (await host.page.$(`#${id}`))!.boundingBox())!
      await host.touch([x + 50, y + 50])
    }
    await press('img-index-0')
    expect(await host.waitFor('image_clicked')).toMatchObject({
      id: 'img-index-0',
      highlighted: false,
    })

    await press('img-index-1')
    expect(await host.waitFor('image_clicked')).toMatchObject({ isLink: true })
    // A picture within a link to a page is reported with isLink, and the link is followed as well.
    expect(await host.waitFor('link-clicked')).toBe('https://example.com/')

    await press('img-index-2')
    const shown = await host.waitFor('image_clicked')
    // A link that leads to a picture file is not followed: its address goes along as the larger
    // picture to show.
    expect(shown).toMatchObject({ linkedSrc: 'https://example.com/a.jpg' })
    expect(shown).not.toHaveProperty('isLink')
    expect(host.sent('link-clicked')).toEqual([])

    await press('img-index-0')
    // Two touches in a row highlight the picture. The second one forgets the events before it, so
    // the check below says that the second touch does not open the picture.
    await press('img-index-0')
    await host.waitFor('highlight-image')
    expect(host.sent('image_clicked')).toEqual([])
  })
})

test('the transcript follows the video', async () => {
  await host.openArticle(
    Array.from(
      { length: 60 },
      (_, index) => `<p><span data-qv-start="${index * 5}">${SENTENCE}</span></p>`,
    ).join(''),
  )
  const getSpokenLine = () =>
    host.page.$$eval('.youtube-current-teleprompter', (lines) =>
      lines.map((line) => (line as HTMLElement).dataset['qvStart']),
    )
  await host.gate.emit('youtube-video-elapsed', { elapsedSeconds: 12 })
  // Lines begin every 5 seconds, and at 12 the latest one that has begun is that at 10.
  await expect.poll(getSpokenLine).toEqual(['10'])
  await host.gate.methods.mobileToggleYTAutoScrolling(true)
  // Long after the last line has begun, at 59 * 5 = 295, that line stays the current one and is
  // brought onto the screen.
  await host.gate.emit('youtube-video-elapsed', { elapsedSeconds: 900 })
  await expect.poll(getSpokenLine).toEqual(['295'])
  await expect.poll(() => host.getTop('[data-qv-start="295"]')).toBeLessThan(SCREEN.height)
  await host.page.click('[data-qv-start="295"]')
  expect(host.sent('seek-yt-video')).toEqual([{ time: 295 }])
})

test('the text stays where it is while somebody selects words in it', async () => {
  await host.openArticle(
    `<p><span data-qv-start="0">${SENTENCE}</span></p>${paragraphs(60)}<p><span data-qv-start="5">Last</span></p>`,
  )
  const { methods } = host.gate
  const chunkId = 'single-chunk-full-content'
  // The second entry begins at position 60 and lies in paragraph 30, well below the screen, so
  // position 61 below would make the text scroll if it followed.
  await methods.setTtsWordBoundariesForVoice({
    [chunkId]: [
      [0, 0, 'The', 3, 0],
      [60, 9000, 'harbour', 8, 30],
    ],
  })
  await methods.mobileToggleYTAutoScrolling(true)
  await methods.mobileToggleTTSAutoScrolling(true)
  const spoken = { chunkId, isAutoScrollEnabled: true, isPaused: false }
  await methods.updateWordBoundaryIndicator({ ...spoken, position: 0 })
  // Selects the first line before anything moves. From here on neither the video nor the voice may
  // pull the text away.
  await host.page.evaluate(() =>
    getSelection()!.selectAllChildren(document.querySelector('[data-qv-start="0"]')!),
  )
  await host.gate.emit('youtube-video-elapsed', { elapsedSeconds: 9 })
  await methods.updateWordBoundaryIndicator({ ...spoken, position: 61 })
  // Gives an unwanted scroll the time to happen. Afterwards the last line still has to be below
  // the screen and the first one still in its place.
  await host.page.waitForTimeout(700)
  expect(await host.getTop('[data-qv-start="5"]')).toBeGreaterThan(SCREEN.height)
  expect(await host.getTop('[data-qv-start="0"]')).toBeGreaterThan(0)
})

test.each(['wheel', 'PageUp', 'Home', ' '])(
  'who moves the text by %s follows neither the video nor the voice',
  async (means) => {
    await host.openArticle(
      `<p><span data-qv-start="0">${SENTENCE}</span></p>${paragraphs(60)}<p><span data-qv-start="5">Last</span></p>`,
    )
    // Starts some way down, so that the means that lead upwards have room to move.
    await host.scrollTo(1000)
    await host.gate.methods.mobileToggleYTAutoScrolling(true)
    await host.gate.methods.mobileToggleTTSAutoScrolling(true)
    await host.page.mouse.move(200, 400)
    await (means === 'wheel' ? host.page.mouse.wheel(0, -300) : host.page.keyboard.press(means))
    expect(await host.waitFor('set_yt_auto_scrolling_enabled')).toBe(false)
    expect(await host.waitFor('set_tts_auto_scrolling_enabled')).toBe(false)
    // At 9 seconds the last line is the spoken one, and following would bring it onto the screen.
    await host.gate.emit('youtube-video-elapsed', { elapsedSeconds: 9 })
    await host.page.waitForTimeout(700)
    expect(await host.getTop('[data-qv-start="5"]')).toBeGreaterThan(SCREEN.height)
  },
)

test('the spoken word is marked, kept in view and can be gone back to', async () => {
  await host.openArticle(paragraphs(40))
  // Paragraphs up to 9 have this length, so 30 times it is roughly where paragraph 30 begins.
  const length = `0. ${SENTENCE.repeat(3)}`.length
  await host.gate.methods.setTtsWordBoundariesForVoice({
    'single-chunk-full-content': [
      [0, 0, 'The', 3, 0],
      [60, 30 * length, 'harbour', 8, 30],
    ],
  })
  await host.gate.methods.mobileToggleTTSAutoScrolling(true)
  const spoken = {
    chunkId: 'single-chunk-full-content',
    isAutoScrollEnabled: true,
    isPaused: false,
  }
  // Position 61 lies behind the entry that begins at 60, so "harbour" in paragraph 30 is the word
  // being spoken.
  await host.gate.methods.updateWordBoundaryIndicator({ ...spoken, position: 61 })
  // To some pixels, as letters don't stand at the same height in each font.
  const getSlip = async () => Math.abs((await host.getTop('#p30')) - 350)
  await expect.poll(getSlip).toBeLessThan(15)
  expect(host.sent('tts-indicator-moved')[0]?.currentScrollPositionData.chunkIndex).toBe(0)
  expect(await host.page.isVisible('.tts-position-indicator-start')).toBe(true)

  // The paragraph begins with "30. The ", which is 8 characters long, so "harbour" begins at
  // offset 8. The highlight takes in the whole paragraph and not just the word.
  const position = { chunkId: spoken.chunkId, paraIndex: 30, paraTextPos: 8, word: 'harbour' }
  await host.gate.methods.mobileCreateHighlightAtTtsPosition(position)
  const { selectionInfo } = await host.waitFor('create-highlight')
  expect(selectionInfo?.text).toBe(`30. ${SENTENCE.repeat(3)}`.trim())
})

describe('page by page', () => {
  /** The paragraph at a height of the screen, and how much of it stands above. */
  const getLine = (y = 350) =>
    host.page.evaluate((top) => {
      // Looks 30 pixels from the left edge, within the column of text. Equal results before and
      // after a turn mean that the same page is shown.
      const caret = document.caretRangeFromPoint(30, top)!
      return { id: caret.startContainer.parentElement!.id, offset: caret.startOffset }
    }, y)
  // Styles and options both have to name the paged mode. Without the animations a turn is done at
  // once, so the tests can measure right after it.
  const open = async (...args: Parameters<ReadingPage['openBook']>) => {
    await host.setStyles({ isPaginatedMode: true })
    await host.openBook(args[0], { isPaginatedMode: true, ...args[1] })
    await host.gate.methods.mobileTogglePaginationAnimationsDisabled(true)
  }
  // The events are dropped before the act, so the report that comes back belongs to this turn.
  const turn = async (act: () => Promise<void>) => {
    host.forget()
    await act()
    return host.waitFor('scroll_end')
  }
  /** Lines below the screen's edge, or on two pages. */
  const findCutOff = (selector: string) =>
    host.page.$eval(selector, (element) => {
      // A range gives a box for each line, where an element would give one for each of its parts.
      // One pixel is taken off the right edge, since on pages of 400 a line from 10 to 400 would
      // otherwise count as reaching the next page.
      const range = new Range()
      range.selectNodeContents(element)
      return [...range.getClientRects()].filter(
        ({ left, right, bottom }) =>
          bottom > innerHeight ||
          Math.floor(left / innerWidth) < Math.floor((right - 1) / innerWidth),
      )
    })
  const tapRight = () => host.touch([370, 400])
  const tapLeft = () => host.touch([20, 400])
  // Puts back the settings of the paged tests, which the tests outside do not expect.
  afterEach(async () => {
    host.isOriginalEmailView = false
    await host.setStyles({})
  })

  test('taps and swipes turn pages, also from chapter to chapter', async () => {
    await open([chapter('a', 8), chapter('b', 8)])
    const first = await getLine()
    await turn(tapRight)
    expect(await getLine()).not.toEqual(first)
    expect(await getShownChapters()).toEqual(['a'])

    // A header above the first chapter may take it a page further.
    let { currentScrollPositionData: place } = await turn(tapRight)
    if (place.chunkIndex === 0) place = (await turn(tapRight)).currentScrollPositionData
    expect(place).toMatchObject({ chunkIndex: 1, scrollDepthWithinChunk: 0 })
    expect(await host.getTop('#b-title')).toBeLessThan(200)

    // A swipe to the right leads back, and from the first page of b that is the last page of a.
    await turn(() => host.touch([100, 400], [150, 402], [260, 410]))
    expect(await getShownChapters()).toEqual(['a'])
    await turn(tapLeft)
    // The last page of a may be the second or the third, so a further turn is made only if the
    // first is not reached yet.
    if ((await getLine()).id !== first.id) await turn(tapLeft)
    expect(await getLine()).toEqual(first)

    host.forget()
    // A touch in the middle shows or hides the app's controls and does not turn the page, and nor
    // does a finger that moves mainly downwards.
    await host.touch([200, 400])
    await host.waitFor('root-clicked')
    await host.touch([200, 400], [190, 480])
    expect(host.sent('scroll_end')).toEqual([])
  })

  test('End and Home lead to the last and the first page of the chapter', async () => {
    await open([chapter('a'), chapter('b')])
    const first = await getLine()
    const { keyboard } = host.page
    const { currentScrollPositionData } = await turn(() => keyboard.press('End'))
    // The end of the chapter is depth 1 in chapter 0. End must not run on into the next one.
    expect(currentScrollPositionData).toMatchObject({ chunkIndex: 0, scrollDepthWithinChunk: 1 })
    await turn(() => keyboard.press('Home'))
    expect(await getLine()).toEqual(first)
    // From the last page a further key leads to the next chapter.
    await keyboard.press('End')
    await turn(() => keyboard.press('PageDown'))
    expect(await getShownChapters()).toEqual(['b'])
  })

  test('a book opens on the page where it was left, also with larger letters', async () => {
    await open(BOOK)
    await turn(tapRight)
    const report = await turn(() => host.gate.methods.mobileScrollToNextPage())
    // Looks near the top of the page, where its first lines stand, so that a page that begins
    // elsewhere gives another result.
    const line = await getLine(60)
    await turn(() => host.gate.methods.mobileScrollToPreviousPage())
    expect(await getLine(60)).not.toEqual(line)
    await turn(() => host.gate.methods.mobileScrollToNextPage())
    expect(await getLine(60)).toEqual(line)
    await host.close()

    // The report of the third page has to bring back that very page and not just the chapter.
    await open(BOOK, { position: host.toReadingPosition(report) })
    expect(await getLine(60)).toEqual(line)

    await host.setStyles({ isPaginatedMode: true, fontSize: 24 })
    // A paragraph that is split between pages has a box on each. With larger letters it is enough
    // that one of them is on the page shown.
    const lefts = await host.page.$eval(`#${line.id}`, (paragraph) =>
      [...paragraph.getClientRects()].map(({ left }) => left),
    )
    expect(lefts.some((left) => left >= 0 && left < SCREEN.width)).toBe(true)
  })

  test('a mail in its own styling begins under its title and runs on to its last line', async () => {
    await host.setStyles({ isPaginatedMode: true, isEmailOriginalView: true })
    // The inner table does not wrap its cells and asks for more width than the screen has, so it
    // has to be made to fit.
    const wide = `<table><tr>${'<td style="white-space: nowrap">As wide as it is long</td>'.repeat(4)}</tr></table>`
    await host.openArticle(`<table><tr><td>${wide}${paragraphs(30)}</td></tr></table>`, {
      isPaginatedMode: true,
    })
    const ends = await host.page.$$eval('td td', (cells) =>
      cells.map((cell) => cell.getBoundingClientRect().right),
    )
    expect(ends.filter((right) => right > SCREEN.width)).toEqual([])
    // The paragraph counts as shown when it begins on the current page and ends above the lower
    // edge.
    const isShown = (position: 'first' | 'last') =>
      host.page.$eval(`td > p:${position}-of-type`, (paragraph) => {
        const { left, bottom } = paragraph.getBoundingClientRect()
        return left >= 0 && left < innerWidth && bottom <= innerHeight
      })
    expect(await isShown('first')).toBe(true)
    let turns = 0
    // Stops after nine turns, which the expectation below treats as a failure, so a last line that
    // is never reached does not keep the test running.
    while (turns < 9 && !(await isShown('last'))) {
      await host.gate.methods.mobileScrollToNextPage()
      turns++
    }
    expect(turns).toBeGreaterThan(1)
    expect(turns).toBeLessThan(9)
  })

  // The tags are left open, and the browser closes them at the end, so the paragraphs that follow
  // come to stand inside. In the second case it moves them out of the table but keeps them in the
  // frame.
  test.each([
    ['a box with round corners', '<div style="overflow: hidden; border-radius: 8px">'],
    [
      'a column in a fixed frame',
      '<div style="height: 900px; overflow: auto"><table style="display: inline-table">',
    ],
    ['code without blanks', `<pre>${'word'.repeat(40)}`],
  ])('no line of a mail in %s is cut off', async (_, beginning) => {
    host.isOriginalEmailView = true
    await host.setStyles({ isPaginatedMode: true, isEmailOriginalView: true })
    await host.openArticle(`${beginning}${paragraphs(30)}`, { isPaginatedMode: true })
    // Looks at the lines of the whole text, on all of its pages.
    expect(await findCutOff('#document-text-content')).toEqual([])
  })

  test('all columns of a table in a mail can be reached, and its pictures keep their shape', async () => {
    host.isOriginalEmailView = true
    await host.setStyles({ isPaginatedMode: true, isEmailOriginalView: true })
    const row = `<tr>${'<td>123456.50 EUR/pound</td>'.repeat(7)}</tr>`
    const picture =
      '<img src="data:image/gif;base64,R0lGODlhAQABAAAAACw=" width="600" height="300">'
    await host.openArticle(
      `<table width="600"><tr><td style="padding: 24px">${picture}<table width="900" id="figures">${row.repeat(4)}</table>${paragraphs(30)}</td></tr></table>`,
      { isPaginatedMode: true },
    )
    expect(await findCutOff('td > p')).toEqual([])
    const cells = host.page.locator('td td')
    // Index 6 is the last of the seven cells in the first row.
    const getRight = () => cells.nth(6).evaluate((cell) => cell.getBoundingClientRect().right)
    expect(await getRight()).toBeGreaterThan(SCREEN.width)
    // The table scrolls by itself. 2000 is more than it can move, so it stops at its right end,
    // where the last column has to be on the screen.
    await cells.first().evaluate((cell) => cell.closest('table')!.scrollBy(2000, 0))
    expect(await getRight()).toBeLessThanOrEqual(SCREEN.width)
    // The picture is given as 600 by 300 and has to keep two to one when it is made narrower.
    const { width, height } = (await host.page.locator('td > img').boundingBox())!
    expect(width / height).toBeCloseTo(2)
  })

  test('a title and a summary that are higher than the screen run on to the next page', async () => {
    await host.setStyles({ isPaginatedMode: true, fontSize: 60 })
    await host.openArticle(paragraphs(3), { isPaginatedMode: true })
    await host.setHeader({ title: SENTENCE.repeat(3), summary: SENTENCE.repeat(9) })
    // The pages lie side by side, so the width of all of them tells how many there are.
    const getPages = () => host.page.$eval('.document-root', (root) => root.scrollWidth)
    const closed = await getPages()
    // Dispatches the click directly, as the toggle may be on a page that is not shown.
    const toggle = () =>
      host.page.$eval('#summary-toggle', (it) => {
        it.dispatchEvent(new PointerEvent('click', { pointerType: 'mouse' }))
      })
    await toggle()
    // Open, the summary needs more than one page beyond what there was before. Closed again, it
    // must give back exactly those pages.
    await expect.poll(getPages).toBeGreaterThan(closed + SCREEN.width)
    expect(await findCutOff('#document-header')).toEqual([])
    await toggle()
    await expect.poll(getPages).toBe(closed)
  })

  // What most of the text is written in decides the side, and not how it begins: some Arabic at
  // the start of an English article leaves the next page on the right. The setting to run from the
  // right moves it to the left.
  test.each([
    ['an Arabic article with an English list', ARABIC.repeat(40), false, 'left'],
    ['an English article that begins in Arabic', ARABIC + paragraphs(30), false, 'right'],
    ['an English article set to run from the right', paragraphs(30), true, 'left'],
  ])('the next page of %s', async (_, text, isRtl, side) => {
    await host.setStyles({ isPaginatedMode: true, isRtl })
    await host.openArticle(`<ul><li>Boats</li></ul>${text}`, { isPaginatedMode: true })
    const [tapNext, tapPrevious] = side === 'left' ? [tapLeft, tapRight] : [tapRight, tapLeft]
    const getDepth = async (act: () => Promise<void>) =>
      (await turn(act)).currentScrollPositionData.scrollDepthWithinChunk
    // The first tap has to lead on and the opposite one back to the beginning, which depth 0
    // confirms.
    expect(await getDepth(tapNext)).toBeGreaterThan(0)
    expect(await findCutOff('.document-root')).toEqual([])
    expect(await getDepth(tapPrevious)).toBe(0)
    // What is on the pages stands as in one scroll.
    const direction = await host.page.$eval('ul', (list) => getComputedStyle(list).direction)
    // The order of the pages must not pass on to their content: the list runs from the right only
    // where the reader has set that, and not because the pages do.
    expect(direction).toBe(isRtl ? 'rtl' : 'ltr')
  })

  test.each([
    ['an article', paragraphs(40), false],
    ['an article that runs from the right', paragraphs(40), true],
  ])('the pages of %s follow a screen reader, there and back', async (_, text, isRtl) => {
    await host.setStyles({ isPaginatedMode: true, isRtl })
    await host.openArticle(text, { isPaginatedMode: true })
    // The browser's debugging protocol can bring an element into view without any script of the
    // page being asked, so the page has to notice the movement by itself.
    const session = await host.page.context().newCDPSession(host.page)
    /** Asks the browser as a screen reader does. */
    const read = async (id: string) => {
      const { root } = await session.send('DOM.getDocument')
      const { nodeId } = await session.send('DOM.querySelector', {
        nodeId: root.nodeId,
        selector: `#${id}`,
      })
      await session.send('DOM.scrollIntoViewIfNeeded', { nodeId })
      return host.page.$eval(`#${id}`, async (paragraph) => {
        // Waits for a frame and the task after it, so that the page can answer the scroll before
        // it is measured.
        await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
        // The browser scrolls just far enough to show the element, which can leave two half pages
        // on the screen. The root's left edge has to be moved back to a multiple of the screen's
        // width.
        const { x } = document.querySelector('.document-root')!.getBoundingClientRect()
        const { left } = paragraph.getClientRects()[0]!
        return { isAligned: x % innerWidth === 0, isShown: left >= 0 && left < innerWidth }
      })
    }
    const ids = Array.from({ length: 40 }, (_, index) => `p${index}`)
    // After going through all 40 in order, the last three jump far back, to the end and to the
    // middle.
    for (const id of [...ids, 'p2', 'p39', 'p20']) {
      expect({ id, ...(await read(id)) }).toEqual({ id, isAligned: true, isShown: true })
    }
    // Paragraph 20 of 40 was the last one read, so the depth reported has to be about a half.
    const { currentScrollPositionData } = host.sent('scroll_end').at(-1)!
    expect(currentScrollPositionData.scrollDepthWithinChunk).toBeCloseTo(0.5, 1)
  })

  test('a table that is wider than the screen belongs to one page, and shows what is looked for in it', async () => {
    // Gives each of the 1800 cells words of its own, so a search can only find the cell that is
    // meant.
    const row = (at: number) =>
      `<tr>${Array.from({ length: 30 }, (_, column) => `<td id="cell_${at}_${column}">Words_of_cell_${at}_${column}</td>`).join('')}</tr>`
    const table = `<table>${Array.from({ length: 60 }, (_, at) => row(at)).join('')}</table>`
    await host.setStyles({ isPaginatedMode: true })
    await host.openArticle(`${table}${paragraphs(30)}`, { isPaginatedMode: true })
    const { findInDocumentInit, getCurrentSelectionInfo } = host.gate.methods
    // In pages the cell looked for is far down and to the right, so the table has to scroll both
    // ways. In one scroll it is near the beginning, where the table has to come back from wherever
    // the search before left it.
    for (const isPaged of [true, false]) {
      await host.gate.methods.mobileSetScrollingManagerType(isPaged)
      const id = isPaged ? 'cell_50_11' : 'cell_2_0'
      await findInDocumentInit(`Words_of_${id}`)
      const isShown = () =>
        host.page.$eval(`#${id}`, (cell) => {
          // The whole cell has to be on the screen and not just its beginning.
          const { left, right, bottom } = cell.getBoundingClientRect()
          return left >= 0 && right <= innerWidth && bottom <= innerHeight
        })
      await expect.poll(isShown).toBe(true)
      await host.page.$eval(`#${id}`, (cell) => getSelection()!.selectAllChildren(cell))
      // The selection is reported with the words of this cell and none of those beside it.
      expect((await getCurrentSelectionInfo({}))?.text).toBe(`Words_of_${id}`)
    }
  })

  test('the place is kept when the way of reading changes, and so is who listens', async () => {
    await host.openArticle(paragraphs(60))
    await host.gate.methods.mobileInitTableOfContents(Category.Article)
    await host.scrollTo(3000)
    // Notes the paragraph near the top of the screen, which is the place that has to survive both
    // changes.
    const { id } = await getLine(56)
    await host.gate.methods.mobileSetScrollingManagerType(true)
    const box = await (await host.page.$(`#${id}`))!.boundingBox()
    // In pages it is enough that some part of the paragraph lies across the page shown, as it may
    // have begun on the page before.
    expect(box!.x + box!.width).toBeGreaterThan(0)
    expect(box!.x).toBeLessThan(SCREEN.width)

    await host.gate.methods.mobileSetScrollingManagerType(false)
    const top = await host.getTop(`#${id}`)
    // Back in one scroll the paragraph may begin a little above the screen, since the page had its
    // own first line.
    expect(top).toBeGreaterThan(-200)
    expect(top).toBeLessThan(SCREEN.height)
  })
})
