import { getSkeletonElement } from '#/content-frame/opening/skeleton'

const CLEAR = 'rgba(0, 0, 0, 0)'

/** A book may be printed on paper of its own colour, which goes on below the text. */
export function spreadPaper(): void {
  const content = getSkeletonElement('documentTextContent')
  const chapter = [...(content?.children ?? [])].find((it) => it.getClientRects().length > 0)
  const paper = [chapter, content]
    .map((element) => element && getComputedStyle(element).backgroundColor)
    .find((colour) => colour && colour !== CLEAR)
  const isBook = content?.classList.contains('epub-original-styles') ?? false
  document.body.classList.toggle('has-paper', isBook && paper !== undefined)
  document.body.style.setProperty('--paper', paper ?? CLEAR)
}
