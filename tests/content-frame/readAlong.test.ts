/*
 * Plans speech for a text as the server does, and checks that the reading page marks, follows and
 * starts from the same words. The word table from planSpeech is handed to the page, positions from
 * it are sent as the voice would send them, and then the mark is read back or an event from the
 * page is awaited. All tests share one host, which is closed after each of them, so a test opens
 * its own text.
 */
import { afterEach, beforeAll, expect, test } from 'vitest'
import { Category } from '#/foundations/documents/documentEnums'
import { planSpeech, type SpokenWord } from '../../server/listening/planSpeech'
import { openBrowser } from '../chromium'
import { getMarkedWord } from '../listening/ear'
import { ReadingPage, SCREEN } from './readingPage'

const WHOLE = 'single-chunk-full-content'

let host: ReadingPage
beforeAll(async () => {
  host = await ReadingPage.start(await openBrowser())
})
// Closing comes first, so that problems raised by it count as well. The splice empties the list,
// or one test's problems would fail the next test too.
afterEach(async () => {
  await host.close()
  expect(host.problems.splice(0)).toEqual([])
})

const getTable = (html: string): SpokenWord[] => JSON.parse(planSpeech(html).wordTable)
/**
 * Leaves out the position in the speech, because the calls that take a place look for the word by
 * its paragraph and its offset there.
 */
const getPlace = (chunkId: string, [, , word, paraTextPos, paraIndex]: SpokenWord) => ({
  chunkId,
  word,
  paraTextPos,
  paraIndex,
})
/**
 * The word at index n is "w" followed by n, so entry 1000 of the table has to be marked as w1000.
 */
const countTo = (words: number) =>
  Array.from({ length: words }, (_, index) => `w${index}`).join(' ')

/**
 * Tells the page where the voice is, then reads back the word under the mark, or undefined where
 * none is shown.
 */
async function getMarked(
  chunkId: string,
  [position]: SpokenWord,
  isPaused = false,
  wasHeard = false,
): Promise<string | undefined> {
  await host.gate.methods.updateWordBoundaryIndicator({
    chunkId,
    position,
    isAutoScrollEnabled: true,
    isPaused,
    wasHeard,
  })
  return await getMarkedWord(host.page)
}

test('the page finds every word that the server speaks, in whatever markup', async () => {
  // The browser rebuilds such markup: "stray" is moved out in front of its table, the line break
  // right after the opening of the listing is dropped, and "bold" is one word in two nodes. The
  // table, made from the string, has to agree with the tree that results.
  const html = `Bare <div>boxed<p>inner &amp; <b>bo</b>ld</p>tail<br>line</div><script>no</script>
    <table>stray<tr><td><a href="#n"><sup>1</sup></a></td><td>cell</td></tr></table><ul><li>item<ul><li>deep</li></ul>rest</li></ul>
    <p>\u2060</p><unknown>odd</unknown><pre>\r\nfirst\r\nsecond</pre>`
  const table = getTable(html)
  // The fixed count keeps the loop below from passing on a table that came out empty or short.
  expect(table).toHaveLength(15)
  await host.openArticle(html)
  await host.gate.methods.setTtsWordBoundariesForVoice({ [WHOLE]: table })
  for (const word of table) {
    expect(await getMarked(WHOLE, word)).toBe(word[2])
  }

  await host.close()
  await host.openArticle('<p>Another text.</p>')
  // The old table does not fit the new text, so nothing is marked and the page asks for another
  // table.
  expect(await getMarked(WHOLE, table[0]!)).toBeUndefined()
  await host.waitFor('fetch-word-boundaries')
})

test('in pages, the mark turns to its word, depths go by pages, and listening starts on the page shown', async () => {
  const html = `<p>${countTo(1500)}</p>`
  const table = getTable(html)
  await host.openArticle(html, { isPaginatedMode: true })
  const { methods } = host.gate
  await methods.setTtsWordBoundariesForVoice({ [WHOLE]: table })
  await methods.mobileToggleTTSAutoScrolling(true)
  const depth = await methods.mobileGetScrollDepthFromTtsPosition(getPlace(WHOLE, table[1000]!))
  // Word 1000 of 1500 lies at two thirds, and as the depth goes by whole pages it may be off by
  // some.
  expect(Math.abs(depth!.scrollDepthWithinChunk - 2 / 3)).toBeLessThan(0.15)

  // Turning the page takes time, so the word is sent again with each try until its mark is found.
  await expect.poll(() => getMarked(WHOLE, table[1000]!), { timeout: 20_000 }).toBe('w1000')
  await methods.mobilePlayTtsFromCurrentScrollPosition()
  const { position } = await host.waitFor('play-tts-from-element')
  // With following switched off the page stays where it is. The first word on it can be marked,
  // but the one before it stands on the page before and shows no mark.
  await methods.mobileToggleTTSAutoScrolling(false)
  const first = table.findIndex(([start]) => start === position)
  expect(await getMarked(WHOLE, table[first]!)).toBe(`w${first}`)
  expect(await getMarked(WHOLE, table[first - 1]!)).toBeUndefined()

  await methods.mobileToggleTTSAutoScrolling(true)
  // A click at the right edge turns the page by hand, which ends the following.
  await host.page.mouse.click(SCREEN.width - 10, 400)
  expect(await host.waitFor('set_tts_auto_scrolling_enabled')).toBe(false)
})

test('in one scroll, listening starts with the first word shown, also within a paragraph', async () => {
  const html = `<p>${countTo(1500)}</p><p>Next.</p>`
  const table = getTable(html)
  await host.openArticle(html)
  const { methods } = host.gate
  // The added entry is the table's end, at position 9999 behind the last word.
  await methods.setTtsWordBoundariesForVoice({ [WHOLE]: [...table, [9999, 0, 'e', 0, 1]] })
  await host.scrollToBottom(0)
  await methods.mobilePlayTtsFromCurrentScrollPosition()
  const { position, elementIndex } = await host.waitFor('play-tts-from-element')
  // The start falls inside the long paragraph here, and the event says so with -1 in place of an
  // element's index.
  expect(elementIndex).toBe(-1)
  const first = table.findIndex(([start]) => start === position)
  const getWordTop = (index: number) =>
    host.page.evaluate((word) => {
      const text = document.querySelector('#document-text-content p')!.firstChild as Text
      const range = new Range()
      // The blank after the word keeps w15 from matching w150. Setting only the start moves the
      // range's end there too, so what is measured is the place where the word begins.
      range.setStart(text, text.data.indexOf(`${word} `))
      return range.getBoundingClientRect().top
    }, `w${index}`)
  // The app's bar covers the first 40 pixels only since the menu was called.
  expect(await getWordTop(first)).toBeGreaterThanOrEqual(0)
  expect(await getWordTop(first - 1)).toBeLessThan(0)
  // The table's end is no word.
  expect(await getMarked(WHOLE, [10_000, 0, '', 0, 0])).toBe('Next.')
})

test('a short text that was heard to its end is heard again from its beginning', async () => {
  const html = '<p>One two three.</p><p>Four five noon.</p>'
  const table = getTable(html)
  await host.openArticle(html)
  const { methods } = host.gate
  await methods.setTtsWordBoundariesForVoice({ [WHOLE]: table })
  // Goes to the last word first, where a voice that has read everything would have stopped.
  await methods.mobileScrollToTtsPosition(WHOLE, getPlace(WHOLE, table.at(-1)!), false)
  await methods.mobilePlayTtsFromCurrentScrollPosition()
  expect(await host.waitFor('play-tts-from-element')).toMatchObject({
    elementIndex: 0,
    position: table[0]![0],
  })
})

test.each([false, true])(
  'who opens a text while its voice is paused stays at their own place (in pages: %s)',
  async (isPaginatedMode) => {
    const html = `<p>${countTo(1500)}</p>`
    const table = getTable(html)
    await host.openArticle(html, { isPaginatedMode })
    const { methods } = host.gate
    await methods.setTtsWordBoundariesForVoice({ [WHOLE]: table })
    await methods.mobileToggleTTSAutoScrolling(true)
    const isOnScreen = () =>
      host.page.evaluate(() => {
        // Both axes count, because pages lie side by side: a mark on another page can have a
        // fitting top while its left is outside the screen.
        const { top, left } = document
          .querySelector('.tts-position-indicator-start')!
          .getBoundingClientRect()
        return top > 0 && top < innerHeight && left >= 0 && left < innerWidth
      })
    // Looks twice, as a second message from the paused voice must not move the text either. The
    // half second gives an unwanted scroll the time to show.
    for (let look = 0; look < 2; look++) {
      await getMarked(WHOLE, table[1000]!, true)
      await host.page.waitForTimeout(500)
      expect(await isOnScreen()).toBe(false)
    }
    // The voice goes on.
    await getMarked(WHOLE, table[1001]!)
    await expect
      .poll(async () => (await getMarked(WHOLE, table[1001]!)) === 'w1001' && isOnScreen())
      .toBe(true)
  },
)

test('a book that opens on its cover is highlighted and measured where the voice is', async () => {
  const last = `<p>${countTo(30)}</p><div>The spoken one.<p>And more.</p></div>`
  await host.openBook([
    { id: 'cover', html: '<hr>', nodeCount: 1 },
    ...[...'abc'].map((id) => ({ id, html: '<p>The sea</p>', nodeCount: 1 })),
    { id: 'last', html: last, nodeCount: 2 },
  ])
  expect(host.sent('is-document-ttsable')).toEqual([true])
  // Entries 0 to 29 are w0 to w29, so 30 is "The" and 31 is "spoken". The highlight is to take the
  // text around that word without the paragraph nested behind it.
  const place = getPlace('last', getTable(last)[31]!)
  const depth = await host.gate.methods.mobileGetScrollDepthFromTtsPosition(place)
  // One digit of precision allows 0.05 either way.
  expect(depth).toEqual({ chunkIndex: 4, scrollDepthWithinChunk: expect.closeTo(0.85, 1) })
  await host.gate.methods.mobileCreateHighlightAtTtsPosition(place)
  expect((await host.waitFor('create-highlight')).selectionInfo?.text).toBe('The spoken one.')
  expect(await host.page.locator('.qv-chunk-container:visible').getAttribute('data-chunk-id')).toBe(
    'cover',
  )
})

test('who jumps by the contents or by a search is not pulled back to the voice', async () => {
  await host.openArticle(`<p>${countTo(900)}</p><h2 id="far">Far</h2><p>The sea</p>`)
  const { methods } = host.gate
  await methods.mobileInitTableOfContents(Category.Article, undefined)
  for (const jump of [
    () => host.gate.emit('scroll-to-active-heading', 'far'),
    () => methods.findInDocumentInit('sea'),
  ]) {
    // Each jump ends the following, so it is switched on anew. The earlier events are dropped, or
    // the second round could be met by the message of the first.
    await methods.mobileToggleTTSAutoScrolling(true)
    host.forget()
    await jump()
    expect(await host.waitFor('set_tts_auto_scrolling_enabled')).toBe(false)
  }
})

test('words that are selected keep the text still, until the voice is asked to go on', async () => {
  const html = `<p>${countTo(2000)}</p>`
  const table = getTable(html)
  await host.openArticle(html)
  await host.gate.methods.setTtsWordBoundariesForVoice({ [WHOLE]: table })
  await host.gate.methods.mobileToggleTTSAutoScrolling(true)
  const hasFollowed = () => host.page.evaluate(() => scrollY > innerHeight)
  await getMarked(WHOLE, table[0]!)
  await host.page.evaluate(() => getSelection()!.selectAllChildren(document.querySelector('p')!))
  await getMarked(WHOLE, table[1000]!)
  expect(await hasFollowed()).toBe(false)
  // A pause and a new start make the text follow again, although the words are still selected.
  await getMarked(WHOLE, table[1000]!, true)
  await getMarked(WHOLE, table[1001]!)
  await expect.poll(hasFollowed).toBe(true)
})
