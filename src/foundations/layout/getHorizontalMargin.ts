import { Spacing } from '#/foundations/layout/spacing'
import { PageMarginMultiplierMobileTablet } from '#/foundations/layout/typography'
import type { TshirtSize } from '#/foundations/screenEnums'
import { isTablet as isDeviceTablet } from '#/platform/isTablet'

const STEPS = Object.keys(PageMarginMultiplierMobileTablet).length

/** The reading page's margin for a page-width step: phones have none, the text fills them. */
export function getHorizontalMargin(
  pageWidth: TshirtSize,
  screenWidth: number,
  isTablet = isDeviceTablet,
): number {
  if (!isTablet) {
    return 0
  }
  const room =
    Math.min(screenWidth, Spacing.maxDocumentWidth) -
    2 * Spacing.baseHorizontalMargin -
    Spacing.minTabletDocumentWidth
  const multipliers: Partial<Record<TshirtSize, number>> = PageMarginMultiplierMobileTablet
  return ((multipliers[pageWidth] ?? Number.NaN) * room) / (STEPS - 1) / 2
}
