/**
 * What the page writes into a document for its highlights. Positions and stored HTML are counted
 * and cleaned by these names.
 */
export const highlightMarkup = {
  textHighlightTagName: 'qv-highlight',
  highlightClassName: 'qv-highlight',
  imageHighlightClassName: 'qv-image-highlight',
  highlightIconWrapperClassName: 'qv-highlight-icon-wrapper',
  highlightNoteIconClassName: 'qv-highlight-note-icon',
  highlightTagIconClassName: 'qv-highlight-tag-icon',
  highlightResizeHandleClassName: 'qv-highlight-resize-handle',
} as const

const {
  highlightIconWrapperClassName: iconWrapper,
  highlightNoteIconClassName: noteIcon,
  highlightTagIconClassName: tagIcon,
  highlightResizeHandleClassName: handle,
} = highlightMarkup

/** Handles hold only word joiners: a selection can begin or end there, but there is no text. */
export const makeResizeHandleHtml = (edge: 'start' | 'end'): string =>
  `<span class="${handle} ${handle}--${edge}">&#8288;<span class="${handle}__inner-wrapper"></span>&#8288;</span>`

/** It must hold no span of its own: stored HTML is cleaned up to the first one that ends. */
export const highlightIconsHtml = [
  `<span class="${iconWrapper}" aria-hidden="true">`,
  `<svg class="${noteIcon}" width="16" height="16" viewBox="0 0 16 16">`,
  '<path d="M3 2h10a2 2 0 0 1 2 2v6a2 2 0 0 1-2 2h-3l-2 3-2-3H3a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2z"/></svg>',
  `<svg class="${tagIcon}" width="16" height="16" viewBox="0 0 16 16">`,
  '<path fill-rule="evenodd" d="M2 1h6l7 7a1.4 1.4 0 0 1 0 2l-5 5a1.4 1.4 0 0 1-2 0L1 8V2a1 1 0 0 1 1-1zm2.5 2a1.5 1.5 0 1 0 0 3 1.5 1.5 0 0 0 0-3z"/></svg>',
  '</span>',
].join('')

export const highlightCustomChildSelector = `.${iconWrapper},.${handle}`

export const isHighlightElement = (node: Node | null | undefined): node is HTMLElement =>
  // As an HTML document names it. This is asked of every sibling when positions are counted.
  node?.nodeName === 'QV-HIGHLIGHT'

/** A handle or an icon: part of the highlight, not of the document. */
export const isCustomHighlightChild = (node: Node | null | undefined): boolean =>
  (node as Element | null | undefined)?.matches?.(highlightCustomChildSelector) ?? false

/** Only the handles hold any; what is compared or stored has none. */
export const removeWordJoiners = (text: string): string => text.replaceAll('\u2060', '')
