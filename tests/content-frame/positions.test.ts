/*
 * Checks, in a real browser page, that places in a text can be written as strings and found again
 * after highlights have been drawn over it. The wrappers below run the page's helpers through
 * page.evaluate, and results come back as strings or plain objects. One page serves all tests, so
 * a test has to set its content before it highlights or reads. The book tests go on to the
 * canonical form, which counts top-level nodes through all chapters.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { openBrowser } from '../chromium'
import { servePage } from '../servePage'
import type { PositionsPage } from './positionsPage'

/**
 * Exists only inside the page, as a property of its window. Callbacks given to page.evaluate can
 * use it but cannot see the test's own variables, which therefore go along as arguments.
 */
declare const helpers: PositionsPage

let page: Page
let served: Awaited<ReturnType<typeof servePage>>
// The server has to be up before the page can go to its address.
beforeAll(async () => {
  served = await servePage('content-frame/positionsPage.ts')
  page = await (await openBrowser()).newPage()
  await page.goto(served.address)
})
afterAll(() => served.close())

const ARTICLE = '<h2>Intro</h2>\n<p>Hello <b>big</b> world</p>'

const setContent = (html: string) => page.evaluate((text) => helpers.setContent(text), html)
const highlight = (...texts: string[]) =>
  page.evaluate((all) => {
    for (const text of all) helpers.highlight(text)
  }, texts)

/** Where the character with this offset in the text that contains `text` stands. */
const serialize = (text: string, offset: number) =>
  page.evaluate(
    ([containing, at]) => {
      const { root, plain, find } = helpers
      return plain.serializePosition({ node: find(containing), offset: at, rootNode: root })
    },
    [text, offset] as const,
  )

/**
 * With isEndPosition left false the position is read as the start of a range, which decides the
 * side taken where two texts meet.
 */
const read = (serialized: string, isEndPosition = false) =>
  page.evaluate(
    (position) => {
      const { root, plain, show } = helpers
      return show(plain.deserializePosition({ ...position, rootNode: root }))
    },
    { serialized, isEndPosition },
  )

describe('in an article', () => {
  beforeEach(() => setContent(ARTICLE))

  // Paths run from the inside out, with the offset after the colon. In 0/1/2:1 the last number
  // picks child 2 of the root, the paragraph, then comes its child 1, the bold element, then text
  // 0 in that, and the offset falls after the "b". The newline after the heading is child 1 of the
  // root, so the paragraph is 2.
  test.each([
    ['2/2:1', ' ^world'],
    ['0/2:3', 'Hel^lo '],
    ['0/1/2:1', 'b^ig'],
    ['2:1', '<p>1'],
    [':0', '<root>0'],
    [':5', '<root>5'],
    // A heading with a single text stands for that text.
    ['0:1', 'I^ntro'],
  ])('%s is "%s"', async (position, place) => {
    expect(await read(position)).toBe(place)
  })

  // The same four characters have to give the same strings with and without the highlight. It cuts
  // "Hello " into "Hel" and "lo ", so offset 1 in "lo " counts as 3 + 1 = 4, and " world" into "
  // w" and "orld", so offset 1 in "orld" counts as 2 + 1 = 3.
  test.each([
    ['before any highlight', []],
    ['with a highlight around it', ['lo big w']],
  ])('characters keep their positions %s', async (_when, highlights) => {
    const isHighlighted = highlights.length > 0
    await highlight(...highlights)
    expect([
      await serialize(isHighlighted ? ' w' : ' world', 1),
      await serialize(isHighlighted ? 'lo ' : 'Hello ', isHighlighted ? 1 : 4),
      await serialize(isHighlighted ? 'orld' : ' world', isHighlighted ? 1 : 3),
      await serialize('big', 1),
    ]).toEqual(['2/2:1', '0/2:4', '2/2:3', '0/1/2:1'])
  })

  test('a position written before the highlight is found in it', async () => {
    await highlight('lo big w')
    // Reading goes the other way: offset 3 of " world" is past the two characters of " w", so one
    // is left for "orld".
    expect([await read('2/2:1'), await read('2/2:3'), await read('0/2:4')]).toEqual([
      ' ^w',
      'o^rld',
      'l^o ',
    ])
    // Where two texts meet, a start goes into the later one and an end stays in the earlier.
    expect([await read('2/2:2'), await read('2/2:2', true)]).toEqual(['^orld', ' w^'])
  })

  test('taking highlights away restores the texts', async () => {
    await highlight('lo big w')
    expect(
      await page.evaluate(() => {
        // The markup would look right even if the cut texts had stayed apart, so the child count
        // is compared too: 3 means text, bold element, text.
        helpers.removeHighlights()
        return [helpers.root.innerHTML, helpers.root.querySelector('p')!.childNodes.length]
      }),
    ).toEqual([ARTICLE, 3])
  })

  test('a range reads back in document order, and stays inside its container', async () => {
    const result = await page.evaluate(() => {
      const { root, plain, ranges, findText } = helpers
      const paragraph = root.querySelector('p')!
      // The search passes over the newline between heading and paragraph. Cut to the paragraph, a
      // range that begins in the heading begins at the container's own offset 0, hence ":0", while
      // its end after "Hello" stays 0:5.
      const range = findText(root, 'Introhello'.replace('h', 'H'))!
      return {
        reversed: plain.deserializeRange('2/2:3,0/2:3{checksum}', root).toString(),
        clipped: plain.serializeRange({ containerNode: paragraph, range }),
        written: plain.serializeRange({ containerNode: root, range }),
        outside: (() => {
          try {
            const heading = ranges.createRangeOverContents(root.firstChild!)
            return plain.serializeRange({ containerNode: paragraph, range: heading })
          } catch (error) {
            return String(error)
          }
        })(),
      }
    })
    expect(result).toEqual({
      reversed: 'lo big wo',
      clipped: ':0,0:5',
      written: '0/0:0,0/2:5',
      outside: 'Error: Range is outside of containerNode',
    })
  })

  test('a path that does not fit the page says where it ends', async () => {
    // The path is walked from its last number, so it is the root, with its three children, that
    // lacks a child 9.
    await expect(read('0/9:1')).rejects.toThrow(
      'deserializePosition() failed: node <div>[3] has no child with index 9, 1',
    )
  })
})

describe('white space', () => {
  test('between two highlights counts for nothing', async () => {
    await setContent('<p>one two three</p>')
    expect(await serialize('three', 9)).toBe('0/0:9')
    // Offset 9 falls after the "t" of "three". Once both words are highlighted, the blank between
    // them is a text of its own and drops out of the count: 3 + 3 + 2 = 8.
    await highlight('one', 'two')
    expect(await serialize(' three', 2)).toBe('0/0:8')
  })

  test('before a highlight at the start of a paragraph counts for nothing', async () => {
    await setContent('<p>\n  Hello world</p>')
    expect(await serialize('Hello', 9)).toBe('0/0:9')
    // The newline and two blanks are now a text of their own in front of the highlight and no
    // longer count, so 9 means 5 for "Hello" and 4 into " world".
    await highlight('Hello')
    expect(await read('0/0:9')).toBe(' wor^ld')
  })

  test('in text that looks like markup nothing is miscounted', async () => {
    // The escaped brackets become plain characters and must not pass for a tag: " that" remains
    // child 2 of the paragraph, also with the highlight's element in front.
    await setContent('<p>Use List&lt;String&gt; and <i>not</i> that</p>')
    await highlight('Use')
    expect(await serialize(' that', 2)).toBe('2/0:2')
    expect(await read('2/0:2')).toBe(' t^hat')
  })
})

describe('in a book', () => {
  // The counts are those of top-level nodes, so the chapters begin at 0, 5 and 8, and 12 is past
  // the end. The first counts 5 nodes but has none in the page, and later positions must come out
  // right all the same.
  const CHUNKS = [
    { id: 'one', count: 5, html: '' },
    { id: 'two', count: 3, html: '<h1>Two</h1><p>a<i>b</i>Far away, behind</p><p>end</p>' },
    { id: 'three', count: 4, html: '<p>1</p><p>2</p><p>3</p><p>4</p>' },
  ]

  beforeEach(async () => {
    const containers = CHUNKS.map(
      ({ id, count, html }) =>
        `<div class="qv-chunk-container" data-chunk-id="${id}" data-chunk-child-node-count="${count}">${html}</div>`,
    )
    await setContent(`${containers.join('')}<div id="end-of-content">outside</div>`)
    // The class has to be set after setContent, which clears it.
    await page.evaluate(() => {
      helpers.root.className = 'qv-chunk-containers-root'
    })
  })

  const convert = (position: string) =>
    page.evaluate((text) => {
      const { canonical, root } = helpers
      // The container is an element and stays in the page, so only the plain fields are compared.
      // A position without a chapter gives no result, which becomes an empty object.
      const { container, ...plain } =
        canonical.convertCanonicalPositionToChunkAware(text, root) ?? {}
      return plain
    }, position)

  test('a position is converted to the place in its chunk', async () => {
    // Node 6 less the 5 of the first chapter is node 1 of the second, and the aware form adds the
    // chapter's index 1 at the outer end of the path.
    expect(await convert('2/6:7')).toEqual({
      topLevelNodeIndex: 1,
      chunkIndex: 1,
      chunkId: 'two',
      positionWithinContainer: '2/1:7',
      awarePosition: '2/1/1:7',
    })
    expect(await convert(':3')).toMatchObject({ chunkId: 'one', awarePosition: '3/0:0' })
    expect(await convert('12:0')).toEqual({})
  })

  test('positions are written and read across chunks', async () => {
    const result = await page.evaluate(() => {
      const { canonical, find, findText, root, show } = helpers
      const write = (node: Node, offset: number) =>
        canonical.serializePositionAsCanonical({ node, offset, rootNode: root })
      const range = findText(root, 'behindend12')!
      const location = canonical.serializeRangeAsCanonical({ containerNode: root, range })
      return {
        text: write(find('Far away'), 7),
        container: write(root.children[2]!, 2),
        location,
        range: canonical.deserializeCanonicalRange(location, root).toString(),
        unloaded: show(
          canonical.deserializeCanonicalPosition({ rootNode: root, serialized: '0/2:4' }),
        ),
      }
    })
    // The paragraph "2" is node 1 of the third chapter, so 8 + 1 = 9, and offset 2 in that
    // chapter's container becomes the start of node 10. Node 2 belongs to the empty first chapter,
    // so reading it ends at offset 0 of that container.
    expect(result).toEqual({
      text: '2/6:7',
      container: '10:0',
      location: '2/6:10,0/9:1',
      range: 'behindend12',
      unloaded: '<div>0',
    })
  })

  test.each([
    ['12:0', 'could not find target chunk container in chunked doc'],
    ['outside', 'target node is not within root node. was chunk recently unloaded?'],
  ])('%s has no place in any chunk', async (text, message) => {
    const attempt = page.evaluate((value) => {
      const { canonical, find, root } = helpers
      // The text "outside" is under the root but in none of its chapter containers, so it cannot
      // be written.
      if (value === 'outside') {
        canonical.serializePositionAsCanonical({ node: find(value), offset: 0, rootNode: root })
      } else {
        canonical.deserializeCanonicalPosition({ rootNode: root, serialized: value })
      }
    }, text)
    await expect(attempt).rejects.toThrow(message)
  })
})

test('white space is taken off the ends of a range, across elements', async () => {
  await setContent('<p>one <b> two</b> </p><p> three</p>')
  const result = await page.evaluate(() => {
    const { contractRange, ranges, find } = helpers
    // From behind "one" to before "three", the range takes in blanks from four texts around its
    // only word.
    const range = ranges.createRange(
      { node: find('one'), offset: 3 },
      { node: find('three'), offset: 1 },
    )
    return contractRange(range)?.toString()
  })
  expect(result).toBe('two')
})
