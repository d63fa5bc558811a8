import { Spacing } from '#/foundations/layout/spacing'
import { PageMarginMultiplierMobileTablet } from '#/foundations/layout/typography'
import type { TshirtSize } from '#/foundations/screenEnums'
import { isTablet as isDeviceTablet } from '#/platform/isTablet'

const STEPS = Object.keys(PageMarginMultiplierMobileTablet).length

/**
 * The reading page's margin for a page-width step: phones have none, the text fills them. No step is
 * lost to `widestText`, which a wide window could exceed.
 */
export function getHorizontalMargin(
  pageWidth: TshirtSize,
  screenWidth: number,
  { widestText = Number.POSITIVE_INFINITY, isTablet = isDeviceTablet } = {},
): number {
  if (!isTablet) {
    return 0
  }
  const room = Math.min(screenWidth, Spacing.maxDocumentWidth) - 2 * Spacing.baseHorizontalMargin
  const widest = Math.min(room, widestText)
  const multipliers: Partial<Record<TshirtSize, number>> = PageMarginMultiplierMobileTablet
  const share = (multipliers[pageWidth] ?? Number.NaN) / (STEPS - 1)
  return (room - widest + share * Math.max(0, widest - Spacing.minTabletDocumentWidth)) / 2
}
