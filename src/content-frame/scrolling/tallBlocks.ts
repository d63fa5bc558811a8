/** Holds its `display`. The paged layout lets an element with this attribute run on from page to page. */
export const TALL_BLOCK_ATTRIBUTE = 'data-qv-tall'

/** A browser never parts these, and shows only what fits on their first page. */
const isNeverParted = (element: Element): boolean => {
  const { display, overflowY } = getComputedStyle(element)
  return display.startsWith('inline-') || !['visible', 'clip'].includes(overflowY)
}

/** Mails stand in boxes with round corners or several columns, however long they are. */
export function markTallBlocks(root: HTMLElement, container: Element): void {
  const isTall = (element: Element) => {
    const boxes = element.getClientRects()
    return boxes.length === 1 && boxes[0]!.height > root.clientHeight
  }
  // What has been let go of may hold another one.
  while (root.scrollHeight > root.clientHeight + 1) {
    const tall = [...container.querySelectorAll(`:not([${TALL_BLOCK_ATTRIBUTE}])`)].filter(
      (element) => isTall(element) && isNeverParted(element),
    )
    if (tall.length === 0) {
      return
    }
    for (const element of tall) {
      element.setAttribute(TALL_BLOCK_ATTRIBUTE, getComputedStyle(element).display)
    }
  }
}
