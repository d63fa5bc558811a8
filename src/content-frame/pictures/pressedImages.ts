export const IMAGE_ID_PREFIX = 'img-index-'
/** Has the id that a picture has in its document. */
export const OWN_ID_ATTRIBUTE = 'data-qv-id'

/** What happens on such an image is decided by its presses, also when a link is around it. */
export const isPressedImage = (element: Element): boolean =>
  element.tagName === 'IMG' && element.id.startsWith(IMAGE_ID_PREFIX)
