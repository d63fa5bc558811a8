/*
 * Measures how long the app takes to turn a highlight into a shareable picture, against drawing
 * the same picture on a bare canvas. It first makes a highlight in an article and opens its
 * actions in the notebook. In each round the app makes the picture while a recorder in its canvas
 * frame notes the calls that paint. These strokes are then handed to a plain page with the same
 * font, which repeats and encodes them, so the app's turn has to come before the yardstick's.
 */
import type { Page } from 'playwright-core'
import { Font } from '#/foundations/screenEnums'
import { generateAssetFontCss } from '#/reading-page/fonts'
import { type Article, closeArticle, openArticle } from './articles'
import { compare, type Result } from './measure'
import { getReadingFrame, type Reader, servePlainPage, withApp } from './reader'

export const articleToQuote: Article = { words: 2000, number: 0 }

/** Until a sheet has come to rest. */
const SHEET_MS = 700

/** A call of the 2D context, with the font and the fill that were set. */
type Stroke = [method: string, font: string, fill: string, args: unknown[]]

/** Runs in every frame, so that the yardstick can paint what the canvas page painted. */
function recordStrokes() {
  // Patching the prototype reaches every 2D context of the frame, whoever creates it. The original
  // method still runs, so the picture is painted as usual.
  const context = CanvasRenderingContext2D.prototype
  const strokes: Stroke[] = []
  Object.assign(window, { strokes })
  for (const method of ['fillRect', 'rect', 'fill', 'fillText']) {
    const paint = Reflect.get(context, method)
    Reflect.set(context, method, function (this: CanvasRenderingContext2D, ...args: unknown[]) {
      // Font and fill are noted with each call, since they may change before the next. The fill
      // becomes a string so that the strokes can be copied out of the page.
      strokes.push([method, this.font, String(this.fillStyle), args])
      return paint.apply(this, args)
    })
  }
}

/**
 * Playwright sends this function to the page as text, so it can use only its argument and what the
 * browser offers.
 */
async function paintAndEncode(strokes: Stroke[]): Promise<number> {
  // Before the clock starts: text drawn with a font that is not loaded yet would appear in a
  // substitute.
  await Promise.all(strokes.map(([, font]) => document.fonts.load(font)))
  const start = performance.now()
  const canvas = Object.assign(document.createElement('canvas'), { width: 2000, height: 2000 })
  const context = canvas.getContext('2d')!
  context.scale(4, 4)
  for (const [method, font, fillStyle, args] of strokes) {
    Object.assign(context, { font, fillStyle })
    Reflect.get(context, method).apply(context, args)
  }
  // Encodes before it returns, so the time below includes it.
  canvas.toDataURL('image/png')
  return performance.now() - start
}

/** Resolves when the first picture can be seen, with the time since the next tap. */
const whenPictured = () =>
  new Promise<number>((resolve) => {
    // Only the first tap counts. The event's time stamp and `performance.now()` share one clock,
    // so they can be subtracted.
    let tappedAt = 0
    addEventListener('pointerup', ({ timeStamp }) => (tappedAt ||= timeStamp), true)
    const onLoad = ({ target }: Event) => {
      if (target instanceof HTMLImageElement && target.naturalWidth === 2000) {
        void target.decode().then(() => resolve(performance.now() - tappedAt))
      }
    }
    // Load events of images do not bubble; the document only sees them while capturing. The width
    // of 2000 tells the finished picture from other images.
    document.addEventListener('load', onLoad, true)
  })

async function highlightFiveLines(page: Page) {
  const frame = await getReadingFrame(page)
  await page.waitForTimeout(SHEET_MS)
  // The drag goes 120 pixels down, so it needs a paragraph of several lines.
  const paragraph = frame.locator('#document-text-content p', { hasText: /.{300}/ }).first()
  await paragraph.evaluate((it) => it.scrollIntoView({ block: 'center', behavior: 'instant' }))
  await page.waitForTimeout(SHEET_MS)
  const box = (await paragraph.boundingBox())!
  await page.mouse.move(box.x + 1, box.y + 10)
  await page.mouse.down()
  await page.mouse.move(box.x + box.width / 2, box.y + 130, { steps: 6 })
  await page.mouse.up()
  await frame.locator('qv-highlight').first().waitFor()
  // Opened anew, the page has no selection left.
  await page.waitForTimeout(SHEET_MS)
  await closeArticle(page)
  await page.waitForTimeout(SHEET_MS)
  await openArticle(page, articleToQuote)
  await page.waitForTimeout(SHEET_MS)
}

export const comparePicture = (reader: Reader): Promise<Result> =>
  withApp(reader, async (page) => {
    // The app's page has already loaded, so this takes effect in frames that load from now on,
    // such as the one that paints the picture.
    await page.addInitScript(recordStrokes)
    const { styleContent } = generateAssetFontCss({
      fontName: Font.PublicSans,
      cssFontName: "'Public Sans VF'",
      platformOS: 'web',
    })
    const plainPage = await reader.context.newPage()
    // The `<head>` must be there: `servePlainPage` puts the base address behind it, from which
    // relative font addresses are resolved.
    await plainPage.goto(await servePlainPage(reader, () => `<head><style>${styleContent}</style>`))
    await page.bringToFront()
    await openArticle(page, articleToQuote)
    await highlightFiveLines(page)
    // The notebook's sheet stays open under the picture, from round to round.
    await page.getByLabel('Open the menu').tap()
    await page.getByLabel('Document info').tap()
    await page.getByRole('tab', { name: 'Notebook' }).tap()
    await page.getByLabel('Highlight actions').tap()
    // Filled by each run and read by the yardstick after it.
    let strokes: Stroke[] = []

    const result = await compare({
      what: 'A highlight as a picture, from the tap to the first picture',
      yardstick: 'That finished layout drawn once on a bare canvas, and encoded',
      limit: 3,
      async run() {
        await page.bringToFront()
        await page.waitForTimeout(SHEET_MS)
        // Not awaited before the tap, as the listeners must already be in place when it comes.
        const pictured = page.evaluate(whenPictured)
        await page.getByText('Share as image').tap()
        const ms = await pictured
        const canvasPage = await page.getByLabel('Classic theme').locator('iframe').elementHandle()
        // Copied before Cancel takes the picture away, and its frame with it.
        strokes = await (await canvasPage!.contentFrame())!.evaluate('strokes')
        await page.getByText('Cancel').first().tap()
        await page.waitForTimeout(SHEET_MS)
        return ms
      },
      async runYardstick() {
        await plainPage.bringToFront()
        return plainPage.evaluate(paintAndEncode, strokes)
      },
    })
    await plainPage.close()
    return result
  })
