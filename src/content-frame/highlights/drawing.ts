/*
 * Draws a highlight into the document and takes it out again. Text is wrapped in highlight
 * elements, while pictures are only marked with a class and the id; both are then found again by
 * that id. The outermost text elements also get the resize handles and icons, which erasing has to
 * remove before it unwraps the text.
 */
import { isImageElement } from '#/content-frame/dom'
import { cleanUpHtmlForHighlighting } from '#/content-frame/highlights/cleanUpHtml'
import { getHighlightElementsForId } from '#/content-frame/highlights/highlightElements'
import {
  highlightIconsHtml,
  highlightMarkup,
  isCustomHighlightChild,
  makeResizeHandleHtml,
  removeWordJoiners,
} from '#/content-frame/highlights/markup'
import { getImagesInRange } from '#/content-frame/ranges/contents'
import { getRangeHtml } from '#/content-frame/ranges/ranges'
import { unwrapElement, wrapTextInRange } from '#/content-frame/ranges/textNodes'

const { textHighlightTagName, highlightClassName, imageHighlightClassName } = highlightMarkup

/** Gives what was drawn, as it is stored of a highlight. */
export function drawHighlight(id: string, range: Range): { content: string; html: string } {
  // Read before anything is drawn, so that the stored text and HTML are those of the range without
  // this highlight's own handles and icons.
  const drawn = {
    content: removeWordJoiners(range.toString()).trim(),
    html: cleanUpHtmlForHighlighting(getRangeHtml(range)),
  }
  for (const image of getImagesInRange(range)) {
    image.classList.add(imageHighlightClassName)
    image.dataset['highlightId'] = id
  }
  wrapTextInRange(range, () => {
    const element = document.createElement(textHighlightTagName)
    element.className = highlightClassName
    element.dataset['highlightId'] = id
    return element
  })
  // Looked up only after the wrapping, which creates the text elements. A highlight in one piece
  // has the same element as first and last, and gets both handles.
  const elements = getHighlightElementsForId(id)
  const [first, last] = [elements[0], elements.at(-1)]
  // A picture can't hold children, so a highlight that begins or ends with one has no handle at
  // that edge.
  if (first && !isImageElement(first)) {
    first.insertAdjacentHTML('afterbegin', makeResizeHandleHtml('start'))
  }
  if (last && !isImageElement(last)) {
    last.insertAdjacentHTML('beforeend', highlightIconsHtml + makeResizeHandleHtml('end'))
  }
  return drawn
}

/** Leaves the document as if the highlight had never been drawn. */
export function eraseHighlight(id: string): void {
  for (const element of getHighlightElementsForId(id)) {
    if (isImageElement(element)) {
      // Matched by their beginning, so that variants such as those for active or hover go too,
      // while the document's own classes stay.
      const ours = [...element.classList].filter((name) => /^qv-(image-)?highlight/.test(name))
      element.classList.remove(...ours)
      element.removeAttribute('data-highlight-id')
      element.removeAttribute('data-resize-status')
      continue
    }
    // Copied into an array first, because the live list of children shrinks with each removal and
    // the loop would skip some.
    for (const child of [...element.children].filter(isCustomHighlightChild)) {
      child.remove()
    }
    unwrapElement(element)
  }
}
