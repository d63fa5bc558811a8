/*
 * Follows highlights through their life in a real page: a selection is made by mouse, finger or
 * call, judged and grown to whole passages, drawn, clicked, resized by its handles, enlarged,
 * removed and found again. Text is located on the screen by its words, the pointer acts there, and
 * the messages the page sends tell when a step is done. The info of a selection becomes a
 * highlight, as the app would store it, and goes back in through the gate. Messages pile up in the
 * shared host, so tests forget the old ones before they wait for or count new ones. The last table
 * turns HTML into Markdown without opening a document.
 */
import { afterEach, beforeAll, describe, expect, test } from 'vitest'
import type { HighlightToDraw, SelectionInfo } from '#/content-frame/messages'
import { openBrowser } from '../chromium'
import { ReadingPage, SCREEN } from './readingPage'

let host: ReadingPage
beforeAll(async () => {
  host = await ReadingPage.start(await openBrowser())
})
afterEach(async () => {
  await host.close()
  expect(host.problems.splice(0)).toEqual([])
})

const ARTICLE = `<h2>The harbour</h2>
<p id="one">The harbour was quiet, and the boats lay on the <em>warm sand</em> until the water came back.</p>
<p id="two">Nobody spoke. The gulls (all forty of them) stood in a <a href="http://rows.test/">row</a>.</p>
<p id="three">At noon the church bell rang twice.</p>`

/** Where the text stands on the screen. */
const findText = (text: string) =>
  host.page.evaluate((wanted) => {
    const content = document.querySelector('#document-text-content')!
    const walker = document.createTreeWalker(content, NodeFilter.SHOW_TEXT)
    // Text nodes are searched one by one, so the wanted words must not run across markup; the
    // first node that has them wins.
    while (walker.nextNode()) {
      const node = walker.currentNode as Text
      const index = node.data.indexOf(wanted)
      if (index >= 0) {
        const range = document.createRange()
        range.setStart(node, index)
        range.setEnd(node, index + wanted.length)
        const { left, right, top, height } = range.getBoundingClientRect()
        // One pixel inside the words, so that a pointer there meets their first or last letter and
        // not what stands beside them.
        return { left: left + 1, right: right - 1, middle: top + height / 2 }
      }
    }
    // Thrown within the page, which makes the call reject here; otherwise the mouse would go to a
    // place that means nothing.
    throw new Error(`There is no "${wanted}"`)
  }, text)

async function dragMouse(from: { x: number; y: number }, to: { x: number; y: number }) {
  const { mouse } = host.page
  await mouse.move(from.x, from.y)
  await mouse.down()
  // The way is split into five moves, so that the page sees a drag and not one jump.
  await mouse.move(to.x, to.y, { steps: 5 })
  await mouse.up()
}

/** From the start of one text to the end of another. */
async function selectWithMouse(first: string, last: string): Promise<SelectionInfo> {
  const [from, to] = [await findText(first), await findText(last)]
  // Otherwise the message of an earlier selection could be taken for that of this one. Both places
  // are looked up before, while nothing moves.
  host.forget()
  await dragMouse({ x: from.left, y: from.middle }, { x: to.right, y: to.middle })
  const { selectionInfoExpandedToHighlightBounds } = await host.waitFor('valid-selection-completed')
  return selectionInfoExpandedToHighlightBounds!
}

const toHighlight = (id: string, { text, html, location }: SelectionInfo): HighlightToDraw => ({
  ...{ id, html, location, content: text },
})

/** The app leaves a highlight alone as long as the page has it as it was stored. */
const expectInStep = async (id: string, { text, html }: SelectionInfo) => {
  // Fails also when the page doesn't know the id, since there is nothing to take the data from.
  const { renderedData } = (await methods().getKnownHighlights())[id]!
  expect(renderedData).toEqual({ content: text, html })
}

/** The texts of the elements that the highlight is drawn with. */
const getDrawn = (id: string) =>
  host.page.$$eval(`qv-highlight[data-highlight-id="${id}"]`, (elements) =>
    elements.map((element) => element.textContent.replaceAll('\u2060', '')),
  )

/**
 * The markup as a string: an element or word joiner left over from a removed highlight would show
 * in it.
 */
const getContent = () => host.page.innerHTML('.qv-chunk-container')

const methods = () => host.gate.methods

describe('a selection', () => {
  test('made with a mouse becomes a highlight that is found again wherever the text stands', async () => {
    await host.openArticle(ARTICLE)
    const untouched = await getContent()
    // The mouse lets go before the full stop, which is then taken in: hence "Nobody spoke." below.
    const info = await selectWithMouse('boats', 'Nobody spoke')
    expect(info.text).toBe('boats lay on the warm sand until the water came back.\nNobody spoke.')
    expect(info.markdown).toBe(
      'boats lay on the *warm sand* until the water came back.\n\nNobody spoke.',
    )
    const highlight = toHighlight('a', info)
    // One element for each text node that the passage crosses: before, in and after the em, and in
    // the second paragraph.
    const texts = ['boats lay on the ', 'warm sand', ' until the water came back.', 'Nobody spoke.']

    expect(await methods().addHighlights([highlight], true)).toEqual([])
    expect(await getDrawn('a')).toEqual(texts)
    await expectInStep('a', info)
    expect(await host.page.evaluate(() => getSelection()!.isCollapsed)).toBe(true)

    await methods().removeHighlights(['a'])
    // Drawing and removing must cancel out to the letter, or later locations and comparisons would
    // see a changed text.
    expect(await getContent()).toBe(untouched)

    await host.close()
    await host.openArticle(ARTICLE)
    await methods().addHighlights([highlight])
    expect(await getDrawn('a')).toEqual(texts)

    // The new paragraph moves all nodes on by one, so the stored location now points to the wrong
    // ones and the content has to lead to the right place.
    await host.openAgainWith(`<p>New first words.</p>${ARTICLE}`)
    expect(await getDrawn('a')).toEqual(texts)
  })

  test('made with a finger is finished when the finger has gone and the text is still', async () => {
    await host.openArticle(ARTICLE)
    // The page waits between them, so that a busy machine doesn't make the text still.
    const extendTo = (...ends: number[]) =>
      host.page.evaluate(async (offsets) => {
        // Letters 3 to 7 of this paragraph are "noon". The later ends 15 and 24 stop in the middle
        // of "church" and behind the space after "bell".
        const [text] = document.querySelector('#three')!.childNodes
        for (const offset of offsets) {
          getSelection()!.setBaseAndExtent(text!, 3, text!, offset)
          await new Promise((resolve) => setTimeout(resolve, 50))
        }
      }, ends)
    // A finger that stays down needs the DevTools protocol, since Playwright's touchscreen can
    // only tap.
    const session = await host.page.context().newCDPSession(host.page)
    const touch = (type: 'touchStart' | 'touchCancel', touchPoints: { x: number; y: number }[]) =>
      session.send('Input.dispatchTouchEvent', { type, touchPoints })

    await touch('touchStart', [{ x: 100, y: 500 }])
    await extendTo(7)
    // Long enough for the still text to be noticed: as long as the finger is down, that alone must
    // not finish the selection.
    await host.page.waitForTimeout(700)
    expect(host.sent('valid-manual-selection-completed')).toEqual([])
    await touch('touchCancel', [])
    const { selectionInfoExpandedToHighlightBounds: word } = await host.waitFor(
      'valid-manual-selection-completed',
    )
    expect(word?.text).toBe('noon')
    // The first selection was announced as a manual one only; the other message must not come with
    // it.
    expect(host.sent('valid-selection-completed')).toEqual([])

    // The browser's own handles tell the page of no touch.
    await extendTo(15, 24)
    const { selectionInfoExpandedToHighlightBounds: words } = await host.waitFor(
      'valid-selection-completed',
    )
    expect(words?.text).toBe('noon the church bell')
    // The two ends came 50 milliseconds apart and count as one selection, with only the last of
    // them told.
    expect(host.sent('valid-selection-completed')).toHaveLength(1)
  })

  test.each([
    ['white space at its ends is left out', ' boats lay on ', 'boats lay on'],
    ['the full stop after it is taken in', 'the water came back', 'the water came back.'],
    ['so are the brackets around it', 'all forty of them', '(all forty of them)'],
    ['two words stay two words', 'came back', 'came back'],
    ['a comma is not taken in', 'The harbour was quiet', 'The harbour was quiet'],
  ])('%s', async (_name, selected, taken) => {
    await host.openArticle(ARTICLE)
    await methods().selectMatchingText(selected)
    if (selected.startsWith(' ')) {
      await host.page.evaluate(() => {
        const selection = getSelection()!
        const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0)
        // Moved out by one letter on both sides, since this rule is about white space that lies
        // within the selection.
        selection.setBaseAndExtent(startContainer, startOffset - 1, endContainer, endOffset + 1)
      })
    }
    expect((await methods().getCurrentSelectionInfo())?.text).toBe(taken)
  })

  // The limit lies between the first two rows: 4 letters 2,500 times are 10,000, which is too
  // long, and one less is valid. The first text also ends in a letter, so trimming doesn't shorten
  // it. Two words are too few, but a picture makes up for that.
  test.each([
    ['9,999 characters', 'a b '.repeat(2500).slice(0, 9999), { isValid: true }],
    ['10,000 characters', 'a bc'.repeat(2500), { isValid: false, reason: 'too-long' }],
    ['two words', 'two words', { isValid: false, reason: 'too-short' }],
    ['a picture', 'one <img alt="">', { isValid: true }],
  ])('of %s is judged', async (_name, html, judgement) => {
    await host.openArticle(`<p id="all">${html}</p>`)
    const info = await methods().getSelectionInfoFromSelector({ selector: '#all' })
    expect(info?.isHighlightableRangeResult).toEqual(judgement)
  })

  test('that touches highlights covers them all, the first of them first', async () => {
    await host.openArticle(ARTICLE)
    const getInfoOfLast = () => methods().getSelectionInfoFromSelector({ selector: '#three' })
    // Taken before any highlight is drawn, to compare its offset with the one measured afterwards.
    const untouched = await getInfoOfLast()
    const [boats, back] = [
      await selectWithMouse('boats lay', 'warm sand'),
      await selectWithMouse('water came', 'back'),
    ]
    // The one that stands later in the text is added first. The ids below come back in this order,
    // so they follow the order of adding and not that of the text.
    await methods().addHighlights([toHighlight('late', back), toHighlight('early', boats)], true)
    // The notebook is ordered by it, whenever each highlight was made.
    expect((await getInfoOfLast())!.offset).toBe(untouched!.offset)
    // Reaches from the last word of one highlight to the first of the other, so it touches both
    // and grows to the outer ends of both.
    const info = await selectWithMouse('sand', 'water')
    expect(info.text).toBe('boats lay on the warm sand until the water came back.')
    expect(await methods().getHighlightIdsInSelection({ location: info.location })).toEqual([
      'late',
      'early',
    ])
    const { getHighlightIdsInSelector } = methods()
    expect(await getHighlightIdsInSelector({ selector: '#one' })).toEqual(['late', 'early'])
    expect(await getHighlightIdsInSelector({ selector: '#three' })).toEqual([])

    // The survivor is enlarged over the other before that one is removed. Removing it must not
    // tear holes into what the first now covers.
    await methods().enlargeHighlights([toHighlight('late', info)])
    await methods().removeHighlights(['early'])
    expect((await getDrawn('late')).join('')).toBe(info.text)
    await expectInStep('late', info)
    expect(await getDrawn('early')).toEqual([])
  })
})

test('a highlight over the end of a chapter is drawn in both, and again when they come back', async () => {
  const words = (name: string) => `${name} has some words of its own.`
  const chapters = ['a', 'b', 'c', 'd', 'e'].map((id) => ({
    id,
    html: `<p>${words(`First ${id}`)}</p><p>${words(`Last ${id}`)}</p>`,
    nodeCount: 2,
  }))
  await host.openBook(chapters)
  const text = words('Last a') + words('First b')
  // Each chapter has two nodes: 1 and 2 are the last of a and the first of b, whose text is 34
  // letters long. Node 9 is the last of e, where "of its own" runs from letter 22 to 32.
  await methods().addHighlights([
    { id: 'border', content: text, html: null, location: '0/1:0,0/2:34' },
    { id: 'far', content: 'of its own', html: null, location: '0/9:22,0/9:32' },
  ])
  const drawn = [words('Last a'), words('First b')]
  expect(await getDrawn('border')).toEqual(drawn)
  // Chapter e isn't in the page yet, so there is nothing to draw on; the highlight has to be kept
  // until it comes.
  expect(await getDrawn('far')).toEqual([])

  await host.waitFor('doc-content-loaded')
  await methods().setHighlightIdToScrollTo({
    containerNodeSelector: '',
    docId: 'document',
    id: 'far',
  })
  await expect.poll(() => host.getTop('[data-highlight-id="far"]')).toBeGreaterThan(0)
  expect(await getDrawn('far')).toEqual(['of its own'])
  // The way to e takes the first chapters out of the page, and the elements of this highlight with
  // them.
  await expect.poll(() => getDrawn('border')).toEqual([])

  await methods().mobileScrollToTop()
  await expect.poll(() => getDrawn('border')).toEqual(drawn)
})

describe('a highlight', () => {
  const open = async () => {
    await host.openArticle(ARTICLE)
    const info = await selectWithMouse('The gulls', 'row')
    await methods().addHighlights([toHighlight('a', info)], true)
    // Leaves a drawn highlight and no messages, so that a test sees only what it causes itself.
    host.forget()
  }

  test('tells what was clicked; its links are followed', async () => {
    await open()
    await methods().updateIcons('a', { note: true, tag: false })
    await host.page.click('.qv-highlight-note-icon')
    expect(await host.waitFor('highlight-clicked')).toMatchObject({ id: 'a', iconClicked: 'note' })
    const { left, middle } = await findText('gulls')
    await host.page.mouse.dblclick(left, middle)
    // The double click lands on words and not on an icon, hence the null.
    expect(await host.waitFor('highlight-double-clicked')).toEqual({ id: 'a', iconClicked: null })
    // The clicks so far were rightly told. Only after this do empty lists show that the link was
    // not also taken for a click on the highlight or the page.
    host.forget()
    await host.page.click('#two a')
    expect(await host.waitFor('link-clicked')).toBe('http://rows.test/')
    expect([...host.sent('highlight-clicked'), ...host.sent('root-clicked')]).toEqual([])
  })

  test('has its signs in the colour of its words in high contrast', async () => {
    await open()
    await methods().updateIcons('a', { note: true, tag: true })
    const colours = await host.page.evaluate(() => {
      document.body.classList.add('high-contrast', 'theme--dark')
      const parts = document.querySelectorAll('qv-highlight, .qv-highlight-icon-wrapper svg')
      return [...parts].map((it) => getComputedStyle(it).color)
    })
    // A set keeps equal colours once, so this holds only if the words and all signs are the same
    // black.
    expect(new Set(colours)).toEqual(new Set(['rgb(0, 0, 0)']))
  })

  const findHandle = async (edge: 'start' | 'end') => {
    const { x, y, width, height } = (await host.page
      .locator(`.qv-highlight-resize-handle--${edge} .qv-highlight-resize-handle__inner-wrapper`)
      .boundingBox())!
    return { x: x + width / 2, y: y + height / 2 }
  }

  // In the first three rows the edge moves within the highlight. In the last the start is pulled
  // past the end: the old end stays fixed, and what is taken lies behind it, from "At noon" on.
  test.each([
    ['mouse', 'end', 'forty', 'The gulls (all forty'],
    ['finger', 'end', 'forty', 'The gulls (all forty'],
    ['finger', 'start', 'forty', 'forty of them) stood in a row.'],
    ['mouse', 'start', 'rang', 'At noon the church bell rang'],
  ] as const)('is dragged with a %s at its %s to "%s"', async (input, edge, word, text) => {
    await open()
    await methods().onHighlightActivated('a')
    // The places are read after the activation, because only then are the handles there to be
    // grasped.
    const from = await findHandle(edge)
    const { left, right, middle } = await findText(word)
    // The pointer goes to the side of the word where the new edge shall be. For "rang" that is the
    // right side even for the start handle, which has become the end by then.
    const to = { x: edge === 'end' || word === 'rang' ? right : left, y: middle }
    host.forget()
    if (input === 'mouse') {
      await dragMouse(from, to)
    } else {
      // The text is chosen above the finger, where the reader sees it.
      await host.touch([from.x, from.y], [from.x, from.y - 9], [to.x, to.y + 17])
    }
    await host.waitFor('valid-selection-completed')
    await methods().onResizeHighlightUserInteractionFinished()
    const info = await methods().getSelectionInfoForResizingHighlight()
    expect(info?.text).toBe(text)
    // One drag passes through exactly these three states, and the last one holds until the app has
    // put the new highlight in place of the old.
    expect(host.sent('highlight-resize-state-updated').map(({ status }) => status)).toEqual([
      'native-selection-made-but-user-hasnt-started-resizing-yet',
      'actively-resizing',
      'user-interaction-done-waiting-for-render',
    ])
    // The drag must neither count as scrolling by touch nor end as a click on the highlight.
    expect([...host.sent('touch_move'), ...host.sent('highlight-clicked')]).toEqual([])

    // Plays the part of the app, which swaps the highlight for one with the new words. Drawing
    // that one ends the resizing, and its handles stay shown.
    await methods().removeHighlights(['a'])
    await methods().addHighlights([toHighlight('a', info!)])
    expect(host.sent('highlight-resize-state-updated').at(-1)).toMatchObject({
      status: 'inactive',
      idsOfHighlightsWithResizeHandlesShown: ['a'],
    })
    expect((await getDrawn('a')).join('')).toBe(text)
    // What stood in for the selection while the edge was dragged must not outlast it.
    expect(await host.page.locator('#selection-emulation').count()).toBe(0)
  })

  // The ways are in pixels from the end of "warm sand". A move of 8 to the left is a slip while
  // nothing has moved yet, but after one of 24 the same place counts, and only the "d" is lost. A
  // move of 27 down or up reaches the next line; upwards it passes the start, and the old start
  // becomes the end.
  test.each([
    ['stays where it is when the finger slips', [[9, 6]], null],
    ['stays also when it slips upwards', [[-8, -12]], null],
    ['moves by a few letters', [[-24, 0]], /warm s$/],
    [
      'moves by one letter on the way back',
      [
        [-24, 0],
        [-8, 0],
      ],
      /warm san$/,
    ],
    ['moves to the line below', [[0, 27]], /^lay on .* came back\.\nNobody sp$/],
    ['moves over the other edge', [[0, -27]], /^r was quiet, and the boats$/],
  ] as const)('has an end that %s', async (_, way, text) => {
    await host.openArticle(ARTICLE)
    const info = await selectWithMouse('lay on', 'warm sand')
    await methods().addHighlights([toHighlight('a', info)], true)
    await methods().onHighlightActivated('a')
    const { right, middle } = await findText('warm sand')
    host.forget()
    await host.touch(
      [right, middle],
      ...way.map(([x, y]) => [right + x, middle + y] as [number, number]),
    )
    // A slip goes straight back to inactive and never reaches the state of active resizing.
    if (text === null) {
      await expect
        .poll(() => host.sent('highlight-resize-state-updated').map(({ status }) => status))
        .toEqual(['native-selection-made-but-user-hasnt-started-resizing-yet', 'inactive'])
      return
    }
    await host.waitFor('valid-selection-completed')
    expect((await methods().getSelectionInfoForResizingHighlight())?.text).toMatch(text)
  })

  test.each([true, false])(
    'can be copied by the keys with which its words were to be copied, activated: %s',
    async (isActivated) => {
      await host.openArticle(ARTICLE.replaceAll('\n', ''))
      const info = await selectWithMouse('came back', 'Nobody spoke')
      await methods().addHighlights([toHighlight('a', info)], true)
      if (isActivated) await methods().onHighlightActivated('a')
      const { keyboard } = host.page
      // The words are no longer selected by now, since drawing the highlight has dropped the
      // selection, so what is copied has to come from the highlight itself.
      await keyboard.press('ControlOrMeta+c')
      await host.page.evaluate(() => {
        // Pasting into a field reads the clipboard with the keys alone.
        const field = document.body.appendChild(document.createElement('textarea'))
        field.focus()
      })
      await keyboard.press('ControlOrMeta+v')
      expect(await host.page.locator('textarea').inputValue()).toBe('came back.\n\nNobody spoke.')
      await host.page.locator('textarea').evaluate((field) => field.remove())
    },
  )

  test('that comes from elsewhere leaves what the reader is selecting around it', async () => {
    await host.openArticle(ARTICLE)
    const info = await selectWithMouse('The gulls', 'row')
    const getSelected = () => host.page.evaluate(() => String(getSelection()))
    // Selects everything around the highlight, so that drawing it changes nodes inside the
    // selection. Only a selection that has become the highlight may be dropped.
    await host.page.evaluate(() =>
      getSelection()!.selectAllChildren(document.querySelector('#one')!.parentElement!),
    )
    const selected = await getSelected()
    await methods().addHighlights([toHighlight('a', info)], true)
    expect(await getSelected()).toBe(selected)
  })

  test('stays with its finger when another one lifts', async () => {
    await open()
    await methods().onHighlightActivated('a')
    const from = await findHandle('end')
    const { right, middle } = await findText('forty')
    const { mouse } = host.page
    await mouse.move(from.x, from.y)
    await mouse.down()
    await mouse.move(from.x + 9, from.y)
    // An event made by hand with the id of another pointer. If the drag ended at it, the edge
    // would stay where it is and not reach "forty".
    await host.page.evaluate(() =>
      document.body.dispatchEvent(new PointerEvent('pointerup', { bubbles: true, pointerId: 77 })),
    )
    await mouse.move(right, middle)
    await mouse.up()
    await host.waitFor('valid-selection-completed')
    expect((await methods().getSelectionInfoForResizingHighlight())?.text).toBe(
      'The gulls (all forty',
    )
  })

  test('stays as it was when it is dragged over too much text, and the app is told why', async () => {
    await open()
    const before = await getDrawn('a')
    await methods().onHighlightActivated('a')
    await host.page.evaluate(() => {
      // Hidden text takes no room, so the words stay where they are on the screen, but its 11,000
      // letters lie between the old end and "rang" and count towards the length.
      const more = Object.assign(document.createElement('span'), { hidden: true })
      more.textContent = 'Much more. '.repeat(1000)
      document.querySelector('#three')!.prepend(more)
    })
    const { right, middle } = await findText('rang')
    await dragMouse(await findHandle('end'), { x: right, y: middle })
    await host.waitFor('too-long-selection-completed')
    expect(host.sent('highlight-resize-state-updated').at(-1)?.status).toBe('inactive')
    // Nothing was drawn anew, and the refused selection was not told as a valid one as well.
    expect([await getDrawn('a'), host.sent('valid-selection-completed')]).toEqual([before, []])
  })

  test.each([
    ['one scroll', false],
    ['pages', true],
  ])('of a text from right to left has its handles at its ends, in %s', async (_, isPaginated) => {
    const text = '<p>מחר אחרי הצהריים נשב בנמל הישן ונדבר על הסירות. </p>'
    await host.openArticle(text.repeat(40), { isPaginatedMode: isPaginated })
    const words = { content: 'אחרי הצהריים', html: null, location: '0/1:4,0/1:16' }
    await methods().addHighlights([{ id: 'a', ...words }], true)
    await methods().onHighlightActivated('a')
    // The highlight is in the second paragraph, and this finds the first. As all paragraphs are
    // alike, the words have the same left and right there.
    const { left, right } = await findText(words.content)
    // From right to left the text begins at the right, so the start handle belongs there.
    for (const [edge, place] of [
      ['start', right],
      ['end', left],
    ] as const) {
      const handle = host.page.locator(`.qv-highlight-resize-handle--${edge} > span`)
      const { x, width } = (await handle.boundingBox())!
      expect(Math.abs(x + width / 2 - place)).toBeLessThan(3)
    }
  })

  test('keeps the text still while its handle is held, though a video goes on', async () => {
    const filler = '<p>A line of the harbour.</p>'.repeat(60)
    const line = (seconds: number) => `<p><span data-qv-start="${seconds}">At ${seconds}</span></p>`
    // The line for second 5 stands behind 60 fillers, well below the screen.
    await host.openArticle(line(0) + ARTICLE + filler + line(5))
    const info = await selectWithMouse('The gulls', 'row')
    await methods().addHighlights([toHighlight('a', info)], true)
    await methods().onHighlightActivated('a')
    await methods().mobileToggleYTAutoScrolling(true)
    const { x, y } = await findHandle('end')
    const { mouse } = host.page
    await mouse.move(x, y)
    await mouse.down()
    await mouse.move(x - 40, y, { steps: 5 })
    // At second 9 the video is past that line, so following it would scroll there.
    await host.gate.emit('youtube-video-elapsed', { elapsedSeconds: 9 })
    await host.page.waitForTimeout(700)
    // Still below the screen after a wait that leaves time for scrolling. The handle is released
    // only afterwards, since the rule holds while it is held.
    expect(await host.getTop('[data-qv-start="5"]')).toBeGreaterThan(SCREEN.height)
    await mouse.up()
  })

  test('under the mouse shows its handles, to be dragged or clicked through', async () => {
    await open()
    const { mouse } = host.page
    const handle = host.page.locator('.qv-highlight-resize-handle--start > span')
    const getShown = () =>
      host.sent('highlight-resize-state-updated').at(-1)?.idsOfHighlightsWithResizeHandlesShown
    // In the same paragraph but outside the highlight, so the handles are seen to depend on its
    // words and not on the paragraph.
    const beside = await findText('Nobody')
    await mouse.move(beside.left, beside.middle)
    await expect.poll(() => handle.isVisible()).toBe(false)
    const gulls = await findText('The gulls')
    await mouse.move(gulls.right, gulls.middle)
    await expect.poll(getShown).toEqual(['a'])
    expect(await handle.isVisible()).toBe(true)
    // The text stays where it is, but for the kerning of the two letters that a handle parts.
    const { left, middle } = await findText('The gulls')
    expect(Math.hypot(left - gulls.left, middle - gulls.middle)).toBeLessThan(1)

    // The start handle now lies over this place. A click without a drag must still be told as one
    // on the highlight.
    await mouse.click(gulls.left, gulls.middle)
    expect(await host.waitFor('highlight-clicked')).toMatchObject({ id: 'a' })

    host.forget()
    // The same place, but now the mouse moves while it is down: the start handle is pulled back to
    // "Nobody".
    await dragMouse({ x: gulls.left, y: gulls.middle }, { x: beside.left, y: beside.middle })
    await host.waitFor('valid-selection-completed')
    const info = await methods().getSelectionInfoForResizingHighlight()
    expect(info?.text).toMatch(/^Nobody spoke.*row\.$/)
    expect(host.sent('highlight-clicked')).toEqual([])
    expect(await host.page.locator('[data-qv-highlight-resize-status^=actively]').count()).toBe(1)
  })

  // The number is how long the mouse rests on the first letter, in milliseconds, before it is
  // pressed. Where the last column is null the highlight must stay as it is. The last pattern
  // leaves open on which side of "stood" the edge lands.
  test.each([
    ['keeps its words when all of them are selected at once', 30, 'The gulls', 'row', null],
    ['keeps them when they are selected after a moment', 500, 'The gulls', 'row', null],
    ['takes what follows it', 500, 'The gulls', 'rang', /^The gulls.*church bell rang$/s],
    ['loses its beginning', 500, 'The gulls', 'stood', /^(stood|d)? ?in a row\.$/],
  ] as const)(
    'under a mouse that comes to its first letter %s',
    async (_when, rest, first, last, text) => {
      await open()
      const [from, to] = [await findText(first), await findText(last)]
      const { mouse } = host.page
      // Begins 60 pixels above, so that the pointer enters the highlight anew and its handles may
      // still be on their way when it rests only briefly.
      await mouse.move(from.left, from.middle - 60)
      host.forget()
      await mouse.move(from.left, from.middle)
      await host.page.waitForTimeout(rest)
      await mouse.down()
      await mouse.move(to.right, to.middle, { steps: 9 })
      await mouse.up()
      if (text) {
        await host.waitFor('valid-selection-completed')
        // What counts is the resized highlight, not a new selection over it.
        expect((await methods().getSelectionInfoForResizingHighlight())?.text).toMatch(text)
      } else {
        await expect
          .poll(() => host.sent('highlight-resize-state-updated').at(-1)?.status)
          .toBe('inactive')
        expect(host.sent('valid-selection-completed')).toEqual([])
      }
    },
  )

  test('and what moves it are told to the app, but only when something has changed', async () => {
    await host.openArticle(`${ARTICLE}<img src="http://site.test/a.png">`)
    const info = await selectWithMouse('The gulls', 'forty')
    expect(host.sent('selection-change').at(-1)).toBe('The gulls (all forty')
    await methods().addHighlights([toHighlight('a', info)], true)
    // The message comes after the highlight has been drawn. Waiting for it keeps it from arriving
    // behind the forget below and spoiling the counts.
    await host.waitFor('highlight-elements-changed')

    host.forget()
    await methods().updateIcons('a', { note: true, tag: false })
    await methods().updateIcons('a', { note: true, tag: false })
    // The second call changes nothing and must stay silent.
    expect(host.sent('content-moved')).toHaveLength(1)
    host.forget()
    // Only the picture grows, so content moves while the elements of the highlight stay the same.
    await host.page.$eval('.qv-chunk-container img', ({ style }) => {
      style.cssText = 'display: block !important; height: 77px !important'
    })
    await host.waitFor('content-moved')
    expect(host.sent('highlight-elements-changed')).toEqual([])
  })

  test('is taken up when its paragraph is double-clicked', async () => {
    await host.openArticle(ARTICLE)
    const info = await selectWithMouse('until the', 'Nobody spoke')
    await methods().addHighlights([toHighlight('a', info)], true)
    const { left, middle } = await findText('quiet')
    const countSelections = () => host.sent('valid-manual-selection-completed').length
    // Selecting with the mouse may have sent such messages already, so the number is compared and
    // not expected to be zero.
    const before = countSelections()
    await host.page.mouse.dblclick(left, middle)
    const { selectionInfo } = await host.waitFor('element-double-clicked')
    // The paragraph alone would end at "came back.", but the highlight reaches into the next one,
    // and the selection covers both in full.
    expect(selectionInfo?.text).toMatch(/^The harbour was quiet.*came back\.\sNobody spoke\.$/)
    expect(
      await methods().getHighlightIdsInSelection({ location: selectionInfo!.location }),
    ).toEqual(['a'])
    // The word that the browser selects would take the focus from the new highlight.
    expect(countSelections()).toBe(before)
  })

  test('far down a long document is drawn when the reader comes near, or wants to see it', async () => {
    const text = (name: string) => `The ${name} words stand here.`
    const filler = '<p>Much is told before.</p>'.repeat(400)
    await host.openArticle(
      `<p>${text('first')}</p>${filler}<p>${text('middle')}</p>${filler}<p>${text('last')}</p>`,
      { shouldProgressivelyRender: true },
    )
    const names = ['first', 'middle', 'last']
    // The assistant makes its highlights that way.
    await methods().selectMatchingText(text('last'))
    await methods().addHighlights(
      names.map((id, index) => ({
        ...{ id, content: text(id), html: null },
        location: `0/${index * 401}:0,0/${index * 401}:${text(id).length}`,
      })),
    )
    const getStatuses = async () =>
      Object.values(await methods().getKnownHighlights()).map(({ status }) => status)
    await expect.poll(getStatuses).toEqual(['rendered', 'non-rendered', 'non-rendered'])
    // The selection made above is gone although the highlight over the same words hasn't been
    // drawn yet.
    expect(await host.page.evaluate(() => getSelection()!.toString())).toBe('')

    await methods().setHighlightIdToScrollTo({ containerNodeSelector: '', docId: '', id: 'last' })
    // Read without polling: the highlight is drawn by the time the call has resolved. The middle
    // one, which was only passed on the way, is not.
    expect(await getStatuses()).toEqual(['rendered', 'non-rendered', 'rendered'])
    expect(await host.getTop('[data-highlight-id="last"]')).toBeLessThan(SCREEN.height)

    // Half the height of the page is near the middle passage, and scrolling there is enough to
    // have it drawn.
    await host.scrollTo(await host.page.evaluate(() => document.body.scrollHeight / 2))
    await expect.poll(getStatuses).toEqual(['rendered', 'rendered', 'rendered'])
  })

  test('of a long document is drawn as soon as its page is shown', async () => {
    const count = 200
    const text = (index: number) => `The words number ${index} stand here.`
    const numbers = Array.from({ length: count }, (_, index) => index)
    const getShown = () =>
      host.page.$$eval('p', (all) =>
        all.flatMap(({ id, textContent }) => {
          const { left, right } = document.getElementById(id)!.getBoundingClientRect()
          const isDrawn = document.querySelector(`#${id} qv-highlight`) !== null
          // Pages lie side by side, so a paragraph is on the screen when it overlaps it from left
          // to right.
          return left < innerWidth && right > 0 ? [{ textContent, isDrawn }] : []
        }),
      )
    const expectAllDrawn = async () => {
      const shown = await getShown()
      // An empty list would make the next check pass without having looked at a highlight.
      expect(shown.length).toBeGreaterThan(5)
      expect(shown.filter(({ isDrawn }) => !isDrawn)).toEqual([])
    }
    const options = { isPaginatedMode: true, shouldProgressivelyRender: true }
    await host.openArticle(numbers.map((at) => `<p id="p${at}">${text(at)}</p>`).join(''), options)
    const getLocation = (at: number) => `0/${at}:0,0/${at}:${text(at).length}`
    await methods().addHighlights(
      numbers.map((at) => ({
        ...{ id: `${at}`, content: text(at), html: null, location: getLocation(at) },
      })),
    )
    await expectAllDrawn()
    for (let turn = 0; turn < 3; turn++) {
      await methods().mobileScrollToNextPage()
      // Checked once and without polling, because a reader would see highlights that come in late.
      await expectAllDrawn()
    }
    // Shows that drawing is really put off: otherwise the checks above would pass simply because
    // everything had been drawn at the start.
    expect((await methods().getKnownHighlights())['150']?.status).toBe('non-rendered')

    // What is said of a selection doesn't depend on what is drawn.
    const selector = '#p150'
    expect(await methods().getHighlightIdsInSelector({ selector })).toEqual(['150'])

    // Scrolls close to the end without pages and then turns them on again, so that the page shown
    // is one that no turning has led to.
    await methods().mobileSetScrollingManagerType(false)
    await host.scrollTo(await host.page.evaluate(() => document.body.scrollHeight - 2000))
    await methods().mobileSetScrollingManagerType(true)
    await expectAllDrawn()
  })

  test('whose words are gone from the text is reported as failed', async () => {
    await host.openArticle(ARTICLE)
    // Node 99 doesn't exist, so neither highlight can be found by its location. The words of the
    // second are in the text and still lead to it; the first has nothing left and its id is
    // returned.
    const gone = { id: 'gone', content: 'no such words', html: null, location: '0/99:0,0/99:9' }
    const moved = { ...gone, id: 'moved', content: 'church bell' }
    expect(await methods().addHighlights([gone, moved])).toEqual(['gone'])
    expect(await getDrawn('moved')).toEqual(['church bell'])
  })

  test('tells what stands around it', async () => {
    await open()
    // The whole paragraph comes back, with what stands before the highlight, and its link in
    // Markdown.
    expect(await methods().getSurroundingTextForHighlight('a')).toBe(
      'Nobody spoke. The gulls (all forty of them) stood in a [row](http://rows.test/).',
    )
  })
})

// Struck text is left out beside other text but kept when there is nothing else. Signs that look
// like Markdown aren't escaped. Breaks and spaces at the edge of markup move outside its signs.
// Plain numbers from one upwards become a Markdown list; letters and falling numbers are written
// out with a hard space. A picture without a source is dropped.
test.each([
  ['<h2>Title</h2><h3>Second</h3>', 'Title\n\nSecond'],
  ['2 * 3 _is_ <b>six</b> <del>five</del>', '2 * 3 _is_ **six**'],
  ['For<s> thirty </s><ins>ten</ins> days', 'For ten days'],
  ['<s>Five</s>', 'Five'],
  ['<ul><li>One</li></ul>', '•   One'],
  [
    '<b>The <i>sea<br>\n</i></b>is <a href="http://a.test/">calm<br></a>',
    '**The *sea***  \nis [calm](http://a.test/)',
  ],
  ['<b>10</b><sup>6</sup>', '**10**⁶'],
  [
    '<span><b><i>T</i></b></span><strong><em>he</em> sea</strong> <i>is</i><b>n’t</b>',
    '***The* sea** *is***n’t**',
  ],
  [
    '<ol><li>Boats<ol type="a"><li>stay, or</li><li>go 10<sup>2</sup> miles.</li></ol></li><li>Fees</li></ol>',
    '1.  Boats\n    \n    a.\u00A0stay, or  \n    b.\u00A0go 10² miles.\n    \n2.  Fees',
  ],
  [
    '<ol><li>One</li><ul><li>Or none</li></ul><li>Two</li></ol>',
    '1.  One\n    •   Or none\n2.  Two',
  ],
  ['<ol reversed><li value="9">Rain</li><li><p>Sun</p></li></ol>', '9.\u00A0Rain  \n8.\u00A0Sun'],
  [
    '<p>Do:</p><pre><code># </code><b><code>apt</code></b><code>\nDone</code></pre>',
    'Do:\n\n    # apt\n    Done',
  ],
  [
    '<a href="/b?c">d</a> <a href="//e.test/">f</a>',
    '[d](http://site.test/b?c) [f](http://e.test/)',
  ],
  [
    '<img alt="A\n\n b" src="c.png" title="d"><img alt="none">',
    '![A\nb](http://site.test/c.png "d")',
  ],
])('%s is in Markdown %s', async (html, markdown) => {
  // The second argument is the address that relative links and pictures are resolved against; a
  // link that begins with two slashes takes only its scheme.
  expect(await methods().convertHtmlToText(html, 'http://site.test/article')).toBe(markdown)
})
