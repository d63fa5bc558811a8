/*
 * Carries out the app's calls that change how the open document looks, scrolls and is read aloud,
 * mostly by handing them to the modules that own each part. The header and tags drawn last are
 * remembered here, so that a repeated call with equal content leaves the page alone; other
 * settings are put on `pageWindow` for the rest of the page. Calls that can shift the text, such
 * as new styles, margins or safe areas, end by telling the scrolling manager through `keepPlace`.
 * That manager can itself be replaced while a document is open, so methods ask for the current one
 * on each call and do not hold on to it.
 */
import { isEqual } from 'lodash-es'
import { updateEndOfReadingText } from '#/content-frame/chrome/endOfReadingButton'
import {
  addTruncatedArticleMessage,
  removeTruncatedArticleMessage,
  renderTags,
  setupMetadata,
} from '#/content-frame/chrome/headerChrome'
import { keepLettersVisible } from '#/content-frame/chrome/letterColours'
import { spreadPaper } from '#/content-frame/chrome/paper'
import { setIsStill } from '#/content-frame/chrome/stillness'
import * as crashReports from '#/content-frame/diagnostics/crashReports'
import {
  createHighlightAtTtsPosition,
  getScrollDataForTTSPosition,
  playTtsFromCurrentScrollPosition,
  scrollToTtsPosition,
} from '#/content-frame/listening/readAlong'
import { setYTAutoScrolling } from '#/content-frame/listening/transcript'
import type { PageMethods, Served } from '#/content-frame/messages'
import { initTableOfContents } from '#/content-frame/navigation/tableOfContents'
import { getSkeletonElement, getSkeletonElementOrThrow } from '#/content-frame/opening/skeleton'
import { pageWindow } from '#/content-frame/pageWindow'
import { selectImageElementToHighlight } from '#/content-frame/pictures/imagePresses'
import {
  computeHeaderImageColorData,
  destroyImages,
  setupImages,
} from '#/content-frame/pictures/images'
import { paintDrawing } from '#/content-frame/pictures/paintDrawing'
import { PaginatedScrollingManager } from '#/content-frame/scrolling/PaginatedScrollingManager'
import {
  destroyScrollingManager,
  getScrollingManager,
  initScrollingManager,
} from '#/content-frame/scrolling/scrollingManagers'
import { VerticalScrollingManager } from '#/content-frame/scrolling/VerticalScrollingManager'
import { Category, YouTubeEnhancedTranscriptStatus } from '#/foundations/documents/documentEnums'
import { getWebviewHorizontalMarginCss } from '#/reading-page/baseStyles'
import { generateHeaderHtml } from '#/reading-page/headerHtml'
import type { DocForHtml } from '#/reading-page/pageInputs'
import { getWebviewInnerStyle } from '#/reading-page/readingStyles'
import { ThemeCSSMap } from '#/ui/themes/themes'

/** Lines that are read again after the volume keys have turned a page. */
const KEPT_WHEN_PAGING = 110

/**
 * The `mobile` pattern takes in each such name in `PageMethods`, so a method added there under
 * that prefix is a type error in `mobileMethods` until it is provided. Names without the prefix
 * have to be listed here.
 */
type MobileMethodName = Extract<
  keyof PageMethods,
  | `mobile${string}`
  | 'setHorizontalMargin'
  | 'updateEndOfReadingText'
  | 'toggleTruncatedArticleBanner'
  | 'refreshPaginationPageSnapshots'
  | 'forceScroll'
>

/** The host sends the same header again whenever anything around it changes. */
let renderedDoc: DocForHtml | null | undefined
/**
 * Belongs to the header that is now in the page: whoever rebuilds the header must empty this, or
 * equal tags would be skipped and the new row would stay bare.
 */
let renderedTags: Parameters<PageMethods['mobileRenderTags']>[0] = []

/**
 * Compares by value, because tags arrive as JSON and are new objects on every call. Sending the
 * same two tags twice draws them once.
 */
const renderTagsIfDifferent: PageMethods['mobileRenderTags'] = (tags) => {
  if (!isEqual(tags, renderedTags)) {
    renderTags(tags)
    // Stored only after drawing, so if drawing throws, the same tags are tried again on the next
    // call.
    renderedTags = tags
  }
}

/** These also come while no document is open. */
function keepPlace(): void {
  if (pageWindow.s) {
    getScrollingManager('keepPlace').onResize()
  }
}

export const mobileMethods: Pick<Served<PageMethods>, MobileMethodName> = {
  mobileSetStyles(styleProps) {
    const { theme, isHighContrast, areEpubOriginalStylesEnabled, isEmailOriginalView, isRtl } =
      styleProps
    // Set before the early return below, so the theme is known even when there is no style element
    // to fill.
    pageWindow.theme = theme
    const generatedStyles = getSkeletonElement('generatedStyles')
    if (!generatedStyles) {
      return
    }
    // Replaces everything inside the element, including any text that `setHorizontalMargin` wrote
    // there earlier.
    generatedStyles.innerHTML = getWebviewInnerStyle(styleProps)
    // Goes through all the themes, not just the new one, so the class of the previous theme comes
    // off. The class names must differ: if two types shared one, the later entry could switch it
    // off again.
    for (const [type, name] of Object.entries(ThemeCSSMap)) {
      document.body.classList.toggle(name, type === theme.type)
    }
    document.body.classList.toggle('high-contrast', isHighContrast)
    const content = getSkeletonElement('documentTextContent')
    content?.classList.toggle('epub-original-styles', areEpubOriginalStylesEnabled)
    content?.classList.toggle('document-content--original-email', isEmailOriginalView)
    // The exact opposite of the line above, so the content has one of these two classes and never
    // both.
    content?.classList.toggle('document-content', !isEmailOriginalView)
    content?.classList.toggle('rtl', isRtl)
    spreadPaper()
    keepLettersVisible()
    computeHeaderImageColorData()
    // Comes last, so that the manager's `onResize` meets the page with its new styles and classes.
    keepPlace()
  },

  setHorizontalMargin(margin, isTablet) {
    // Looked up afresh each time, since `mobileSetStyles` replaces the elements in there. Without
    // it no margin changes, and the scrolling manager need not be told.
    const style = getSkeletonElement('generatedStyles')?.querySelector('#QVMarginStyle')
    if (style) {
      style.textContent = getWebviewHorizontalMarginCss(margin, isTablet)
      keepPlace()
    }
  },

  mobileSetHeaderContent({
    doc,
    styleProps,
    tags,
    isSummaryContainerInitiallyExpanded,
    showSummary,
  }) {
    const container = getSkeletonElementOrThrow('headerContainer')
    // Only a different `doc` rebuilds the header; new style or summary settings with an equal one
    // do not. Before the first call `renderedDoc` is undefined, which differs from null, so even a
    // first null is drawn.
    if (!isEqual(doc, renderedDoc)) {
      // Runs while the old header is still in place; the two setups below need the elements of the
      // new one.
      destroyImages()
      container.innerHTML = generateHeaderHtml({
        styleProps,
        doc,
        isSummaryContainerInitiallyExpanded,
        showSummary,
      })
      setupImages()
      setupMetadata()
      renderedDoc = doc
      container.classList.toggle('transparent', doc === null)
      // The new header has an empty row for them.
      renderedTags = []
    }
    // Outside the condition, because tags can change while the document stays the same.
    renderTagsIfDifferent(tags)
  },

  mobileRenderTags: renderTagsIfDifferent,

  mobileUpdateSummary(text) {
    const summary = document.getElementById('summary-text')
    if (!summary) {
      return
    }
    summary.textContent = text
    const container = document.getElementById('summary-container')
    // Only a height limit set inline is renewed. It is measured after the text was replaced, so
    // that it fits the new summary.
    if (container?.style.maxHeight) {
      container.style.maxHeight = `${container.scrollHeight}px`
    }
  },

  mobileUpdateEnhancedYoutubeTranscriptStatus(status) {
    const container = getSkeletonElement('transcriptStatus')
    if (container) {
      // Every status but Pending, a missing one included, clears the message.
      container.innerHTML =
        status === YouTubeEnhancedTranscriptStatus.Pending
          ? '<div class="enhancing-transcript-message-container"><p class="enhancing-transcript-message">Enhancing transcript...</p></div>'
          : ''
    }
  },

  mobileSetContentLangAttribute(language) {
    // An empty `lang` declares the language unknown, whereas leaving the attribute out would
    // inherit it from the elements around.
    getSkeletonElement('documentTextContent')?.setAttribute('lang', language ?? '')
  },

  mobileChangeAutohighlightingStatus(isEnabled) {
    pageWindow.isAutoHighlightingEnabled = isEnabled
    getSkeletonElement('documentTextContent')?.classList.toggle(
      'document-text-content--auto-highlighting-enabled',
      isEnabled,
    )
  },

  mobileUpdateSafeAreaMargins(margins) {
    // The margins are a new object on each call, so they are compared by value to spare a needless
    // `onResize`.
    if (isEqual(margins, pageWindow.safeAreaMargins)) {
      return
    }
    pageWindow.safeAreaMargins = margins
    keepPlace()
  },

  updateEndOfReadingText(text) {
    updateEndOfReadingText(text)
    // The document may have opened at its end.
    keepPlace()
  },

  toggleTruncatedArticleBanner(url, helpUrl) {
    // The address only decides whether the banner shows; what it leads to is `helpUrl`.
    if (url) {
      addTruncatedArticleMessage(helpUrl)
    } else {
      removeTruncatedArticleMessage()
    }
  },

  mobileInitTableOfContents(category, toc) {
    // A missing list arrives as null.
    initTableOfContents(category === Category.EPUB, toc ?? undefined)
  },

  mobileRetryLoadImages() {
    // Does nothing as long as no function has been put there.
    pageWindow.reloadImagesThatFailedToLoad?.()
  },

  mobileSelectImageElementToHighlight(imageId) {
    const image = document.getElementById(imageId)
    if (!image) {
      throw new Error('highlightImage - couldnt find image with provided id')
    }
    return selectImageElementToHighlight(image)
  },

  mobilePaintDrawing: paintDrawing,

  mobileSetCrashReportContext(email, docId, title, appVersion) {
    crashReports.setContext({ email, docId, title, appVersion })
  },

  mobileSetIsSlowChunkLoadingEnabled(isEnabled) {
    pageWindow.isSlowChunkLoadingEnabled = isEnabled
  },

  mobileSetIsScrollingManagerFPSLoggingEnabled(isEnabled) {
    pageWindow.isScrollingManagerFPSLoggingEnabled = isEnabled
  },

  mobileSetScrollingManagerType(isPaginated) {
    const old = getScrollingManager('mobileSetScrollingManagerType')
    // `instanceof` binds tighter than `===`: true with a paginated manager, or false with another,
    // means that the right kind is already at work.
    if (isPaginated === old instanceof PaginatedScrollingManager) {
      return
    }
    // Read before the old manager is destroyed, then handed to the new one once that is
    // initialised, so the reader's place survives the change.
    const depth = old.getScrollDepthWithinCurrentChunk()
    destroyScrollingManager()
    const manager = initScrollingManager(isPaginated)
    manager.init()
    manager.takeOverFrom(old, depth)
  },

  mobileSetReadingPosition(position) {
    getScrollingManager('mobileSetReadingPosition').setReadingPosition(position)
  },

  mobileReturnToReadingPosition: () =>
    getScrollingManager('mobileReturnToReadingPosition').returnToReadingPosition(),

  mobileScrollToTop: () => getScrollingManager('mobileScrollToTop').scrollToTop(),

  mobileScrollToNextPage() {
    const manager = getScrollingManager('mobileScrollToNextPage')
    // Without pages there is nothing to turn, and the call is ignored; `mobileScrollApproxOnePage`
    // is the counterpart for vertical scrolling.
    if (manager instanceof PaginatedScrollingManager) {
      return manager.turnPage('next', { isAnimated: false })
    }
  },

  mobileScrollToPreviousPage() {
    const manager = getScrollingManager('mobileScrollToPreviousPage')
    if (manager instanceof PaginatedScrollingManager) {
      return manager.turnPage('previous', { isAnimated: false })
    }
  },

  mobileScrollApproxOnePage(direction) {
    const manager = getScrollingManager('mobileScrollApproxOnePage')
    if (manager instanceof VerticalScrollingManager) {
      // In a window 800 pixels high this is 690: from 1000, down leads to 1690 and up to 310.
      const distance = innerHeight - KEPT_WHEN_PAGING
      manager.scrollToPosition(
        manager.currentScrollValue + (direction === 'up' ? -distance : distance),
      )
    }
  },

  mobileScrollToTtsPosition: scrollToTtsPosition,
  mobileGetScrollDepthFromTtsPosition: getScrollDataForTTSPosition,
  mobileCreateHighlightAtTtsPosition: createHighlightAtTtsPosition,
  mobilePlayTtsFromCurrentScrollPosition: playTtsFromCurrentScrollPosition,

  mobileToggleTTSAutoScrolling(isEnabled) {
    getScrollingManager('mobileToggleTTSAutoScrolling').toggleTTSAutoScrolling(isEnabled)
  },

  mobileTogglePaginationAnimationsDisabled(areDisabled) {
    setIsStill(areDisabled)
    getScrollingManager('mobileTogglePaginationAnimationsDisabled').toggleSmoothAnimations(
      areDisabled,
    )
  },

  mobileTogglePaginationHapticsOnScrollEnabled(areEnabled) {
    getScrollingManager('mobileTogglePaginationHapticsOnScrollEnabled').hapticsOnScrollEnabled =
      areEnabled
  },

  mobileToggleYTAutoScrolling: setYTAutoScrolling,

  /** A highlight that came or went may have moved the text to other pages. */
  refreshPaginationPageSnapshots() {
    // Asks for the manager directly, without the check for an open document that `keepPlace`
    // makes.
    getScrollingManager('refreshPaginationPageSnapshots').onResize()
  },

  // Plays a whole scroll through the manager's handlers, in the order of a real one, without
  // moving the text itself. Scroll events are enabled first, and nothing here disables them
  // afterwards.
  forceScroll() {
    const manager = getScrollingManager('forceScroll')
    manager.enableScrollEvents()
    manager.onScrollStart()
    manager.onScroll()
    manager.onScrollEnd()
  },
}
