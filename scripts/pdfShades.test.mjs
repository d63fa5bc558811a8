/*
 * Draws small PDFs with the changed PDF.js and compares single dots with the colours they should
 * have. Both programs are loaded once, before the tests. Each test writes its patterns as PDF
 * text, and `draw` wraps them into a file, renders it and returns a function that reads dots.
 * `drawn` is shared and starts again with each `draw`, so it must be read before the next one, and
 * the tests can't run side by side.
 */
import { createRequire } from 'node:module'
import { pathToFileURL } from 'node:url'
import { beforeAll, expect, test } from 'vitest'
import { readPdfDrawing, readPdfEngine } from './readPdfEngine.mjs'

const SIZE = 400
const WHITE = [255, 255, 255]
const RED = [255, 0, 0]
const BLUE = [0, 0, 255]

/**
 * The canvas package is looked up from the library's place, as it belongs to the library and need
 * not be reachable from here.
 */
const library = createRequire(import.meta.url).resolve('pdfjs-dist/legacy/build/pdf.mjs')
const { createCanvas } = createRequire(library)('@napi-rs/canvas')
let pdfjs
beforeAll(async () => {
  const load = (program) => {
    // A module from a data address has no folder from which packages could be found, so it is
    // given the library's.
    const placed = program.replaceAll('import.meta.url', JSON.stringify(pathToFileURL(library)))
    return import(/* @vite-ignore */ `data:text/javascript,${encodeURIComponent(placed)}`)
  }
  // PDF.js looks for its engine under this global name, and then needs no worker.
  globalThis.pdfjsWorker = await load(readPdfEngine())
  pdfjs = await load(readPdfDrawing())
})

/** How much is drawn on the way to a page, in pages. */
let drawn = 0
class CanvasFactory {
  create(width, height) {
    // Counts what PDF.js asks for on the way; the page's own canvas is made in `draw` and not
    // counted. One of 800 by 400 adds 2.
    drawn += (width * height) / SIZE ** 2
    const canvas = createCanvas(width, height)
    return { canvas, context: canvas.getContext('2d') }
  }
  reset({ canvas }, width, height) {
    drawn += (width * height) / SIZE ** 2
    Object.assign(canvas, { width, height })
  }
  destroy() {}
}

/**
 * The length is in characters, which equals bytes as long as the text is ASCII.
 */
const stream = (entries, text) => `<<${entries}/Length ${text.length}>>stream\n${text}\nendstream`

/** Draws a page with the patterns "/P0", "/P1" ..., and gives the colours of places from its lower left corner. */
async function draw(content, patterns) {
  // Objects 1 to 4 are fixed, so the patterns begin at 5.
  const names = patterns.map((_, index) => `/P${index} ${index + 5} 0 R`).join('')
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Count 1/Kids[3 0 R]>>',
    `<</Type/Page/Parent 2 0 R/MediaBox[0 0 ${SIZE} ${SIZE}]/Contents 4 0 R/Resources<</Pattern<<${names}>>>>>>`,
    stream('', `/Pattern cs ${content}`),
    ...patterns,
  ].map((text, index) => `${index + 1} 0 obj\n${text}\nendobj\n`)
  // There is no table of the objects' places; PDF.js finds them by searching the file.
  const data = new TextEncoder().encode(
    `%PDF-1.7\n${objects.join('')}trailer<</Root 1 0 R>>\n%%EOF`,
  )
  const pdf = await pdfjs.getDocument({ data, CanvasFactory, verbosity: 0 }).promise
  const page = await pdf.getPage(1)
  const canvas = createCanvas(SIZE, SIZE)
  drawn = 0
  await page.render({ canvas, viewport: page.getViewport({ scale: 1 }) }).promise
  const { data: dots } = canvas.getContext('2d').getImageData(0, 0, SIZE, SIZE)
  // Canvas rows count from the top: place 0 0 is in row 399, at byte 638400.
  return (x, y) => [...dots.subarray(((SIZE - 1 - y) * SIZE + x) * 4).subarray(0, 3)]
}

/** Canvases differ a little in how they draw a pattern. */
const isLike = (colour, wanted) => colour.every((it, index) => Math.abs(it - wanted[index]) < 30)
const expectColours = (getColour, y, colours) => {
  const seen = Object.keys(colours).map((x) => [x, getColour(Number(x), y)])
  // Only wrong places are compared with nothing, so a failure shows all of them with their
  // colours.
  const strayed = seen.filter(([x, colour]) => !isLike(colour, colours[x]))
  expect(Object.fromEntries(strayed)).toEqual({})
}

/**
 * `LINE`, `CIRCLE` and `REPEATED` must keep the form that `PRINTED_GRADIENT` looks for, or the
 * shade is drawn as a net, as `TURN` is.
 */
const LINE = 'pop\n'
const CIRCLE = 'dup mul exch dup mul add sqrt\n'
const TURN = 'exch atan 360 div\n'
/**
 * Leaves the part after the point, above 0 and up to 1: 2.25 gives 0.25, -0.25 gives 0.75, and 0
 * gives 1.
 */
const REPEATED = 'dup truncate sub\ndup 0 le {1 add} if\n'
const FADE = 'dup 1 exch sub exch 0 exch'
const HALVES = 'dup .5 le {\n0 sub pop 1 0 0 \n}{\n.5 sub pop 0 0 1 \n} ifelse'

/** From red to blue, as browsers print it: for all of the page, though it leads but a short way from a place. */
function printGradient(way, colours, length, [x, y]) {
  // The matrix enlarges by `length`, so the domain is divided by it: with 8 and a start at 200, x
  // runs from -25 to 25.
  const domain = [-x, SIZE - x, -y, SIZE - y].map((it) => it / length).join(' ')
  // Object 6 is the second one returned here, so this pattern must come first in `draw`.
  const shading = `<</ShadingType 1/ColorSpace/DeviceRGB/Domain[${domain}]/Function 6 0 R>>`
  // The 0 left behind the colours takes the place's position, so that the last test doesn't add
  // blue.
  const program = `{${way}dup 0 le {pop 1 0 0 0} if\ndup dup 0 gt exch 1 le and {\n${colours}\n0} if\n0 gt {0 0 1} if\n}`
  return [
    `<</PatternType 2/Matrix[${length} 0 0 ${length} ${x} ${y}]/Shading ${shading}>>`,
    stream(`/FunctionType 4/Domain[${domain}]/Range[0 1 0 1 0 1]`, program),
  ]
}

// Dots are read at their middle: 202 lies 2.5 of 8 along the way, which leaves 0.69 of red, about
// 176.
test.each([
  [
    'a short way',
    printGradient(LINE, FADE, 8, [200, 0]),
    { 190: RED, 202: [176, 0, 80], 205: [80, 0, 176], 210: BLUE },
  ],
  [
    'fine stripes',
    printGradient(LINE + REPEATED, HALVES, 4, [2, 0]),
    { 2: RED, 3: RED, 4: BLUE, 5: BLUE, 302: RED, 303: RED, 304: BLUE, 305: BLUE },
  ],
  [
    'a small disc',
    printGradient(CIRCLE, HALVES, 8, [200, 200]),
    { 190: BLUE, 197: RED, 202: RED, 205: BLUE, 300: BLUE },
  ],
  [
    'rings',
    printGradient(CIRCLE + REPEATED, HALVES, 8, [200, 200]),
    { 201: RED, 206: BLUE, 210: RED, 214: BLUE, 361: RED, 366: BLUE },
  ],
  [
    'the upper half of a turn',
    printGradient(TURN, HALVES, 1, [200, 199.5]),
    { 0: RED, 10: RED, 198: RED, 203: RED, 390: RED },
  ],
  [
    'the lower half of a turn',
    printGradient(TURN, HALVES, 1, [200, 203.5]),
    { 0: BLUE, 10: BLUE, 195: BLUE, 203: BLUE, 390: BLUE },
  ],
])('a printed gradient is as sharp as the screen: %s', async (_, pattern, colours) => {
  expectColours(await draw(`/P0 scn 0 0 ${SIZE} ${SIZE} re f`, pattern), 200, colours)
})

const writeTile = (size, step, content) =>
  stream(
    `/PatternType 1/PaintType 1/TilingType 1/BBox[0 0 ${size} ${size}]/XStep ${step}/YStep ${step}/Resources<<>>`,
    content,
  )

test('of a tile as large as the page only what shows is drawn', async () => {
  const cells = Array.from(
    { length: 300 },
    (_, index) => `/P0 scn ${(index % 20) * 20} ${Math.floor(index / 20) * 20} 15 15 re f`,
  )
  const halves = `1 0 0 rg 0 0 207 ${SIZE} re f 0 0 1 rg 207 0 193 ${SIZE} re f`
  const getColour = await draw(cells.join(' '), [writeTile(SIZE, SIZE + 2, halves)])
  const colours = { 0: RED, 14: RED, 17: WHITE, 206: RED, 207: BLUE, 217: WHITE, 394: BLUE }
  expectColours(getColour, 207, colours)
  // A cell is about 0.0014 of a page, so 300 cut tiles stay far below 5, while a few whole ones
  // would pass it.
  expect(drawn).toBeLessThan(5)
})

test('small tiles repeat, and keep the gaps between them', async () => {
  const tile = writeTile(10, 20, '1 0 0 rg 0 0 10 10 re f')
  // The first rectangle shows one tile, which is cut; the second spans several, so its tile must
  // stay whole to repeat.
  const getColour = await draw('/P0 scn 5 0 12 10 re f 105 0 100 10 re f', [tile])
  const first = { 3: WHITE, 6: RED, 12: WHITE, 15: WHITE, 18: WHITE }
  expectColours(getColour, 5, { ...first, 106: RED, 112: WHITE, 122: RED, 132: WHITE, 202: RED })
})
