import { format } from 'date-fns'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { SpinnerSvg } from '#/reading-page/headerDrawings'
import { generateHeaderHtml } from '#/reading-page/headerHtml'
import type { DocForHtml, WebviewStyleProps } from '#/reading-page/pageInputs'
import { getWebviewInnerStyle } from '#/reading-page/readingStyles'
import { SPECIFICITY_CLASSES } from '#/reading-page/variantStyles'
import { ThemeCSSMap } from '#/ui/themes/themes'

export interface WebviewHTMLOptions {
  styleProps: WebviewStyleProps
  doc?: DocForHtml
  /** A random text by which the app knows the posts of this very page. */
  contentContainerInstanceToken?: string
  contentFrameScriptContents?: string
  /** The static styles with their `style` element. */
  externalCSS: string
  /** The maker of the device, as the device tells it. */
  deviceBrand: string | null
  isStaff?: boolean
  /** Digest pages only: clean HTML of the document. */
  htmlContent?: string
  /** The least height of the page in pixels. */
  webviewHeight?: number
  showInspectorAlert?: boolean
  isSummaryContainerExpanded?: boolean
  safeAreaMargins: { top: number; bottom: number }
}

/**
 * The page in which documents are read. It is built once for a web view; all that changes later is
 * written into it by the script that it carries, which finds its way by the ids and classes here.
 */
export function WebviewHTML({
  styleProps,
  doc,
  contentContainerInstanceToken: instanceToken,
  contentFrameScriptContents = '',
  externalCSS,
  deviceBrand,
  isStaff = false,
  htmlContent = '',
  webviewHeight = 0,
  showInspectorAlert = false,
  isSummaryContainerExpanded = false,
  safeAreaMargins,
}: WebviewHTMLOptions): string {
  const { areEpubOriginalStylesEnabled, isDigestView, isPDFDigestPreview, theme } = styleProps
  const epubClass = areEpubOriginalStylesEnabled && 'epub-original-styles'
  const rootClasses = combineClasses(
    `brand--${(deviceBrand ?? '').toLowerCase()}`,
    'is-ombrel-mobile-app',
    isStaff ? 'is-staff' : 'is-not-staff',
  )
  const themeClass = (ThemeCSSMap as Partial<Record<string, string>>)[theme.type]
  const bodyClasses = ` ${themeClass} ${isPDFDigestPreview ? 'pdf-container' : ''} pagination-body`
  const header = doc
    ? generateHeaderHtml({
        styleProps,
        doc,
        isSummaryContainerInitiallyExpanded: isSummaryContainerExpanded,
        showSummary: true,
      })
    : ''
  const contentClasses = combineClasses(
    styleProps.isEmailOriginalView && !isDigestView
      ? 'document-content--original-email'
      : 'document-content',
    'qv-mobile-web-view',
    epubClass,
    SPECIFICITY_CLASSES,
    styleProps.isRtl && 'rtl',
    isDigestView && 'digest-content',
  )
  const start = isDigestView
    ? `window.addEventListener('load', () => {
        window.ReactNativeWebView.postMessage(JSON.stringify({ action: 'DOMContentLoaded' }))
      })`
    : `window.initContentFrame(${toScriptValue({ os: 'android', instanceToken })})`

  return `
<!DOCTYPE html>
<html class="${rootClasses}">
  <head>
    <meta name="viewport" content="width=device-width, initial-scale=1.0, maximum-scale=1.0, user-scalable=no">
    <title>webview ${format(new Date(), 'HH:mm:ss')}</title>
    <script>window.global = window</script>
    <script>window.appUserAgent = ${toScriptValue(globalThis.navigator?.userAgent ?? '')}</script>
    <script>window.safeAreaMargins = ${toScriptValue(safeAreaMargins)}</script>
    ${showInspectorAlert ? "<script>alert('Open inspector now')</script>" : ''}
    <script>window.theme = ${toScriptValue(theme)}</script>
    ${externalCSS}
    <div id="generatedStyles">${getWebviewInnerStyle(styleProps)}</div>
    ${getStartUpScript(contentFrameScriptContents, start)}
    ${headObserverScript()}
  </head>
  <body class="${bodyClasses}" style="min-height: ${webviewHeight}px">
    <div class="overflow-hidden-enforcer">
      <div class="${combineClasses('document-root', !isDigestView && 'transparent')}">
        ${isPDFDigestPreview ? '<div class="pdf-fold"><div class="pdf-fold-black"></div></div>' : ''}
        <div id="QVHeaderContainer" class="qv-header-container">${header}</div>
        <div id="edge-glow-mask-container">
          <div id="QVDocumentContainer" class="document-container">
            <div id="youtubeTranscriptStatusContainer"></div>
            <div class="failed-highlights-message-container"></div>
            <div class="truncated-paywall-article-message-container hidden"></div>
            <div id="document-text-content" class="${contentClasses}">${isDigestView ? htmlContent : ''}<div id="end-of-content"></div></div>
          </div>
          <div id="QVEndOfReading"></div>
          <div class="bottom-margin"></div>
        </div>
      </div>
      <canvas id="imageCompareCanvas1" class="image-compare-canvas" width="100" height="100"></canvas>
      <canvas id="imageCompareCanvas2" class="image-compare-canvas" width="100" height="100"></canvas>
      <div class="tts-position-indicator tts-position-indicator-start"></div>
      <div class="tts-position-indicator tts-position-indicator-end"></div>
      <div class="chunk-loading-spinner">${SpinnerSvg}</div>
    </div>
  </body>
</html>`
}

type ClassPart = string | false | null | undefined

export const combineClasses = (...parts: (ClassPart | ClassPart[])[]): string =>
  parts.flat().filter(Boolean).join(' ')

/** JSON that can stand in a script element. */
const toScriptValue = (value: unknown): string => escapeScript(JSON.stringify(value))

/**
 * These texts would end the element or hide its end. In a built script they only stand in strings and
 * regular expressions, where the escaped form means the same.
 */
const escapeScript = (script: string): string => script.replace(/<(?=!--|\/?script)/gi, '\\x3c')

/**
 * A page that can't start stays as it was built; the app notices that it doesn't report. The element
 * takes itself out: it holds the token, and a book's styles can spell out whatever stands in the page.
 */
function getStartUpScript(script: string, start: string): string {
  return `<script>
      document.currentScript.remove()
      try {
        ${escapeScript(script)}
        ;${start}
      } catch (error) {
        if (${isDevOrTest}) {
          alert('Content frame: ' + (error && error.message ? error.message + ' \\n' + (error.stack || '') : error))
          throw error
        }
      }
    </script>`
}

/** Keeps foreign styles out of the head; those of a book are let in by their id. */
export function headObserverScript(): string {
  return `<script>
      new MutationObserver((changes) => {
        for (const { addedNodes } of changes) {
          for (const node of addedNodes) {
            if (node.tagName === 'STYLE' && node.id !== 'epub-original-style-tags') node.remove()
          }
        }
      }).observe(document.head, { childList: true, subtree: true })
    </script>`
}
