/*
 * Handles what surrounds the text of a document: links, the summary that unfolds, tags and two
 * notices. Clicks that reach the document either scroll to a place inside it or are sent to the
 * app through the gate. The summary listens for touches itself and stops its events, so that they
 * don't count for the page as well. The notice on failed highlights comes and goes by messages
 * from the app, the one on a truncated article by direct calls. Where an element is not on the
 * page, its part does nothing.
 */
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { portalGate } from '#/content-frame/gate'
import type { AppEvents } from '#/content-frame/messages'
import { getATagAncestor, isExternalLink } from '#/content-frame/navigation/internalLinks'
import { getSkeletonElement } from '#/content-frame/opening/skeleton'
import { pageEventEmitter } from '#/content-frame/pageEvents'
import { isPressedImage } from '#/content-frame/pictures/pressedImages'
import { getScrollingManager, isPageTurnTap } from '#/content-frame/scrolling/scrollingManagers'
import { isClickWithoutTouch } from '#/content-frame/selection/lastPress'
import type { DocumentTag } from '#/foundations/documents/documentTypes'
import { pluralize } from '#/foundations/text/text'

/** Links, and the small parts around the text: summary, tags and notices. */

const logger = makeWebviewLogger('headerChrome')

const SUMMARY_ANIMATION_MS = 400
/**
 * Pixels, in each direction, that a finger may move between touching and lifting.
 */
const TAP_TOLERANCE = 10

/** What a document may hold that works by itself. */
const SELF_ACTING = 'summary, video, audio'

/** The page itself follows no link: it would leave the document. */
export function setupLinkHandling(): void {
  // Assigned rather than added as a listener, so that setting up again replaces the handler and no
  // click is handled twice.
  document.onclick = (event) => {
    const target = event.target instanceof Element ? event.target : undefined
    const link = target && getATagAncestor(target)
    // A video outside a link keeps its own response to a click; inside a link it loses it, as does
    // everything else.
    if (link || !target?.closest(SELF_ACTING)) {
      event.preventDefault()
    }
    event.stopPropagation()
    if (!link) {
      return
    }
    // The attribute as written: '#note' stays '#note', whereas `link.href` is the full address
    // that the browser makes of it. The first tells inner links from outer ones, the second is
    // what the app gets.
    const href = link.getAttribute('href')
    if (href && !isExternalLink(href)) {
      getScrollingManager('linkHandling')
        .scrollToLinkElement(href, link)
        .catch((error) => {
          logger.error('The target of a link could not be shown', { error: String(error) })
        })
    } else if (link.href && !isPressedImage(target!)) {
      // Pressing a picture inside a link does not open the link.
      portalGate.emit('link-clicked', link.href)
    }
  }
}

export function setupMetadata(): void {
  const toggle = document.getElementById('summary-toggle')
  const wrapper = document.getElementById('summary-container-wrapper')
  const topLine = document.getElementById('summary-top-line')
  const icon = document.getElementById('toggle-icon')
  if (!toggle || !wrapper || !topLine || !icon) {
    return
  }
  // Flips three classes together, so they stay in step only if nothing else changes one of them
  // alone. Both the app and the page's own listeners are told.
  const toggleSummary = (event: Event) => {
    // Otherwise it would count as a tap on the page too.
    event.stopPropagation()
    wrapper.classList.toggle('summary-container-expanded')
    topLine.classList.toggle('summary-top-line-expanded')
    icon.classList.toggle('toggle-icon-expanded')
    portalGate.emit('summary-container-toggled')
    pageEventEmitter.emit('summary-container-toggled')
    const manager = getScrollingManager('toggleSummary')
    // The height is still changing while the summary unfolds, so the manager hears of it when that
    // is over.
    setTimeout(() => manager.onResize(), SUMMARY_ANIMATION_MS)
  }
  for (const element of [toggle, wrapper]) {
    onTap(element, toggleSummary)
    // Stops every click here, including the one that follows a touch and that onTap leaves alone;
    // none reaches `document.onclick`.
    element.addEventListener('click', (event) => event.stopPropagation())
  }
}

/**
 * Calls the handler for a touch that hardly moved, or for a click that no touch caused. A finger
 * that ends 6 pixels across and 10 down from its start has tapped; at 11 down it has not. A touch
 * that would turn the page never counts.
 */
function onTap(element: HTMLElement, handler: (event: Event) => void): void {
  let start: Touch | undefined
  element.addEventListener('touchstart', ({ touches }) => {
    start = touches[0]
  })
  element.addEventListener('touchend', (event) => {
    // `touches` no longer holds a finger that has been lifted, `changedTouches` does.
    const end = event.changedTouches[0]
    const isTap =
      start &&
      end &&
      !isPageTurnTap(end) &&
      Math.abs(end.clientX - start.clientX) <= TAP_TOLERANCE &&
      Math.abs(end.clientY - start.clientY) <= TAP_TOLERANCE
    if (isTap) {
      handler(event)
    }
  })
  element.addEventListener('click', (event) => {
    // A touch has been handled above.
    if (isClickWithoutTouch(event)) {
      handler(event)
    }
  })
}

/**
 * Replaces the tags of before, so it can be called after each change, and an empty list clears
 * them. Names are set as text, so markup in them is shown and not interpreted.
 */
export function renderTags(tags: Pick<DocumentTag, 'name'>[]): void {
  const container = document.querySelector('.tags-container')
  container?.replaceChildren(
    ...tags.map(({ name }) => {
      const tag = document.createElement('span')
      tag.className = 'tag'
      tag.textContent = name
      return tag
    }),
  )
}

export function setupFailedHighlightsMessage(): void {
  // Each listener is taken off before it is put on, so setting up again leaves just one. That
  // works because the handlers are functions of the module and stay the same between calls.
  portalGate.off('add-failed-extension-or-youtube-highlights-message', showFailedHighlights)
  portalGate.on('add-failed-extension-or-youtube-highlights-message', showFailedHighlights)
  portalGate.off('remove-failed-extension-or-youtube-highlights-message', hideFailedHighlights)
  portalGate.on('remove-failed-extension-or-youtube-highlights-message', hideFailedHighlights)
}

type FailedHighlights = AppEvents['add-failed-extension-or-youtube-highlights-message']

/**
 * A text from the app takes precedence over the sentence built here. With an amount of 1 that says
 * 'a' and the button 'View it'; with 3 it says '3' and 'View them'. A new message takes the place
 * of the last one.
 */
function showFailedHighlights({ amount, text }: FailedHighlights): void {
  const isOne = amount === 1
  const message = document.createElement('p')
  message.className = 'failed-highlights-message'
  message.textContent =
    text ||
    `You made ${isOne ? 'a' : amount} ${pluralize('highlight', amount)} on the original page that we aren't able to overlay here.`
  const button = document.createElement('button')
  button.textContent = `View ${isOne ? 'it' : 'them'}`
  button.onclick = (event) => {
    event.preventDefault()
    portalGate.emit('failed-highlights-message-clicked')
  }
  message.append(button)
  getSkeletonElement('failedHighlightsMessage')?.replaceChildren(message)
}

function hideFailedHighlights(): void {
  getSkeletonElement('failedHighlightsMessage')?.replaceChildren()
}

/**
 * A click on the link in this notice bubbles up to `document.onclick`, which hands outer links to
 * the app.
 */
export function addTruncatedArticleMessage(helpUrl: string): void {
  const container = getSkeletonElement('truncatedArticleMessage')
  if (container) {
    container.classList.remove('hidden')
    container.innerHTML = `
      <p>You saved this paywalled article to Ombrel using only the URL. Unfortunately, the paywall prevents us from accessing the full content.</p>
      <p>However, on any <b>desktop device</b>, you can use our browser extension to save the article full content (<a href="${helpUrl}">read more here</a>).</p>`
  }
}

export function removeTruncatedArticleMessage(): void {
  // Only hides the notice; its text stays until the next call of addTruncatedArticleMessage writes
  // it anew.
  getSkeletonElement('truncatedArticleMessage')?.classList.add('hidden')
}
