/*
 * Drives one reading page in a browser through content that arrives late, is parsed again or waits
 * to be drawn, and through pictures that fail, are resized or need a light ground in the dark
 * theme. Tests act through `host.gate`, by calling methods or emitting events, and then read the
 * outcome from messages that the host has gathered or from the live DOM. Effects may come later
 * than the call that starts them, so many reads are polled. The page is shared, so a test that
 * changes the styles puts them back at its end.
 */
import { afterEach, beforeAll, expect, test } from 'vitest'
import type { PageGlobals } from '#/content-frame/pageWindow'
import { Category } from '#/foundations/documents/documentEnums'
import { FOR_DARK_PAGES } from '#/reading-page/chooseForPaper'
import { DARK_THEME } from '#/ui/themes/themes'
import { openBrowser } from '../chromium'
import { ReadingPage } from './readingPage'

let host: ReadingPage
beforeAll(async () => {
  host = await ReadingPage.start(await openBrowser())
})
afterEach(async () => {
  await host.close()
  // `splice(0)` empties the list while handing over what was in it, so a problem fails the test it
  // arose in and is not counted again in the next one.
  expect(host.problems.splice(0)).toEqual([])
})

/**
 * Tests derive other drawings by replacing `"100"` or `/>`. Both stand here exactly once, and
 * `replace` with a string changes only the first match, so keep it that way.
 */
const DRAWING = '<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100"/>'
const PICTURE = `<img src="data:image/svg+xml,${encodeURIComponent(DRAWING)}">`
const filler = (count: number) =>
  `<p>${'The boats lay on the sand until the water came back. '.repeat(4)}</p>`.repeat(count)

/**
 * The locator is strict: with two visible pictures `boundingBox` would throw. The tap lands 50 px
 * inside the corner, so the picture must be shown larger than that both ways.
 */
async function tapPicture() {
  const { x, y } = (await host.page.locator('#document-text-content img:visible').boundingBox())!
  await host.touch([x + 50, y + 50])
  return host.waitFor('image_clicked')
}

const getSpeakableTexts = () =>
  host.page.evaluate<string[]>('tts.ttsAbleElements.map((element) => element.textContent)')

test('a chapter that comes later has its pictures and paragraphs set up', async () => {
  await host.openBook(
    ['a', 'b', 'c', 'd'].map((id) => ({
      id,
      html: `<p>Chapter ${id}</p><p><a href="https://example.com/${id}.png">${PICTURE}</a></p>`,
      nodeCount: 2,
    })),
  )
  await host.gate.methods.mobileInitTableOfContents(Category.EPUB, [])
  await host.gate.emit('scroll-to-active-heading', 'text/d.xhtml')
  // The paragraph that holds only the picture has no text and must not be listed, nor may the
  // chapters that are not being read.
  await expect.poll(getSpeakableTexts).toEqual(['Chapter d'])
  const { id } = await tapPicture()
  // The link around the picture must have lost its `href`. The same picture stands in four
  // chapters, so the next check makes sure that its id is not shared.
  expect(await host.page.locator(`[data-chunk-id="d"] a:not([href]) #${id}`).count()).toBe(1)
  expect(await host.page.locator(`#${id}`).count()).toBe(1)
})

test('an article that is parsed again has its contents and pictures set up again', async () => {
  await host.openArticle(`<h2>Old</h2>${filler(1)}`)
  await host.gate.methods.mobileInitTableOfContents(Category.Article)
  // Nobody has scrolled.
  expect(await host.waitFor('toc_current_heading')).toEqual({ headingId: 'h__0' })
  // Goes to pages and back before the second parse, so that the new content meets a scrolling
  // manager that has been switched.
  await host.gate.methods.mobileSetScrollingManagerType(true)
  await host.gate.methods.mobileSetScrollingManagerType(false)

  // Has to come before the second opening, or the wait for `table_of_contents` could be answered
  // by the message about the old article.
  host.forget()
  // The text after the last heading gives the page room to scroll. Without it the end of the
  // document could stop the heading before it gets up to 150 px from the top.
  await host.openAgainWith(`<h2>New</h2>${PICTURE}${filler(20)}<h2>Last</h2>${filler(9)}`)
  const { tableOfContentsData } = await host.waitFor('table_of_contents')
  expect(tableOfContentsData.map(({ headingDisplay }) => headingDisplay)).toEqual(['New', 'Last'])
  await tapPicture()
  await host.gate.emit('scroll-to-active-heading', tableOfContentsData[1]!.id)
  await expect.poll(() => host.getTop('h2:last-of-type')).toBeCloseTo(150, 0)
})

test('pictures that failed are tried again, also after the header has changed', async () => {
  await host.openArticle('<img src="http://later.test/a.svg">'.repeat(3))
  // An image gives `false` while it loads, 0 once it has failed and its width once it is there.
  // Polling for zeros therefore waits until the requests have really failed. The icon adds a
  // fourth entry after the header is set.
  const getWidths = () =>
    host.page.$$eval('#document-text-content img, #favicon-image', (images) =>
      (images as HTMLImageElement[]).map((image) => image.complete && image.naturalWidth),
    )
  await expect.poll(getWidths).toEqual([0, 0, 0])
  await host.setHeader({ summary: 'Has just arrived', faviconUrl: 'http://later.test/icon.svg' })
  await expect.poll(() => host.page.$eval('#favicon-image', (it) => it.style.opacity)).toBe('0')
  // Added only after the failures have been seen: from here on the same addresses answer, and only
  // a retry can bring the pictures in.
  await host.page.route('http://later.test/*', (route) =>
    route.fulfill({ contentType: 'image/svg+xml', body: DRAWING }),
  )
  await host.gate.methods.mobileRetryLoadImages()
  await expect.poll(getWidths).toEqual([200, 200, 200, 200])
  expect(await host.page.$eval('#favicon-image', (it) => it.style.opacity)).toBe('')
})

test('the network may be back while the page is still being built', async () => {
  // An init script takes effect from the next navigation, hence the reload below. The first
  // `readystatechange` comes when parsing ends, before the page has loaded fully, and the function
  // must already exist by then.
  await host.page.addInitScript(() =>
    document.addEventListener(
      'readystatechange',
      () => (window as PageGlobals).reloadImagesThatFailedToLoad!(),
      { once: true },
    ),
  )
  host.forget()
  await host.page.reload()
  await host.waitFor('init-content-frame-called')
  // There is no `expect` here: a failure in the early call would show up in `host.problems`, which
  // `afterEach` checks.
  await host.openArticle(PICTURE)
})

test('a sign in a line of text stays small in pages, and has paper in the dark', async () => {
  // The content type decides how the answer is read, not the ending of the address, so a 200 by 20
  // SVG can stand in for a PNG.
  await host.page.route('http://signs.test/*', (route) =>
    route.fulfill({ contentType: 'image/svg+xml', body: DRAWING.replace('"100"', '"20"') }),
  )
  await host.setStyles({ isPaginatedMode: true, theme: DARK_THEME })
  await host.openArticle('<p>If <img src="http://signs.test/a.png"> is small.</p>', {
    isPaginatedMode: true,
  })
  const getLook = () =>
    host.page.$eval('#document-text-content img', (image) => [
      image.getBoundingClientRect().height < 64,
      getComputedStyle(image).backgroundColor,
    ])
  await expect.poll(getLook).toEqual([true, 'rgb(247, 250, 251)'])
  await host.setStyles({})
})

test.each([false, true])(
  'a portrait is as wide as its page says, in pages: %s',
  async (isPaged) => {
    // The drawing is square, 200 by 200. With the width set to 90 by `data-qv-width`, its height
    // has to follow to 90 as well.
    await host.page.route('http://signs.test/*', (route) =>
      route.fulfill({ contentType: 'image/svg+xml', body: DRAWING.replace('"100"', '"200"') }),
    )
    await host.setStyles({ isPaginatedMode: isPaged })
    await host.openArticle(
      `<figure><img data-qv-width="90" src="http://signs.test/a.jpg"></figure>${filler(2)}`,
      { isPaginatedMode: isPaged },
    )
    const getSize = () =>
      host.page.$eval('#document-text-content img', (image) => {
        const { width, height } = image.getBoundingClientRect()
        return [width, height]
      })
    await expect.poll(getSize).toEqual([90, 90])
    await host.setStyles({})
  },
)

test('a picture that nobody may read has paper by its address, and spoils no other', async () => {
  // Both addresses get the same drawing, so a difference in the result can come only from the
  // address.
  await host.page.route('http://signs.test/**', (route) =>
    route.fulfill({ contentType: 'image/svg+xml', body: DRAWING }),
  )
  await host.setStyles({ theme: DARK_THEME })
  const getPapers = () =>
    host.page.$$eval('#document-text-content img', (images) =>
      images.map((image) => getComputedStyle(image).backgroundColor === 'rgb(247, 250, 251)'),
    )
  await host.openArticle(
    '<img src="http://signs.test/photo.jpg"><img src="http://signs.test/render/svg/3f2a">',
  )
  await expect.poll(getPapers).toEqual([false, true])
  const showFirst = (drawing: string) =>
    host.page.$eval(
      '#document-text-content img',
      (image, src) =>
        new Promise((resolve) => {
          // The listener is added before the address changes, so the load cannot be missed, and
          // `$eval` waits for the promise before the papers are read.
          image.addEventListener('load', resolve)
          image.setAttribute('src', src)
        }),
      `data:image/svg+xml,${encodeURIComponent(drawing)}`,
    )
  await showFirst(DRAWING.replace('/>', ' style="background:tan"/>'))
  expect(await getPapers()).toEqual([false, true])
  const write = (parts: string) =>
    `<svg xmlns="http://www.w3.org/2000/svg" width="1000" height="800">${parts}</svg>`
  // The block covers 500 × 600 of 1000 × 800, or 37.5 percent. Alone it gets no paper; together
  // with the word below it does.
  const bars = '<path d="M0 0h500v600h-500" fill="steelblue"/>'
  const words = '<text y="700" font-size="60">Aberdeen</text>'
  await showFirst(write(bars))
  expect(await getPapers()).toEqual([false, true])
  // Fine lines are hardly there once the picture is shrunk to be judged, and words take little room.
  for (const drawing of ['<path d="M0 9h999M9 0v799" stroke="black"/>', bars + words]) {
    // Takes off the mark first, so that one left by an earlier drawing cannot answer for the one
    // loaded next.
    await host.page.$eval('#document-text-content img', (it) =>
      it.removeAttribute('data-qv-drawing'),
    )
    await showFirst(write(drawing))
    expect(await getPapers()).toEqual([true, true])
  }
  await host.setStyles({})
})

test('a picture that its site has for dark pages, too, has paper whatever its address', async () => {
  await host.page.route('http://signs.test/**', (route) =>
    route.fulfill({ contentType: 'image/svg+xml', body: DRAWING }),
  )
  await host.setStyles({ theme: DARK_THEME })
  // Both pictures share their addresses and differ only in the media query. The second one,
  // `(max-width: 9px)`, shows that merely having a `source` does not bring paper.
  const picture = (media: string) =>
    `<picture><source media="${media}" srcset="http://signs.test/9b1c"><img src="http://signs.test/3f2a"></picture>`
  await host.openArticle(`<p>${picture(FOR_DARK_PAGES)}</p><p>${picture('(max-width: 9px)')}</p>`)
  await expect
    .poll(() =>
      host.page.$$eval('#document-text-content img', (images) =>
        images.map((image) => getComputedStyle(image).backgroundColor),
      ),
    )
    .toEqual(['rgb(247, 250, 251)', 'rgba(0, 0, 0, 0)'])
  await host.setStyles({})
})

test('a picture of a book has its room before its file is there, also where it is described', async () => {
  await host.openArticle('<p><img alt="A lighthouse at night"></p>')
  const height = await host.page.$eval('#document-text-content img', (image) => {
    image.setAttribute('src', '')
    // With `height: auto` only the ratio can give the height: 300 / (3 / 2) = 200. The alternative
    // text must not take the place of that room.
    image.style.cssText = 'width: 300px; height: auto; aspect-ratio: 3 / 2'
    return image.getBoundingClientRect().height
  })
  expect(height).toBe(200)
})

test('a passage far down finds the highlight that waits to be drawn there', async () => {
  const passage = 'Only here does a whale come by.'
  await host.openArticle(`${filler(90)}<p>${passage}</p>`, { shouldProgressivelyRender: true })
  const { methods } = host.gate
  // The filler takes the child indexes 0 to 89, so the passage is child 90. The offsets run from 0
  // to its length, 31.
  await methods.addHighlights([
    { id: 'first', content: passage, html: passage, location: `0/90:0,0/90:${passage.length}` },
  ])
  await methods.selectMatchingText('a whale come')
  // Only three words are selected. Getting the whole passage back proves that the highlight was
  // found, since its bounds are what the selection is widened to.
  const selected = await methods.getCurrentSelectionInfo({ shouldExpandToHighlightBounds: true })
  expect(selected?.text).toBe(passage)
  expect(await methods.getHighlightIdsInSelection(selected!)).toEqual(['first'])
})

test.each([
  ['#caf%C3%A9', '<b id="café">Here</b>'],
  ['#old', '<a name="old">Here</a>'],
])('the link %s leads to %s', async (href, target) => {
  await host.openArticle(`<a href="${href}">Go</a>${filler(9)}<p>${target}</p>${filler(9)}`)
  await host.page.click('text=Go')
  // The link itself is not inside a paragraph, so this selector meets only the target.
  await expect.poll(() => host.getTop('p > :is(a, b)')).toBeCloseTo(150, 0)
})
