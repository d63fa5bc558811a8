/*
 * Turns a document and a few view flags into one HTML string. `generateHeaderHtml` asks the
 * helpers for source, title, metadata and second picture and sets their strings into a common
 * frame. What comes from the document is escaped at the place where it is written, while icons,
 * class names and handler calls go in as they are. Nothing is kept between calls, and a missing
 * document still gives a complete frame with an empty title.
 */
import { escape as escapeHtml } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import { CHEVRON_ICON, getCategoryIcon, PDF_ICON } from '#/reading-page/headerDrawings'
import type { DocForHtml, WebviewStyleProps } from '#/reading-page/pageInputs'

/**
 * The header above a document's text. The page's script finds the parts by the ids and classes given
 * here: it fades images in, opens the summary and writes the tags.
 */

export interface HeaderInputs {
  styleProps: Pick<
    WebviewStyleProps,
    'isDigestView' | 'isYoutubeVideo' | 'isPDFDigestPreview' | 'isEmailOriginalView'
  >
  /**
   * Null leaves out the source and the metadata but keeps the title element.
   */
  doc: DocForHtml | null
  isSummaryContainerInitiallyExpanded: boolean
  /**
   * When false, the summary and its toggle are left out and a hidden place for tags is written
   * instead.
   */
  showSummary: boolean
}

export function generateHeaderHtml({
  styleProps,
  doc,
  isSummaryContainerInitiallyExpanded,
  showSummary,
}: HeaderInputs): string {
  const { isDigestView, isEmailOriginalView, isPDFDigestPreview, isYoutubeVideo } = styleProps
  const image = doc?.image ?? ''
  const isEpub = doc?.category === Category.EPUB
  // Null without a document, hence the `?? ''` below; otherwise the page would show the word
  // "null".
  const metadata =
    doc &&
    Metadata({
      doc,
      isDigestView,
      isEmailOriginalView,
      isSummaryContainerInitiallyExpanded,
      showSummary,
    })

  // A video has no source row, so its title brings its own padding. Elsewhere an empty source is
  // replaced by an empty span, which keeps a child in the flex row.
  const top = isYoutubeVideo
    ? getTitleHtml(doc, 'padding-top: 16px;')
    : `<div class="header-top-row">${getSourceHtml(doc) || '<span></span>'}</div>${getTitleHtml(doc)}`
  // Videos and digests get no second picture at all. Books and documents without an image still
  // get the element, but hidden, so its id exists in the page.
  const secondaryImage =
    isYoutubeVideo || isDigestView ? '' : getSecondaryImageHtml(image, !image || isEpub)

  return `
    <div id="header-image-container" class="image-background${isDigestView ? '' : ' transparent'}">
      <img id="header-image"${image ? '' : ' class="hidden-image"'} src="${escapeHtml(image)}" ${onImage('HeaderImage')}>
    </div>
    <div class="header-container${isEpub ? ' epub-header-container' : ''}">
      <div class="image-margin scrollbar" style="display:${isYoutubeVideo ? 'none' : ''}"></div>
      ${isPDFDigestPreview ? PDF_ICON : ''}
      <div id="document-header" class="header">
        <div class="header-content">
          ${top}
          ${metadata ?? ''}
          ${secondaryImage}
        </div>
      </div>
    </div>`
}

/** Pages without the script have no such functions. */
const call = (name: string) => `window.${name}?.()`

/**
 * "Favicon" becomes `window.onFaviconLoaded?.()` and `window.onFaviconError?.()`. The name is not
 * escaped and has to be a constant without quotes.
 */
const onImage = (name: string) =>
  `onload="${call(`on${name}Loaded`)}" onerror="${call(`on${name}Error`)}"`

function getSecondaryImageHtml(image: string, isNeverShown: boolean): string {
  return `
    <div class="header-secondary-image-container${isNeverShown ? ' display-none' : ''} hidden-image transparent">
      <img id="secondary-header-image" src="${escapeHtml(image)}" ${onImage('SecondaryHeaderImage')}>
    </div>`
}

function getSourceHtml(doc: DocForHtml | null): string {
  if (!doc?.nameOrDomain || doc.category === Category.EPUB || doc.category === Category.PDF) {
    return ''
  }
  // Undefined and null differ here. Undefined means a drawn category icon; null writes an image
  // with an empty source, whose id lets a script fill it in later.
  const icon =
    doc.faviconUrl === undefined
      ? getCategoryIcon(doc.category)
      : `<img class="document-header-domain-favicon" id="favicon-image" src="${escapeHtml(doc.faviconUrl ?? '')}" ${onImage('Favicon')}>`
  return `<span class="document-header-domain">${icon}<span>${escapeHtml(doc.nameOrDomain)}</span></span>`
}

/**
 * `inlineStyle` is written unescaped, so it must not come from a document. The language is set on
 * the heading itself because it may differ from that of the page around it.
 */
export function getTitleHtml(
  doc: Pick<DocForHtml, 'title' | 'languageCode'> | null,
  inlineStyle = '',
): string {
  const language = doc?.languageCode ? ` lang="${escapeHtml(doc.languageCode)}"` : ''
  return `<h1 class="document-header-title" style="${inlineStyle}" onclick="${call('titleClicked')}"${language}>${escapeHtml(doc?.title ?? '')}</h1>`
}

export function Metadata({
  doc,
  isDigestView,
  isEmailOriginalView,
  isSummaryContainerInitiallyExpanded,
  showSummary,
}: {
  doc: DocForHtml
  isDigestView: boolean
  isEmailOriginalView: boolean
  isSummaryContainerInitiallyExpanded: boolean
  showSummary: boolean
}): string {
  // Only a missing author becomes "Unknown"; an empty one stays empty and drops out of the row.
  const author = doc.author ?? 'Unknown'
  // Empty parts are removed before joining, so dots stand only between texts: "Ada · 3 min ·
  // Unknown", or "3 min · Unknown" without an author.
  const row = [
    ...(author ? [`<span class="metadata-author">${escapeHtml(author)}</span>`] : []),
    ...[doc.timeToRead, doc.publishedDateFormatted]
      .filter(Boolean)
      .map((text) => `<span>${escapeHtml(text)}</span>`),
  ].join('<span>&nbsp;·&nbsp;</span>')
  const rowHtml = `<div class="document-header-metadata-row">${row}</div>`

  if (!showSummary) {
    return `${rowHtml}
      <qv-spacer></qv-spacer>
      <span class="document-header-tags tags-container" style="display: none;"></span>
      <hr>`
  }

  const expanded = isSummaryContainerInitiallyExpanded ? ' toggle-icon-expanded' : ''
  // In a digest only the arrow is missing; the `summary-toggle` element around it remains.
  const toggle = isDigestView
    ? ''
    : `<div id="toggle-icon" class="toggle-icon${expanded}">${CHEVRON_ICON}</div>`
  // The digest is tested first, so a digest of an original email gets 3, not 7.
  const spacerSize = isDigestView ? 3 : isEmailOriginalView ? 7 : 0
  return `${rowHtml}
    <div class="summary-section">
      ${SummaryContainer(doc.summary, doc.isAISummary, isSummaryContainerInitiallyExpanded)}
      <div id="summary-toggle" class="document-header-mobile-separator">${toggle}</div>
    </div>
    <qv-spacer size="${spacerSize}"></qv-spacer>`
}

/**
 * The container is written even without a summary, because it also holds the tags. The attribution
 * depends on the text: without a summary it is left out even if `isAISummary` is true.
 */
export function SummaryContainer(
  summary: string | undefined,
  isAISummary: boolean,
  isInitiallyExpanded: boolean,
): string {
  const attribution = isAISummary
    ? '<span class="summary-attribution">Summarized by Whisperkind</span>'
    : ''
  const text = summary
    ? `<p id="summary-text" class="summary-text">${escapeHtml(summary)}</p>${attribution}`
    : ''
  return `
    <div id="summary-container-wrapper" class="summary-container-wrapper${isInitiallyExpanded ? ' summary-container-expanded' : ''}">
      <div id="summary-container" class="summary-container">
        <div id="summary-top-line" class="summary-top-line${isInitiallyExpanded ? ' summary-top-line-expanded' : ''}"></div>
        <span class="document-header-tags tags-container"></span>
        <div class="summary-content">${text}</div>
      </div>
    </div>`
}

/**
 * Takes what follows the last dot, in lower case only: "a/b.svg?x=1" yields "svg?x=1" and is no
 * match.
 */
export const isImageSrcSVG = (source: string): boolean =>
  source.startsWith('data:image/svg+xml') || source.split('.').pop() === 'svg'
