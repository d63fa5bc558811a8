/**
 * What the page writes into a document for its highlights. Positions and stored HTML are counted
 * and cleaned by these names.
 */
export const highlightMarkup = {
  textHighlightTagName: 'qv-highlight',
  highlightClassName: 'qv-highlight',
  imageHighlightClassName: 'qv-image-highlight',
  highlightIconWrapperClassName: 'qv-highlight-icon-wrapper',
  highlightResizeHandleClassName: 'qv-highlight-resize-handle',
} as const

const {
  textHighlightTagName,
  highlightIconWrapperClassName: iconWrapper,
  highlightResizeHandleClassName: handle,
} = highlightMarkup

/** Handles hold only word joiners: a selection can begin or end there, but there is no text. */
export const makeResizeHandleHtml = (edge: 'start' | 'end'): string =>
  `<span class="${handle} ${handle}--${edge}">&#8288;<span class="${handle}__inner-wrapper"></span>&#8288;</span>`

export const highlightCustomChildSelector = `.${iconWrapper},.${handle}`

export const isHighlightElement = (node: Node | null | undefined): node is HTMLElement =>
  (node as Element | null | undefined)?.tagName?.toLowerCase() === textHighlightTagName

/** A handle or an icon: part of the highlight, not of the document. */
export const isCustomHighlightChild = (node: Node | null | undefined): boolean =>
  (node as Element | null | undefined)?.matches?.(highlightCustomChildSelector) ?? false
