/*
 * Opens books of several chapters in one browser page and checks what happens at the borders
 * between them: selecting, searching, finding passages, following the table of contents and
 * turning pages. The host is started once and shared. A test opens its book, steers the page
 * through the gate's methods, then reads the messages sent back or measures the page itself. After
 * each test the document is closed and the collected problems must be none.
 */
import { afterEach, beforeAll, expect, test } from 'vitest'
import { Category } from '#/foundations/documents/documentEnums'
import { openBrowser } from '../chromium'
import { ReadingPage, SCREEN } from './readingPage'

let host: ReadingPage
beforeAll(async () => {
  host = await ReadingPage.start(await openBrowser())
})
afterEach(async () => {
  await host.close()
  // Reading with splice also empties the list, so the problems of one test don't fail the next one
  // too.
  expect(host.problems.splice(0)).toEqual([])
})

test('a selection that is dragged past the end of a chapter leaves the hidden one after it out', async () => {
  const text = 'These are the last words.'
  await host.openBook([
    { id: 'a', html: `<p id="a">${text}</p>`, nodeCount: 1 },
    { id: 'b', html: '<p>Nobody has read this yet.</p>', nodeCount: 1 },
  ])
  const { mouse } = host.page
  const { x, y } = (await host.page.locator('#a').boundingBox())!
  await mouse.move(x + 1, y + 10)
  await mouse.down()
  // The button is still down, so this hover drags the selection out of chapter a, over the hint
  // below it.
  await host.page.getByText('Swipe for next chapter').hover({ force: true })
  await mouse.up()
  const { selectionInfoExpandedToHighlightBounds } = await host.waitFor('valid-selection-completed')
  expect(selectionInfoExpandedToHighlightBounds?.text).toBe(text)
})

test('of two ways that are taken at once, the later one leads to the chapter that is shown', async () => {
  // Only a and f hold the word, so occurrence 0 leads to a and occurrence 1 to f.
  await host.openBook(
    [...'abcdef'].map((id) => ({
      id,
      html: `<p id="${id}">${'af'.includes(id) ? 'A whale' : 'The sea'}</p>`,
      nodeCount: 1,
    })),
  )
  const { findInDocumentInit, findInDocumentGoToOccurrence } = host.gate.methods
  await findInDocumentInit('whale')
  await expect
    .poll(() => host.sent('find-in-document-occurrence-count-updated').at(-1)?.isExhaustive)
    .toBe(true)
  await findInDocumentGoToOccurrence(0)

  // Bound to its host, because it is called below as a plain function and put back afterwards.
  const sendChunks = host.sendChunks.bind(host)
  // The app is busy, and answers all that the page has asked for at once.
  host.sendChunks = async () => {}
  host.forget()
  // Neither is awaited yet: while no chunks are sent they might never finish, and both must be
  // under way together.
  const ways = [findInDocumentGoToOccurrence(1), findInDocumentGoToOccurrence(0)]
  await host.waitFor('chunk-exited-viewing-window')
  await host.gate.methods.getKnownHighlights()
  host.sendChunks = sendChunks
  await sendChunks()
  await Promise.all(ways)

  expect(await host.page.locator('.qv-chunk-container:visible p').getAttribute('id')).toBe('a')
})

test('a passage is found in a chapter that was not in the page, and the reader stays where they are', async () => {
  const filler = '<p>The sea was grey that day.</p>'.repeat(60)
  const passage = 'Only here does a whale come by.'
  await host.openBook(
    [...'abcdef'].map((id) => ({
      id,
      html: `${filler}<p>${id === 'e' ? passage : 'Nothing.'}</p>`,
      nodeCount: 61,
    })),
  )
  await host.scrollTo(700)
  const { methods } = host.gate
  await methods.selectMatchingText(passage)
  const { html, location, text } = (await methods.getCurrentSelectionInfo())!
  // Chapter e comes after four chapters of 61 nodes, and its passage after 60 fillers: 4 * 61 + 60
  // = 304.
  expect([text, location]).toEqual([passage, `0/304:0,0/304:${passage.length}`])
  expect(await methods.addHighlights([{ id: 'new', content: text, html, location }])).toEqual([])
  expect(await host.page.evaluate(() => scrollY)).toBe(700)
  expect(await host.page.locator('.qv-chunk-container:visible').getAttribute('data-chunk-id')).toBe(
    'a',
  )
})

test('a chapter that goes on in further files is the one being read there, too', async () => {
  const line = '<p>The sea was grey that day.</p>'
  // The nodes of a chapter are 1 + 1 + 40 + 1 + 1 = 44.
  await host.openBook(
    [...'abcdefgh'].map((id) => ({
      id,
      filename: `${id}.html`,
      html: `${line}<p id="in-${id}">One</p>${line.repeat(40)}<p id="end-${id}">Two</p>${line}`,
      nodeCount: 44,
    })),
  )
  // Chapters c to g have no entry, and that of h stands near its end. At the top of c, g or h the
  // last heading passed is therefore still the second one of b.
  const toc = ['a.html#in-a', 'b.html#in-b', 'b.html#end-b', 'h.html#end-h']
  await host.gate.methods.mobileInitTableOfContents(
    Category.EPUB,
    toc.map((href) => ({ title: href, level: 1, href, id: href })),
  )
  for (const id of 'chg') {
    host.forget()
    await host.gate.emit('scroll-to-active-heading', `${id}.html`)
    await host.page.locator(`#in-${id}`).waitFor()
    await host.gate.methods.forceScroll()
    await expect
      .poll(() => host.sent('toc_current_heading').at(-1))
      .toEqual({ headingId: 'b.html#end-b' })
  }
})

test('a chapter begins on its first page, however little of its opening has room below the heading', async () => {
  const html = `<h1>The Hill That Moved</h1><p>${'The figures stopped agreeing. '.repeat(2)}</p>`
  await host.setStyles({ isPaginatedMode: true, fontSize: 60 })
  // With two nodes in each chapter, node 2 is the heading of b, so the book opens at the start of
  // its second chapter.
  await host.openBook(
    [...'ab'].map((id) => ({ id, html, nodeCount: 2 })),
    {
      isPaginatedMode: true,
      position: { scrollDepth: 0.5, serializedPosition: '0/2:0' },
    },
  )
  // An element that is broken over pages has several rectangles; the first tells where it begins.
  const getLeft = (selector: string) =>
    host.page
      .locator(selector)
      .filter({ visible: true })
      .evaluate((element) => element.getClientRects()[0]!.left)
  expect((await getLeft('h1')) - (await getLeft('.document-root'))).toBeLessThan(SCREEN.width)
})

test('no page is left empty where only the space below the last line has no room', async () => {
  await host.setStyles({ isPaginatedMode: true })
  const html = Array.from({ length: 20 }, (_, index) => `<ul><li>Boat ${index}</li></ul>`).join('')
  await host.openBook(
    [...'ab'].map((id) => ({ id, html, nodeCount: 40 })),
    { isPaginatedMode: true },
  )
  const countEmpty = () =>
    host.page.evaluate(() => {
      const root = document.querySelector('.document-root')!
      const last = [...root.querySelectorAll('li')]
        .filter((it) => it.offsetHeight > 0)
        .at(-1)!
        .getBoundingClientRect()
      const way = last.left - root.getBoundingClientRect().left
      // Pages in all, less those up to the last visible item. With a root 3 screens wide and that
      // item 2.1 screens in, this is 3 - 2 - 1 = 0.
      return Math.round(root.scrollWidth / innerWidth) - Math.floor(way / innerWidth) - 1
    })
  for (let height = 400; height < 450; height += 5) {
    await host.page.setViewportSize({ ...SCREEN, height })
    // The page lays itself out anew after a resize, and measuring before that would count the
    // pages of the former height.
    await host.page.waitForFunction(
      (wanted) =>
        document.documentElement.style.getPropertyValue('--page-height') === `${wanted}px`,
      height - 80,
    )
    // The height is on both sides so that a failure names it.
    expect({ height, empty: await countEmpty() }).toEqual({ height, empty: 0 })
  }
  await host.page.setViewportSize(SCREEN)
})
