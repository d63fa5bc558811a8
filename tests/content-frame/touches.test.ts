/*
 * Puts fingers, pens and keys to a reading page in a phone-sized browser and checks which events
 * it reports and which page it shows. One host and one finger serve all tests; each test opens its
 * own document, and after it the document is closed and the list of page problems must be empty.
 * What should happen is awaited as an event. What should not happen is checked after a fixed
 * pause, because a missing event can't be awaited. Opening a document clears the recorded events,
 * so tests don't see those of the one before.
 */
import { afterEach, beforeAll, describe, expect, test } from 'vitest'
import { openBrowser } from '../chromium'
import { Finger, PHONE, type Point } from '../finger'
import { ReadingPage, SCREEN } from './readingPage'

let host: ReadingPage
let finger: Finger
beforeAll(async () => {
  host = await ReadingPage.start(await openBrowser(PHONE))
  finger = await Finger.on(host.page)
})
// Closing comes first, so errors it raises before the check count too. `splice(0)` empties the
// list while reading it, so a problem fails one test and not also the next.
afterEach(async () => {
  await host.close()
  expect(host.problems.splice(0)).toEqual([])
})

/**
 * Highlights below depend on this text: its first 15 characters are "The harbour was", and its
 * first two are "Th". Changing the opening words means changing those locations.
 */
const SENTENCE = 'The harbour was quiet, and the boats lay on the sand until the water came back.'
const TEXT = `<p>${SENTENCE}</p>`.repeat(40)
/**
 * A data URL, because the host aborts requests to other addresses. The size is given in the SVG
 * itself.
 */
const PICTURE = `<img src="data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="300" height="400"/>')}">`

/** What the page has not answered by then, it has let pass. */
const outwaitPresses = () => host.page.evaluate(() => new Promise((done) => setTimeout(done, 800)))

/**
 * Centre of the first match in viewport coordinates, ready for a touch. It is a snapshot: after a
 * scroll or a page turn it has to be taken again. Throws when the element has no box.
 */
async function findMiddle(selector: string) {
  const { x, y, width, height } = (await host.page.locator(selector).first().boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/** On the first line of a paragraph. */
const findLine = async (x: number) => ({ x, y: (await host.getTop('p:nth-of-type(3)')) + 12 })

describe('a picture', () => {
  const ON_PICTURE = { x: 150, y: 400 }
  // Thirty pictures leave room to scroll, and the words after them share their paragraph, so a tap
  // that wrongly counted for the paragraph would show.
  const open = () => host.openArticle(`<p>${PICTURE.repeat(30)} The harbour at noon.</p>`)

  test('is highlighted by a long press', async () => {
    await open()
    await host.gate.methods.mobileChangeAutohighlightingStatus(false)
    await finger.longPress(ON_PICTURE, async () => {
      await host.waitFor('highlight-image')
      // Gives a late `pointercancel` time to arrive before the check below.
      await outwaitPresses()
    })
    // The browser would drag the picture, and the app take the highlight's bar away for that.
    expect(host.sent('pointercancel')).toEqual([])
  })

  test('is highlighted by a double tap, without the paragraph around it', async () => {
    await open()
    await finger.tap(ON_PICTURE, 2)
    await outwaitPresses()
    // Exactly one: two taps must not highlight twice.
    expect(host.sent('highlight-image')).toHaveLength(1)
    expect(host.sent('element-double-clicked')).toEqual([])
  })

  test.each([
    ['is taken away', () => finger.cancel()],
    ['is joined by a second', () => finger.addSecond({ x: 380, y: 100 })],
    ['begins to scroll slowly', () => finger.moveTo({ ...ON_PICTURE, y: ON_PICTURE.y - 8 }, 1)],
  ])('is left alone by a finger that %s', async (name, goOn) => {
    await open()
    // The finger goes down first, and the second step is called without waiting for the answer.
    // Awaiting them in turn would let a slow round trip grow into a long press.
    await Promise.all([finger.down(ON_PICTURE), goOn()])
    await outwaitPresses()
    // A cancelled touch has already ended, so there is no finger left to lift.
    if (name !== 'is taken away') {
      await finger.up()
    }
    expect([...host.sent('highlight-image'), ...host.sent('image_clicked')]).toEqual([])
  })

  test('is left alone by a finger that stops the page gliding', async () => {
    await open()
    await finger.flick({ x: 150, y: 800 }, { x: 150, y: 400 })
    // The finger itself travels 400 pixels, from 800 to 400. An offset beyond 450 therefore means
    // that the page is moving on by its own momentum.
    await host.page.waitForFunction(() => scrollY > 450)
    await finger.down(ON_PICTURE)
    await outwaitPresses()
    await finger.up()
    expect(host.sent('highlight-image')).toEqual([])
  })
})

describe('where a tap turns the page', () => {
  // Left edge of the first paragraph. It goes negative when the page is turned forward and comes
  // back when it is turned back.
  const getLeft = async () => (await host.page.locator('p').first().boundingBox())!.x

  test('two quick ones highlight nothing', async () => {
    await host.openArticle(TEXT, { isPaginatedMode: true })
    // At x 40 the tap lies in the strip on the left that turns pages, where two quick taps must
    // count as two turns and not as a double tap.
    await finger.tap(await findLine(40), 2)
    await outwaitPresses()
    expect(host.sent('element-double-clicked')).toEqual([])

    // The counterpart in the middle: here the same double tap must be reported, which shows that
    // the silence above came from the place and not from the gesture.
    await finger.tap(await findLine(SCREEN.width / 2), 2)
    await host.waitFor('element-double-clicked')
  })

  const link = (attributes: string, content = PICTURE) => `<a ${attributes}>${content}</a>`
  test.each([
    ['a picture', 'turns the page', PICTURE],
    ['a picture that links to a site', 'turns the page', link('href="https://site.test/"')],
    ['a picture that links to a file', 'turns the page', link('href="https://site.test/a.jpg"')],
    ['a picture that links to the end', 'goes to the end', link('href="#end"')],
    ['a link', 'follows it', link('href="https://site.test/"', SENTENCE)],
    ['what a link leads to', 'turns the page', link('id="start"', SENTENCE)],
  ])('one on %s %s', async (_, effect, content) => {
    await host.openArticle(`<p id="first">${content}</p>${TEXT}<p id="end">The end</p>`, {
      isPaginatedMode: true,
    })
    // Counts pages from the one on screen. On a width of 390, a left edge at 16 gives 0, and after
    // one turn it is at -374, which gives -1.
    const getPage = (id: string) =>
      host.page.$eval(`#${id}`, (element) =>
        Math.floor(element.getBoundingClientRect().left / innerWidth),
      )
    // Taken before the tap, while the first page is showing, so it is also the number of pages a
    // jump to the end has to cover.
    const pages = await getPage('end')
    // With the end just one page away, jumping there and turning the page would look the same.
    expect(pages).toBeGreaterThan(1)
    await finger.tap({ x: SCREEN.width - 70, y: (await host.getTop('#first')) + 12 })
    await outwaitPresses()
    const turned = { 'turns the page': 1, 'goes to the end': pages, 'follows it': 0 }[effect]
    // Written as a subtraction because `toBe` tells 0 from -0: for a followed link, negating 0
    // would give -0 and fail.
    expect(await getPage('first')).toBe(0 - turned!)
    expect(host.sent('link-clicked')).toHaveLength(effect === 'follows it' ? 1 : 0)
    expect(host.sent('image_clicked')).toEqual([])
  })

  test('one on the title opens no web page', async () => {
    await host.openArticle(TEXT, { isPaginatedMode: true })
    // The title must reach both edges, or the taps there would miss it and prove nothing.
    await host.setHeader({ title: 'A title that is as wide as the page, and has two lines' })
    const tapTitle = async (x: number) => {
      await finger.tap({ x, y: (await host.getTop('.document-header-title')) + 12 })
      await outwaitPresses()
    }
    // Turns forward, which takes the title off the screen. The tap at x 30 has to turn back, since
    // the last tap in the middle must hit the title again.
    await tapTitle(SCREEN.width - 30)
    expect(await getLeft()).toBeLessThan(0)
    await tapTitle(30)
    expect(host.sent('title_clicked')).toEqual([])
    await tapTitle(SCREEN.width / 2)
    expect(host.sent('title_clicked')).toHaveLength(1)
  })

  test('a long press selects, and the page stays', async () => {
    await host.openArticle(TEXT, { isPaginatedMode: true })
    const left = await getLeft()
    // At x 345 a short tap would turn the page. The press must select instead, so the paragraph's
    // left edge has to stay exactly where it was.
    await finger.longPress(await findLine(SCREEN.width - 45), () =>
      host.waitFor('valid-manual-selection-completed'),
    )
    await outwaitPresses()
    expect(await getLeft()).toBe(left)
  })
})

test('a selection is finished when its handle is let go, not while the reader hesitates', async () => {
  await host.openArticle(TEXT)
  await host.gate.methods.mobileChangeAutohighlightingStatus(true)
  await finger.longPress(await findLine(30), () => host.waitFor('valid-manual-selection-completed'))
  // Changes the selection from a script, as a moving handle would, but without any sign that the
  // handle was let go. The pause after it is the hesitation.
  await host.page.evaluate(() => getSelection()!.modify('extend', 'forward', 'lineboundary'))
  await outwaitPresses()
  expect(host.sent('valid-selection-completed')).toEqual([])

  // A phone asks for the menu of the selection then, by the same way as this key.
  await host.page.keyboard.press('ContextMenu')
  expect(await host.waitFor('valid-selection-completed')).toMatchObject({
    finalEventName: 'contextmenu',
  })
})

test('"Select all" highlights nothing on a busy page, which hears of it after the next key', async () => {
  await host.openBook(['one', 'two'].map((id) => ({ id, html: `<p>${SENTENCE}</p>` })))
  await host.page.locator('p').first().click()
  const session = await host.page.context().newCDPSession(host.page)
  // The editing command travels with the key event in `commands`, so the selection is made by the
  // browser and not by a script.
  const press = (key: string, more = {}) =>
    session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key, ...more })
  // The loop blocks the page's main thread for half a second while both keys are sent, so the page
  // finds them waiting together when it is free again.
  await Promise.all([
    host.page.evaluate(() => {
      for (const end = performance.now() + 500; performance.now() < end; );
    }),
    press('a', { modifiers: 2, commands: ['selectAll'] }),
    press('Alt'),
  ])
  // Shows that the text really was selected. Without this, the missing event below could just mean
  // that the key did nothing.
  expect(await host.page.evaluate(() => String(getSelection()))).toContain(SENTENCE)
  await outwaitPresses()
  expect(host.sent('valid-selection-completed')).toEqual([])
})

test('the button for highlighting knows a selection before a finger can reach it', async () => {
  await host.openArticle(TEXT)
  await host.gate.methods.mobileChangeAutohighlightingStatus(false)
  // The selection lives for about 300 ms after the page hears of it and is then removed. A report
  // that waited longer than that would find nothing selected, and the wait below would fail.
  await host.page.evaluate(async () => {
    getSelection()!.selectAllChildren(document.querySelector('#document-text-content p')!)
    await new Promise((done) => document.addEventListener('selectionchange', done, { once: true }))
    await new Promise((done) => setTimeout(done, 300))
    getSelection()!.removeAllRanges()
  })
  await host.waitFor('valid-manual-selection-completed')
})

test('a pen that the page hears of as no touch taps like a mouse', async () => {
  await host.openArticle(`<p>${SENTENCE}</p>${PICTURE}`)
  const session = await host.page.context().newCDPSession(host.page)
  // Both points are found before the first click. The picture's id is not in the test's HTML; the
  // page gives it.
  for (const point of [await findMiddle('p'), await findMiddle('#img-index-0')]) {
    for (const type of ['mousePressed', 'mouseReleased'] as const) {
      // Sent as mouse events with a pen as the pointer, so there is no touch event for the page to
      // react to.
      const pen = { pointerType: 'pen', button: 'left', clickCount: 1 } as const
      await session.send('Input.dispatchMouseEvent', { type, ...point, ...pen })
    }
  }
  await host.waitFor('root-clicked')
  await host.waitFor('image_clicked')
})

describe('the handle of a highlight', () => {
  // A location names a start and an end. The number before the colon counts paragraphs from 0 and
  // the one after it counts characters, so this runs from 0 to 15 in the third paragraph.
  const FIRST_WORDS = { id: 'a', content: 'The harbour was', html: null, location: '0/2:0,0/2:15' }
  // The highlight has to exist before it gets icons and is activated, and its handles are looked
  // up last. Returns the centre of the end handle, where most of the drags start.
  const open = async () => {
    await host.openArticle(TEXT)
    await host.gate.methods.addHighlights([FIRST_WORDS], true)
    await host.gate.methods.updateIcons('a', { note: false, tag: true })
    await host.gate.methods.onHighlightActivated('a')
    return findMiddle('.qv-highlight-resize-handle--end > span')
  }
  // Waits for the end of a choice and then asks the page for its text. A completion recorded
  // earlier in the test ends the wait at once, so a second call doesn't prove that a new one came.
  const getChosenText = async () => {
    await host.waitFor('valid-selection-completed')
    return (await host.gate.methods.getSelectionInfoForResizingHighlight())?.text
  }
  // The newest status, or undefined while no resize has been reported.
  const getStatus = () => host.sent('highlight-resize-state-updated').at(-1)?.status

  test('lets a double tap through to the icon under it', async () => {
    await open()
    await finger.tap(await findMiddle('.qv-highlight-tag-icon'), 2)
    // The event must name the tag icon, which shows that the handle lying over it did not keep the
    // taps.
    expect(await host.waitFor('highlight-double-clicked')).toEqual({ id: 'a', iconClicked: 'tag' })
  })

  test('is the one that lies nearer when both are under the finger', async () => {
    await open()
    // Shrinks the highlight to two letters, so that its handles come close enough for one finger
    // to cover both.
    await host.gate.methods.enlargeHighlights([
      { ...FIRST_WORDS, content: 'Th', location: '0/2:0,0/2:2' },
    ])
    // Takes the tag icon away, so that a touch near the end handle can't meet it.
    await host.gate.methods.updateIcons('a', { note: false, tag: false })
    for (const edge of ['start', 'end']) {
      const { x, y } = await findMiddle(`.qv-highlight-resize-handle--${edge} > span`)
      // Lands 4 pixels off the handle's centre, towards the other handle. The nearer one still has
      // to win.
      await finger.down({ x: x + (edge === 'start' ? 4 : -4), y })
      await expect
        .poll(() => host.sent('highlight-resize-state-updated').at(-1)?.edgeResizeStartedFrom)
        .toBe(edge)
      // Ends this resize, so that the next round starts with a fresh touch.
      await finger.cancel()
    }
  })

  // The drag stays on the line and ends at x 250. The match requires the next word, so a selection
  // that lagged behind the tip would fail.
  test('follows the very tip of a stylus', async () => {
    const handle = await open()
    const stylus = await Finger.on(host.page, 0)
    await stylus.drag(handle, { x: 250, y: handle.y })
    expect(await getChosenText()).toMatch(/^The harbour was quiet/)
  })

  test('stops at the end of a page when it is dragged below it', async () => {
    const paragraphs = `<p>${SENTENCE}</p>`.repeat(12)
    await host.openArticle(`${paragraphs}<figure>${PICTURE}</figure>${TEXT}`, {
      isPaginatedMode: true,
    })
    await host.gate.methods.addHighlights([{ ...FIRST_WORDS, location: '0/9:0,0/9:15' }], true)
    // A tap close to the right edge turns to the page with the highlight. The poll that follows
    // waits until the tenth paragraph stands at the left margin, because handles measured during
    // the turn would be in the wrong place.
    await finger.tap({ x: SCREEN.width - 10, y: 100 })
    await expect.poll(async () => (await host.page.locator('p').nth(9).boundingBox())!.x).toBe(16)
    await host.gate.methods.onHighlightActivated('a')
    const stylus = await Finger.on(host.page, 0)
    await stylus.down(await findMiddle('.qv-highlight-resize-handle--end > span'))
    // Three pixels above the bottom of the screen, so below the text.
    await stylus.moveTo({ x: 200, y: SCREEN.height - 3 }, 1)
    await stylus.up()
    // The highlight starts in the paragraph with index 9 and the last one before the figure has
    // index 11, so three sentences are chosen and nothing of the text after the picture.
    expect(await getChosenText()).toBe(SENTENCE.repeat(3))
  })

  describe('on a page that begins and ends within a sentence', () => {
    // Numbered words make each one unique, so the chosen text tells exactly which words were
    // taken.
    const WORDS = Array.from({ length: 600 }, (_, index) => `word${index}`)

    /** Highlights the word at this place of the second page. */
    const openPage = async (place: Point) => {
      await host.openArticle(`<p>${WORDS.join(' ')}</p>`, { isPaginatedMode: true })
      await host.gate.methods.mobileScrollToNextPage()
      // Asks the browser which character lies at the point. When there is no text there, -1 makes
      // the search below find no space, and the first word of the whole text is used.
      const offset = await host.page.evaluate(({ x, y }) => {
        const { startContainer, startOffset } = document.caretRangeFromPoint(x, y)!
        return startContainer.nodeName === '#text' ? startOffset : -1
      }, place)
      // Steps back to the start of the word. In "word0 word1 word2", offset 8 finds the space at
      // 5, so the start is 6, the content is `word1` and the location is `0/0:6,0/0:11`.
      const start = WORDS.join(' ').lastIndexOf(' ', offset) + 1
      const content = WORDS.join(' ').slice(start).split(' ')[0]!
      const location = `0/0:${start},0/0:${start + content.length}`
      await host.gate.methods.addHighlights([{ id: 'a', content, html: null, location }], true)
      await host.gate.methods.onHighlightActivated('a')
      return WORDS.indexOf(content)
    }

    test.each([
      ['left', { x: 3, y: 53 }],
      ['up and to the left', { x: 5, y: 20 }],
    ])('keeps the first word when it is pulled %s', async (_, to) => {
      // This is the first word of the second page. Pulling its start handle further out must not
      // take in the word before it, which stands on the page before.
      const first = await openPage({ x: 20, y: 53 })
      const stylus = await Finger.on(host.page, 0)
      await stylus.drag(await findMiddle('.qv-highlight-resize-handle--start > span'), to)
      expect(await getChosenText()).toBe(WORDS[first])
    })

    const findWord = (word: string) =>
      host.page.evaluate((sought) => {
        const nodes = [...document.querySelector('p')!.childNodes]
        // Takes the first match in reading order. As the numbers rise, `word12` is met before
        // `word120`, although both contain the text sought.
        const text = nodes.find((node) => node.textContent!.includes(sought)) as Text
        const range = document.createRange()
        range.setStart(text, text.data.indexOf(sought))
        range.setEnd(text, range.startOffset + sought.length)
        const { left, right, top, bottom } = range.getBoundingClientRect()
        return { left, right, y: (top + bottom) / 2 }
      }, word)

    test.each([
      ['before', 'start', { x: 20, y: 53 }, { x: 3, y: 53 }],
      ['after', 'end', { x: 330, y: 782 }, { x: 385, y: 782 }],
    ])('reaches the page %s when it rests at its %s', async (_, edge, from, corner) => {
      const word = await openPage(from)
      const stylus = await Finger.on(host.page, 0)
      // Opening this page scrolled as well. Forgetting that makes sure the `scroll_end` awaited
      // below comes from the turn that the resting handle causes.
      host.forget()
      await stylus.down(await findMiddle(`.qv-highlight-resize-handle--${edge} > span`))
      await stylus.moveTo(corner)
      await host.waitFor('scroll_end')
      await stylus.moveTo({ ...corner, y: corner.y - 5 })
      const isStart = edge === 'start'
      // Looked up after the turn, because the neighbouring word has no place on the screen before
      // it. The start handle goes to the left edge of the previous word, the end handle to the
      // right edge of the next.
      const next = await findWord(WORDS[isStart ? word - 1 : word + 1]!)
      await stylus.moveTo({ x: isStart ? next.left : next.right, y: next.y })
      await stylus.up()
      // In reading order, since the chosen text runs that way whichever handle was pulled.
      const two = isStart ? [word - 1, word] : [word, word + 1]
      expect(await getChosenText()).toBe(two.map((index) => WORDS[index]).join(' '))
    })

    test('is whole in the last line', async () => {
      const word = await openPage({ x: 200, y: 785 })
      const { x, y } = await findMiddle('.qv-highlight-resize-handle--end > span')
      const stylus = await Finger.on(host.page, 0)
      // Takes hold 15 pixels below the centre of the handle and moves 70 to the right, enough to
      // reach the next word. A handle cut off at the bottom of the page could not be held there.
      await stylus.drag({ x, y: y + 15 }, { x: x + 70, y: y + 15 })
      expect(await getChosenText()).toBe(`${WORDS[word]} ${WORDS[word + 1]}`)
    })
  })

  test('is dropped when another device changes the highlight meanwhile', async () => {
    const handle = await open()
    await finger.down(handle)
    await finger.moveTo({ x: 200, y: handle.y + 70 })
    // Arrives while the finger is still down and widens the highlight to two whole paragraphs, so
    // the drag rests on a state that no longer holds.
    await host.gate.methods.enlargeHighlights([
      { ...FIRST_WORDS, content: SENTENCE.repeat(2), location: `0/1:0,0/2:${SENTENCE.length}` },
    ])
    // The finger goes on and is lifted as usual. A resize that had survived the change would
    // report a completed selection here.
    await finger.moveTo({ x: 250, y: handle.y + 70 })
    await finger.up()
    await expect.poll(getStatus, { timeout: 5000 }).toBe('inactive')
    expect(host.sent('valid-selection-completed')).toEqual([])
  })

  test('keeps what was chosen until the app has asked for it', async () => {
    const handle = await open()
    await finger.drag(handle, { x: 200, y: handle.y + 70 })
    const chosen = await getChosenText()
    // Tells the page that the interaction is over before the text is asked for again. What was
    // chosen must outlast this and the tap that follows.
    await host.gate.methods.onResizeHighlightUserInteractionFinished()
    await finger.tap(handle)
    expect(await getChosenText()).toBe(chosen)
  })
})

test('the summary opens by a tap in the middle, and lets those at the edges turn the page', async () => {
  await host.openArticle(TEXT, { isPaginatedMode: true })
  await host.setHeader({ summary: 'About a harbour' })
  const { y } = await findMiddle('#summary-toggle')
  await finger.tap({ x: SCREEN.width / 2, y })
  await host.waitFor('summary-container-toggled')
  // Drops the toggle of the first tap, so that the check at the end sees just what the tap at the
  // edge did.
  host.forget()
  const getLeft = async () => (await findMiddle('#document-text-content p')).x
  const left = await getLeft()
  // At x 370 on the opened summary text. The paragraph must move left, which means the page was
  // turned, and the summary must not toggle.
  await finger.tap({ x: SCREEN.width - 20, y: (await findMiddle('#summary-text')).y })
  await expect.poll(getLeft).toBeLessThan(left)
  expect(host.sent('summary-container-toggled')).toEqual([])
})
