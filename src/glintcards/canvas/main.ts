import { CanvasImageGenerator, NoTextError } from '#/glintcards/canvas/CanvasImageGenerator'
import type { CanvasPage, GlintcardCanvasMessage } from '#/glintcards/canvas/messages'

/** The script of the hidden page in which the picture of a highlight is drawn. */

const { ReactNativeWebView: bridge } = window as unknown as {
  ReactNativeWebView: { postMessage(text: string): void }
}
const post = (message: GlintcardCanvasMessage) => bridge.postMessage(JSON.stringify(message))

let canvas: HTMLCanvasElement
let newestRequest = 0
/** There is one canvas, so a drawing waits for the one before. */
let drawing = Promise.resolve()

Object.assign(window, {
  initCanvasWebview() {
    canvas = document.createElement('canvas')
    post({ action: 'glintcard:canvas_ready' })
  },

  drawHighlightOnCanvas(highlight, variant, canvasWidth, ratio, isDarkMode, font, requestNumber) {
    newestRequest = requestNumber
    drawing = drawing.then(async () => {
      if (requestNumber !== newestRequest) {
        return
      }
      try {
        const generator = new CanvasImageGenerator(
          canvas,
          variant,
          highlight,
          canvasWidth,
          ratio,
          isDarkMode,
          font,
        )
        const imgSrc = await generator.renderHighlightOnCanvas()
        post({ action: 'glintcard:highlight_rendered', requestNumber, imgSrc })
      } catch (error) {
        const failure = error instanceof NoTextError ? 'noText' : 'notDrawn'
        post({ action: 'glintcard:highlight_failed', requestNumber, failure })
      } finally {
        // The bitmap takes up to 20 MB, and there is a page for each theme.
        canvas.width = 0
      }
    })
  },
} satisfies CanvasPage)
