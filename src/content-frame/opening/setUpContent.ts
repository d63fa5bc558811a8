import { keepLettersVisible } from '#/content-frame/chrome/letterColours'
import { spreadPaper } from '#/content-frame/chrome/paper'
import { getChunkContainerElements } from '#/content-frame/chunks/chunkedContent'
import { portalGate } from '#/content-frame/gate'
import { populateOrRepopulateTTSAbleElements } from '#/content-frame/listening/readAlong'
import { refreshTableOfContents } from '#/content-frame/navigation/tableOfContents'
import { markGrids } from '#/content-frame/opening/markGrids'
import { markLongNumbers } from '#/content-frame/opening/markLongNumbers'
import { setDirections } from '#/content-frame/opening/setDirections'
import { getSkeletonElementOrThrow } from '#/content-frame/opening/skeleton'
import { pageEventEmitter } from '#/content-frame/pageEvents'
import { markDrawings } from '#/content-frame/pictures/drawings'
import { initImagePresses, nameImages } from '#/content-frame/pictures/imagePresses'
import { sizeSmallPictures, unlinkImageLinks } from '#/content-frame/pictures/images'
import { getScrollingManager } from '#/content-frame/scrolling/scrollingManagers'

/**
 * Sets up what belongs to the content: for what is in the page now, and for all that comes until
 * `signal` ends it, be it another chapter or the same text parsed again.
 */
export function setUpContent(signal: AbortSignal): void {
  const content = getSkeletonElementOrThrow('documentTextContent')
  initImagePresses(content, signal)
  markDrawings(content, signal)
  getChunkContainerElements().forEach(setUpElements)
  pageEventEmitter.on('chunk-content-loaded', onContentLoaded)
  pageEventEmitter.on('chunk-shown', onChunkShown)
  signal.addEventListener('abort', () => {
    pageEventEmitter.off('chunk-content-loaded', onContentLoaded)
    pageEventEmitter.off('chunk-shown', onChunkShown)
  })
}

function setUpElements(container: HTMLElement): void {
  nameImages(container)
  unlinkImageLinks(container)
  sizeSmallPictures(container)
  setDirections(container)
  keepLettersVisible([container])
  markGrids(container)
  container.querySelectorAll('ol').forEach(markLongNumbers)
  container.toggleAttribute('data-qv-picture', isOnlyPicture(container))
  for (const cell of container.querySelectorAll('td, th')) {
    if (isOnlyPicture(cell)) {
      cell.setAttribute('data-qv-picture', 'true')
    } else if (isFigures(cell)) {
      cell.setAttribute('data-qv-figures', 'true')
    }
  }
}

/** Such as a time, a price or the name of a day. */
const MOST_LETTERS_OF_FIGURES = 8

/** A column is not measured by its pictures: beside one, few letters would run into the next. */
const isFigures = (cell: Element): boolean =>
  cell.textContent.trim().length <= MOST_LETTERS_OF_FIGURES && !cell.querySelector(PICTURES)

const PICTURES = 'img, svg, video, audio, iframe'

const isOnlyPicture = (container: Element): boolean =>
  !container.textContent.trim() && container.querySelectorAll(PICTURES).length === 1

function onChunkShown({ container }: { container: HTMLElement }): void {
  populateOrRepopulateTTSAbleElements(container)
  spreadPaper()
}

function onContentLoaded({ container, isNew }: { container: HTMLElement; isNew: boolean }): void {
  if (!isNew) {
    return
  }
  setUpElements(container)
  const { currentChunkElement, isChunked } = getScrollingManager('setUpContent')
  if (container === currentChunkElement) {
    onChunkShown({ container })
  }
  // A book that comes file by file brings its own list, which holds for all of them.
  if (!isChunked) {
    refreshTableOfContents()
    portalGate.emit('content-replaced')
  }
}
