import { useEffect, useRef, useState } from 'react'
import { Platform } from 'react-native'
import { makeLogger } from '#/foundations/logger'
import { Font } from '#/foundations/screenEnums'
import { canvasScript } from '#/glintcards/canvas/canvasScript.generated'
import { CANVAS_WIDTH } from '#/glintcards/canvas/constants'
import type {
  CanvasPage,
  DrawingFailure,
  GlintcardCanvasMessage,
  GlintcardHighlight,
} from '#/glintcards/canvas/messages'
import {
  getThemePropertyWithDarkMode,
  setThemePropertyWithDarkMode,
} from '#/glintcards/themes/darkMode'
import type { GlintcardThemeVariant } from '#/glintcards/themes/themeTypes'
import { injectJavaScriptIntoWebView } from '#/page-channel/contentFrameChannel'
import type { WebViewHandle, WebViewProps } from '#/platform/webView/types'
import { generateAssetFontCss } from '#/reading-page/fonts'
import type { GlintcardAspectRatio, GlintcardFont } from '#/store/settings/glintcardEnums'

const logger = makeLogger('useCanvasPage')

const FIRST_REQUEST = 1

export interface Design {
  highlight: GlintcardHighlight
  variant: GlintcardThemeVariant
  ratio: GlintcardAspectRatio
  isDarkMode: boolean
  font: GlintcardFont
}

interface Drawing {
  /** A PNG as a data address. */
  picture?: string
  failure?: DrawingFailure
}

/**
 * Joins the app to one canvas page, which draws the design as soon as it may. What it gives is always of
 * this design: another design is another object.
 */
export function useCanvasPage(
  design: Design,
  mayDraw: boolean,
): Drawing & { webViewProps: WebViewProps | null } {
  const webView = useRef<WebViewHandle>(null)
  const [page, setPage] = useState<ReturnType<typeof makePage> | null>(null)
  const request = useRef({ number: FIRST_REQUEST, design })
  const [isReady, setIsReady] = useState(false)
  const [drawn, setDrawn] = useState<Drawing & { design?: Design }>({})
  const drawing = drawn.design === design ? drawn : null

  if (mayDraw && !page && !drawing) {
    setPage(makePage(design))
  }

  useEffect(() => {
    if (isReady && mayDraw && webView.current && request.current.design !== design) {
      request.current = { number: request.current.number + 1, design }
      injectJavaScriptIntoWebView({
        code: writeRequest(design, request.current.number),
        scriptName: 'drawHighlightOnCanvas',
        webView: webView.current,
      })
    }
  }, [isReady, mayDraw, design])

  const onMessage = (text: string) => {
    const message: GlintcardCanvasMessage = JSON.parse(text)
    if (message.action === 'glintcard:canvas_ready') {
      request.current = { number: FIRST_REQUEST, design: page?.firstDesign ?? design }
      setIsReady(true)
    } else if (message.requestNumber !== request.current.number) {
      return
    } else if (message.action === 'glintcard:highlight_rendered') {
      setDrawn({ design: request.current.design, picture: message.imgSrc })
    } else if (message.action === 'glintcard:highlight_failed') {
      logger.error('could not draw highlight', { error: message.failure })
      setDrawn({ design: request.current.design, failure: message.failure })
    }
  }
  // The next design gets a new page.
  const onGone = () => {
    setIsReady(false)
    setPage(null)
    setDrawn(drawing ?? { design, failure: 'notDrawn' })
  }

  return {
    picture: drawing?.picture,
    failure: drawing?.failure,
    webViewProps: page && { ref: webView, source: page.source, onMessage, onGone },
  }
}

/** Fit to stand in a script element, whatever the texts hold. */
function writeRequest(
  { highlight, variant: original, ratio, isDarkMode, font }: Design,
  requestNumber: number,
): string {
  const variant = { ...original }
  const background = getThemePropertyWithDarkMode(variant, 'backgroundImageUrl', isDarkMode)
  if (typeof background === 'function') {
    // The page has no origin, and so no way to the app's files.
    const address = `data:image/svg+xml,${encodeURIComponent(background(CANVAS_WIDTH / ratio))}`
    setThemePropertyWithDarkMode(variant, 'backgroundImageUrl', address, isDarkMode)
  }
  const values: Parameters<CanvasPage['drawHighlightOnCanvas']> = [
    highlight,
    variant,
    CANVAS_WIDTH,
    ratio,
    isDarkMode,
    font,
    requestNumber,
  ]
  return `window.drawHighlightOnCanvas(...${JSON.stringify(values).replaceAll('<', '\\u003c')})`
}

const FONTS = [
  { fontName: Font.SourceSerif, cssFontName: "'Source Serif VF', serif" },
  { fontName: Font.PublicSans, cssFontName: "'Public Sans VF', Helvetica, sans-serif" },
]

/**
 * The first design comes with the page, which so needn't wait for an app that is busy opening the sheet.
 * The script loads the fonts that a drawing needs.
 */
function makePage(firstDesign: Design) {
  const fontFaces = FONTS.map(
    (font) => generateAssetFontCss({ ...font, platformOS: Platform.OS }).styleContent,
  )
  const html = `<!doctype html><html><head><meta charset="utf-8">
      <style id="QVFontFamilyStyle">${fontFaces.join('')}</style>
      <script>${canvasScript}</script>
      <script>window.initCanvasWebview(); ${writeRequest(firstDesign, FIRST_REQUEST)}</script>
    </head><body></body></html>`
  return { firstDesign, source: { html } }
}
