/*
 * Checks that a highlight is stored with a place that leads back to the same words, whatever else
 * is drawn, and that a selection gives the right text, Markdown and location. Passages are written
 * into the HTML with marks: open strips them, loads the article and returns a function that
 * selects between a pair of them. What comes back is turned into a highlight and added, and show
 * reads the page with marks around what was drawn, to be compared with asShown. The host is
 * shared, so a test that changes its look of mails sets it back.
 */
import { afterEach, beforeAll, describe, expect, test } from 'vitest'
import type { HighlightToDraw, SelectionInfo } from '#/content-frame/messages'
import { Category } from '#/foundations/documents/documentEnums'
import { openBrowser } from '../chromium'
import { ReadingPage } from './readingPage'

let host: ReadingPage
beforeAll(async () => {
  host = await ReadingPage.start(await openBrowser())
})
afterEach(async () => {
  await host.close()
  expect(host.problems.splice(0)).toEqual([])
})

/**
 * A function, because the host exists only once beforeAll has run, after this line was evaluated.
 */
const methods = () => host.gate.methods

const picture = (name: string) => `<img src="data:image/png,${name}">`

/** Selects from "«" to "»" of the article, which is opened without the marks and digits. */
async function open(marked: string): Promise<(number?: number) => Promise<SelectionInfo>> {
  // Takes off a mark along with the digit that may follow it, so digits of the article itself stay
  // unless they stand right behind a mark.
  const html = marked.replace(/[«»]\d?/g, '')
  await host.openArticle(html)
  // Each mark stands after so many letters and pictures.
  const countBefore = (mark: string) =>
    marked
      .slice(0, marked.indexOf(mark))
      .replace(/<img[^>]*>/g, '#')
      .replace(/<[^>]*>|[«»]\d?/g, '').length
  return async (number) => {
    // Without a number the bare mark is looked up, and its first occurrence counts.
    const counts = ['«', '»'].map((mark) => countBefore(`${mark}${number ?? ''}`))
    await host.page.evaluate(([from, to]) => {
      // One range for each letter or picture, in the order of the document, so that an index
      // counted in the marked string can be used here directly.
      const letters: Range[] = []
      const walker = document.createTreeWalker(document.querySelector('.qv-chunk-container')!)
      while (walker.nextNode()) {
        const node = walker.currentNode
        if (node.nodeName === 'IMG') {
          letters.push(new Range())
          letters.at(-1)!.selectNode(node)
        }
        // Word joiners are passed over, since the marked string has none and each would shift the
        // letters behind it. Elements have no nodeValue, hence the empty list.
        for (const { index } of node.nodeValue?.matchAll(/[^\u2060]/g) ?? []) {
          letters.push(new Range())
          letters.at(-1)!.setStart(node, index)
          letters.at(-1)!.setEnd(node, index + 1)
        }
      }
      // The second count is the number of letters up to the closing mark, so the last letter is
      // one before it. In "<p>the sea</p><p>«1one»1" the counts are 7 and 10, and letters 7 to 9
      // are selected.
      const [first, last] = [letters[from!]!, letters[to! - 1]!]
      // The ends lie directly at the letters, within their own text nodes, and not at the end of
      // the node before. Which side of a markup border an end is on matters to the tests below.
      getSelection()!.setBaseAndExtent(
        ...[first.startContainer, first.startOffset],
        ...[last.endContainer, last.endOffset],
      )
    }, counts)
    return (await methods().getCurrentSelectionInfo({ shouldExpandToHighlightBounds: true }))!
  }
}

const toHighlight = (
  id: string,
  { text, html, location, offset }: SelectionInfo,
): HighlightToDraw => ({ id, html, location, offset, content: text })

/** The text of the page with "#" for pictures, and marks around what is drawn of the highlight. */
const show = (id: string) =>
  host.page.$eval(
    '.qv-chunk-container',
    (container, wanted) => {
      // The marks are put into a copy, so that looking at the page doesn't change what later steps
      // select or draw.
      const copy = container.cloneNode(true) as Element
      const elements = [...copy.querySelectorAll(`[data-highlight-id="${wanted}"]`)]
      // One highlight may be drawn with several elements: the marks go before the first and after
      // the last. If nothing is drawn there are no marks, and the comparison with asShown fails.
      elements[0]?.before('«')
      elements.at(-1)?.after('»')
      for (const image of copy.querySelectorAll('img')) {
        image.replaceWith('#')
      }
      return copy.textContent.replaceAll('\u2060', '')
    },
    id,
  )

/**
 * Keeps the marks of one number without their digit and drops the others: "<p>«1one»1 «2two»2</p>"
 * for 1 becomes "«one» two".
 */
const asShown = (marked: string, number: number) =>
  marked
    .replace(/([«»])(\d)/g, (_, mark, digit) => (Number(digit) === number ? mark : ''))
    .replace(/<img[^>]*>/g, '#')
    .replace(/<[^>]*>/g, '')

test.each([
  [
    'after neighbours that only a space parts',
    '<p>the sea</p><p>«1one»1 «2two»2 and «3the sea»3 again</p>',
  ],
  [
    'in a paragraph that begins with a space',
    '<p>the sea</p><p> <em>Look</em> «1at»1 it, <b>«2the sea»2</b> and «3more»3</p>',
  ],
  [
    'in markup that a space follows',
    '<p>the sea</p><p>«1Look»1 at <b>«2the sea»2</b> <i>«3today»3</i></p>',
  ],
  [
    'on pictures behind another highlight',
    `<p>See «1these»1 two: «2${picture('a')}»2«3${picture('b')} here»3</p>`,
  ],
  [
    'on pictures between paragraphs',
    `<p>One</p>«1${picture('a')}»1<p>«2Two</p>${picture('b')}»2<p>Three</p>«3${picture('c')}»3`,
  ],
])('highlights come back %s, whichever others are drawn', async (_name, marked) => {
  const select = await open(marked)
  const highlights: HighlightToDraw[] = []
  // Each passage is selected while those before it are already drawn, so its location has to come
  // out as if their elements weren't there.
  for (const number of [1, 2, 3]) {
    const info = await select(number)
    // The app would merge away whatever it is told here.
    expect(await methods().getHighlightIdsInSelection({ location: info.location })).toEqual([])
    highlights.push(toHighlight(`${number}`, info))
    await methods().addHighlights(highlights, true)
    expect(await show(`${number}`)).toBe(asShown(marked, number))
  }
  // Four rounds: all three in reverse order at once, then each one alone. The list is copied first
  // because reverse changes an array in place.
  for (const drawn of [[...highlights].reverse(), ...highlights.map((one) => [one])]) {
    await methods().removeHighlights('all')
    expect(await methods().addHighlights(drawn)).toEqual([])
    for (const { id } of drawn) {
      expect(await show(id)).toBe(asShown(marked, Number(id)))
    }
  }
})

test('highlights that two devices laid over one another are merged into one with a true location', async () => {
  // Passages 1 and 2 cross, and 4 begins with the last word of 2. Number 3 lies within 1 and 2 and
  // is only selected, never drawn.
  const select = await open('<p>Look at «1the «2grey «3cold»3 and»1 wet «4sea»2 today»4</p>')
  const overlapping: HighlightToDraw[] = []
  for (const number of [1, 2, 4]) {
    // Selected before any of them is drawn; otherwise the selections would already grow over their
    // neighbours.
    overlapping.push(toHighlight(`${number}`, await select(number)))
  }
  await methods().addHighlights(overlapping)
  const { location, html } = await select(3)
  // From "cold" the selection grows over 1 and 2, and through "sea" over 4. "Look at " has 8
  // letters and the merged passage 31, so it ends at 39.
  expect({ location, html }).toEqual({
    location: '0/0:8,0/0:39',
    html: 'the grey cold and wet sea today',
  })
})

test('a highlight stays at its own words when the article was parsed again', async () => {
  const article = '<p>Row, row, row.</p><p>Merrily down the stream.</p><p>«1Row, row, row.»1</p>'
  const select = await open(article)
  await methods().addHighlights([toHighlight('a', await select(1))], true)
  // The same words also stand unchanged in the first paragraph. The highlight must stay in the
  // third, now 6 letters further in, and not jump to the first.
  const changed = article.replace('<p>«1', '<p>Sing: «1')
  await host.openAgainWith(changed.replace(/[«»]\d/g, ''))
  expect(await show('a')).toBe(asShown(changed, 1))
})

test('a highlight still covers its passage when the page has grown within it', async () => {
  const select = await open('<p>It rained.</p><p>«1The sea was grey.</p><p>Nobody sang.»1</p>')
  const highlight = toHighlight('a', await select(1))
  await host.openAgainWith(
    '<p>It rained.</p><p>The sea was grey.</p><p>It still is.</p><p>Nobody sang.</p>',
  )
  // The server has moved its end.
  await methods().addHighlights([{ ...highlight, location: '0/1:0,0/3:12' }], true)
  // The stored content knows nothing of the paragraph between, yet the new one is drawn as well,
  // because the location runs from node 1 to node 3.
  expect(await show('a')).toBe('It rained.«The sea was grey.It still is.Nobody sang.»')

  await host.openAgainWith('<p>It rained.</p><p>The sea was grey;</p><p>nobody sang.</p>')
  // Here the words of the page differ from the content in a punctuation mark. The location ends at
  // letter 11, before the last full stop, and so does the drawing.
  const other = { ...highlight, id: 'b', content: 'The sea was grey. nobody sang' }
  await methods().addHighlights([{ ...other, location: '0/1:0,0/2:11' }], true)
  expect(await show('b')).toBe('It rained.«The sea was grey;nobody sang».')
})

describe.each([
  [
    'its rows in a table',
    (rows: string[]) =>
      `<table>\n      ${rows.map((row) => `\n      <tr>\n        <td>${row}</td></tr>`).join('')}</table>`,
  ],
  ['one more row above', (rows: string[]) => `<p>It begins here.</p>${rows.join('')}`],
])('of equal words in a mail whose original has %s', (_name, layOut) => {
  // The words "begins here" are in all 30 rows, so they alone don't tell which row was meant.
  const rows = Array.from(
    { length: 30 },
    (_, day) => `<p>Day ${day + 1} begins here. It rains.</p>`,
  )
  // The browser neither runs nor shows a script of type text/plain, so the original travels along
  // in the article unseen.
  const mail = `${rows.join('')}<script type="text/plain" class="qv-email-original">${layOut(rows)}</script>`

  test.each([
    ['the original', true],
    ["the reader's look", false],
  ])('those that were highlighted in %s are in the other look, too', async (_look, isOriginal) => {
    host.isOriginalEmailView = isOriginal
    await host.openArticle(mail, { category: Category.Email })
    await host.page.evaluate(() => {
      const day = [...document.querySelectorAll('p')].find((p) => p.textContent.includes('Day 17'))!
      // "Day 17 " has 7 letters and "begins here" 11, hence 7 to 18.
      getSelection()!.setBaseAndExtent(day.firstChild!, 7, day.firstChild!, 18)
    })
    const highlight = toHighlight('a', (await methods().getCurrentSelectionInfo())!)
    // First the look in which the highlight was not made, then back to its own.
    for (const isOriginalNow of [!isOriginal, isOriginal]) {
      host.isOriginalEmailView = isOriginalNow
      await host.sendChunks()
      await methods().removeHighlights('all')
      await methods().addHighlights([highlight], true)
      expect(await show('a')).toContain('Day 17 «begins here»')
    }
    // The host is shared with the tests that follow, which expect the reader's look.
    host.isOriginalEmailView = false
  })
})

test('the icon of a note stands alone behind its words, also in a caption', async () => {
  const select = await open('<figure><figcaption>The «sea» today</figcaption></figure>')
  await methods().addHighlights([toHighlight('a', await select())], true)
  await methods().updateIcons('a', { note: true, tag: false })
  const icons = host.page.locator('.qv-highlight-icon-wrapper svg:visible')
  expect(await icons.count()).toBe(1)
  const icon = (await icons.boundingBox())!
  const words = (await host.page.locator('qv-highlight').first().boundingBox())!
  // Both edges of the icon must lie within the height of the highlighted words: it neither sticks
  // out of the line nor wraps below it.
  expect(icon.y).toBeGreaterThan(words.y)
  expect(icon.y + icon.height).toBeLessThan(words.y + words.height)
})

describe('a selection', () => {
  // What touches the selected words without a space is taken in whole: the emoji, which is two
  // units of a string, or the note mark with the full stop after it. Across a line break nothing
  // is taken.
  test.each([
    ['half an emoji', '<p><b>«all of this»</b>😀 fun</p>', 'all of this😀'],
    ['half an emoji before it', '<p>fun 😀<b>«all of this»</b></p>', '😀all of this'],
    ['the next line', '<p><b>«News of today»</b><br>It rained.</p>', 'News of today'],
    ['the line before', '<p>It rained.<br><b>«News of today»</b></p>', 'News of today'],
    ['a break of the source', '<p><b>«News of today»</b>\n"Rain"</p>', 'News of today'],
    ['less than its note mark', '<p><i>«all of this»</i><sup>1</sup>.</p>', 'all of this1.'],
  ])('that ends with its markup does not take %s', async (_name, marked, text) => {
    expect((await (await open(marked))()).text).toBe(text)
  })

  // Items are numbered by the whole list, also by those outside the selection: with a start of 2
  // the second item is 3, and a reversed list of three begins at 3 though its last item isn't
  // selected.
  test.each([
    [
      'a picture behind white space',
      `<p>One« </p><figure>${picture('a')}</figure><p>Two»</p>`,
      '![](data:image/png,a)\n\nTwo',
    ],
    [
      'the cells of a table apart',
      '<table><tr><td>«Monday</td><td>rain»</td></tr></table>',
      'Monday\n\nrain',
    ],
    [
      'the numbers of items',
      '<ol start="2"><li>One</li><li>«Two</li>\n<li>Three»</li></ol>',
      '3.  Two\n4.  Three',
    ],
    [
      'the numbers of items before a paragraph',
      '<ol><li>One</li><li>«Two</li></ol><p>Then</p><ol><li>Three»</li></ol>',
      '2.  Two\n\nThen\n\n1.  Three',
    ],
    [
      'the numbers of items in items',
      '<ol><li>One</li><li>Two<ol><li>a</li><li>«b</li></ol></li><li>Three»</li></ol>',
      '2.  2.  b\n3.  Three',
    ],
    [
      'the letters of items',
      '<ol type="I"><li>One</li><li value="4">«Two</li><li>Three»</li><li>Four</li></ol>',
      'IV.\u00A0Two  \nV.\u00A0Three',
    ],
    [
      'numbers that go down',
      '<p>«Then</p><ol reversed><li>Three</li><li>Two»</li><li>One</li></ol>',
      'Then\n\n3.\u00A0Three  \n2.\u00A0Two',
    ],
    ['the lines of code', '<pre><code>«if (a)\n  b()»\n</code></pre>', 'if (a)\n  b()'],
    [
      'the lines of commands',
      '<pre>«<code># </code><b><code>apt</code></b><code>\nDone</code>»</pre>',
      '# **apt**\nDone',
    ],
  ])('keeps %s', async (_name, marked, markdown) => {
    expect((await (await open(marked))()).markdown).toBe(markdown)
  })

  test.each([
    ['from the title into the text', 'body', '#two', '0/0:0,0/0:13'],
    ['from the text to the end of the page', '#two', 'html', '0/1:0,0/1:13'],
    ['up to the next heading, as a triple click makes it', '#one', '#two', '0/0:0,0/0:13'],
  ])('%s is cut to the text in it', async (_name, from, to, location) => {
    await open('<p id="one">One two three</p><h2 id="two">Four five six</h2>')
    await host.page.evaluate(
      (selectors) => {
        const [start, end] = selectors.map((selector) => document.querySelector(selector)!)
        // An element with an id is entered at its very start, so none of its letters are selected;
        // the html element has none and is taken to its end.
        getSelection()!.setBaseAndExtent(start!, 0, end!, end!.id ? 0 : end!.childNodes.length)
      },
      [from, to],
    )
    // Both texts have 13 letters, so each location covers exactly one block, and its html carries
    // no tags of the neighbour.
    expect(await methods().getCurrentSelectionInfo()).toMatchObject({
      location,
      html: expect.not.stringContaining('<'),
    })
  })

  test('over an active highlight stores nothing of how that looks', async () => {
    const select = await open(`<p>«2See «1this ${picture('a')} one»1 here»2</p>`)
    // Taken before anything is drawn, as the measure for the same selection over an active
    // highlight with icons.
    const { html } = await select(2)
    await methods().addHighlights([toHighlight('a', await select(1))], true)
    await methods().updateIcons('a', { note: true, tag: true })
    await methods().onHighlightActivated('a')
    expect((await select(2)).html).toBe(html)
  })
})

test('find in document sees through highlights, and keeps its marks while they come and go', async () => {
  const select = await open('<p>The «1grey sea, the grey»1 sea, the <b>grey</b> sea.</p>')
  const highlight = toHighlight('a', await select(1))
  const getMarks = () =>
    host.page.evaluate(() =>
      ['search-results', 'search-results-active'].map((name) =>
        [...(CSS.highlights.get(name) ?? [])].map((range) => `${range}`.replaceAll('\u2060', '')),
      ),
    )
  // The words occur three times, but the third is parted by a real b element and isn't counted.
  // The first two are parted only by the elements of the highlight, and are found. The first is
  // also the active one.
  const marks = [['The grey sea', 'the grey sea'], ['The grey sea']]

  await methods().addHighlights([highlight])
  await methods().findInDocumentInit('the grey sea')
  expect((await host.waitFor('find-in-document-occurrence-count-updated')).count).toBe(2)
  await expect.poll(getMarks).toEqual(marks)
  await methods().removeHighlights(['a'])
  // Removing the highlight takes away elements in which the marks began or ended, so they may need
  // a moment to be right again.
  await expect.poll(getMarks).toEqual(marks)
  await methods().addHighlights([highlight])
  await expect.poll(getMarks).toEqual(marks)

  await methods().findInDocumentReset()
  await methods().removeHighlights(['a'])
  // Without polling: after the reset the marks are gone at once, and removing the highlight must
  // not bring them back.
  expect(await getMarks()).toEqual([[], []])
})
