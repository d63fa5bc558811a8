/*
 * Puts the app's canvas drawing on window, so that tests can call it from outside the browser with
 * plain values. Each call builds a fresh generator with the same width, colors and font. One
 * method measures the finished pixels, the other sets the generator's own search for a font size
 * against a slow one that uses the generator's measurements.
 */
import { CanvasImageGenerator } from '#/glintcards/canvas/CanvasImageGenerator'
import { scanForTextBlocks } from '#/glintcards/canvas/textBlocks'
import { GlintcardThemes } from '#/glintcards/themes/themes'
import { GlintcardFont } from '#/store/settings/glintcardEnums'

const [blackOnWhite] = GlintcardThemes.at(-1)!.variants

function makeGenerator(text: string, ratio: number, name = '', backgroundImageUrl?: string) {
  return new CanvasImageGenerator(
    document.createElement('canvas'),
    { ...blackOnWhite!, backgroundImageUrl },
    { id: '', text, title: name, author: name },
    500,
    ratio,
    false,
    GlintcardFont.SansSerif,
  )
}

const canvasPage = {
  /** The box around all ink, in drawing units from each edge. */
  async findMargins(text: string, ratio: number, name?: string, background?: string) {
    const generator = makeGenerator(text, ratio, name, background)
    await generator.renderHighlightOnCanvas()
    const { width, height } = generator.canvas
    const { data } = generator.context.getImageData(0, 0, width, height)
    // Each margin starts at the full size, so a canvas without ink reports its whole width and
    // height.
    let [left, top, right, bottom] = [width, height, width, height]
    for (let pixel = 0; pixel < width * height; pixel++) {
      // Looks at the red byte alone, and anything below 255 is ink. In a canvas 2000 wide, pixel
      // 4100 lies at x 100, y 2, and gives 25 units from the left and 475 from the right.
      if (data[pixel * 4] !== 255) {
        const [x, y] = [pixel % width, Math.floor(pixel / width)]
        left = Math.min(left, x)
        top = Math.min(top, y)
        right = Math.min(right, width - x)
        bottom = Math.min(bottom, height - y)
      }
    }
    return { left: left / 4, top: top / 4, right: right / 4, bottom: bottom / 4 }
  },

  /** As the generator finds it, and as trying every size in turn does. */
  findFontSizes(text: string, ratio: number) {
    const generator = makeGenerator(text, ratio)
    const { canvas, canvasHeight, titleSectionHeight, authorSectionHeight } = generator
    // The last term grows with the height of the picture: 24 for a square, 30 at a ratio of 0.8,
    // 13.5 at 16 / 9.
    const room = canvasHeight - titleSectionHeight - authorSectionHeight - 24 / ratio
    const walk = (step: number, largest: number) => {
      let size = 5 + step
      for (; size <= largest; size += step) {
        const blocks = scanForTextBlocks(canvas, text, 404, generator.getPrimaryFontStyle(size))
        const lines = blocks.at(-1)!.lineNumber + 1
        const isTooNarrow = lines > 1 && text.length / lines < generator.minimumCharactersPerLine
        if (isTooNarrow || generator.getPrimaryTextHeightOnCanvas(size) * lines >= room) break
      }
      return size - step
    }
    // Whole steps find the rough limit, then tenths start again from 5.1 and go at most one above
    // it. If 20 is the first whole size that fails, the first walk returns 19 and the second tries
    // up to 20.
    return { found: generator.findOptimalFontSize(), walked: walk(0.1, walk(1, 48) + 1) - 0.1 }
  },
}

export type CanvasPage = typeof canvasPage
Object.assign(window, { canvasPage })
