import { throttle } from 'lodash-es'
import { portalGate } from '#/content-frame/gate'
import { getHighlightElements } from '#/content-frame/highlights/highlightElements'

const LOOKS_INTERVAL_MS = 50

const areSame = (a: Element[], b: Element[]): boolean =>
  a.length === b.length && a.every((element, index) => element === b[index])

/** Tells the app of highlights that come or go, and of pictures that move the text, until `signal` ends it. */
export function watchContentChanges(container: HTMLElement, signal: AbortSignal): void {
  const sizes = new ResizeObserver(() => portalGate.emit('content-moved'))
  let images: Element[] = []
  let highlightElements: Element[] = []

  const followImages = () => {
    const current = [...container.querySelectorAll('img')]
    if (!areSame(current, images)) {
      images = current
      // Those of a chapter that has left are let go.
      sizes.disconnect()
      for (const image of images) {
        sizes.observe(image)
      }
    }
  }
  const look = throttle(() => {
    followImages()
    const current = getHighlightElements(container)
    if (!areSame(current, highlightElements)) {
      highlightElements = current
      portalGate.emit('highlight-elements-changed')
    }
  }, LOOKS_INTERVAL_MS)

  const mutations = new MutationObserver(look)
  // A highlighted picture is only marked, not wrapped.
  const attributeFilter = ['data-highlight-id']
  mutations.observe(container, { childList: true, subtree: true, attributeFilter })
  followImages()
  signal.addEventListener('abort', () => {
    look.cancel()
    mutations.disconnect()
    sizes.disconnect()
  })
}
