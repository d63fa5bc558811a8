/*
 * Works out, without any state, how far apart a strip's resting places lie and which page an
 * offset belongs to.
 */
import { coverImageBorderWidth, coverImageSize, margin } from '#/lists/home/cardMeasures'

interface Measures {
  coverSize: number
  borderWidth: number
  margin: number
}

const CARD: Measures = { coverSize: coverImageSize, borderWidth: coverImageBorderWidth, margin }

/** How a strip of cards divides into pages as wide as what is seen of it. */
export function getPaging(
  visibleWidth: number,
  contentWidth: number,
  { coverSize, borderWidth, margin }: Measures = CARD,
): { snapInterval: number; pageCount: number } {
  // At least one card, even in a strip narrower than that. A width of 386 gives floor(386 / 107) =
  // 3 cards, so the interval is 98 * 3 + 10 * 5.5 = 349.
  const cardsPerPage = Math.max(Math.floor(visibleWidth / (coverSize + borderWidth + margin)), 1)
  return {
    snapInterval: (coverSize + 2 * borderWidth) * cardsPerPage + margin * (2 * cardsPerPage - 0.5),
    pageCount: Math.ceil(contentWidth / visibleWidth),
  }
}

/**
 * Rounds up, since a page's interval is less than the visible width: 698 / 386 gives page 2. The
 * outer bound keeps 0 when there are no pages.
 */
export const getCurrentPage = (offset: number, visibleWidth: number, pageCount: number): number =>
  Math.max(Math.min(Math.ceil(offset / visibleWidth), pageCount - 1), 0)
