/*
 * Holds the number tables and font lists for reading on a desktop, keyed by T-shirt size where a
 * size applies. Line heights and sans-serif fonts are taken over from the mobile values, so a
 * change there reaches the desktop too. Font sizes and line lengths have numbers of their own.
 */
import {
  LineHeightNumberMobile,
  MOBILE_CSS_FONTS_SANS_SERIF,
} from '#/foundations/layout/typography'
import type { TshirtSize } from '#/foundations/screenEnums'
import { Font } from '#/foundations/screenEnums'

/** The sizes and fonts of a desktop's reading view. */

/** Pixels. */
export const FontSizeNumberDesktop = {
  '5XS': 14,
  '4XS': 15,
  '3XS': 16,
  '2XS': 17,
  XS: 18,
  S: 19,
  M: 20,
  L: 21,
  XL: 22,
  '2XL': 23,
  '3XL': 24,
  '4XL': 25,
  '5XL': 26,
  '6XL': 27,
  '7XL': 28,
  '8XL': 29,
  '9XL': 30,
  '10XL': 32,
  '11XL': 34,
  '12XL': 36,
  '13XL': 38,
  '14XL': 40,
  '15XL': 44,
  '16XL': 48,
  '17XL': 52,
  '18XL': 56,
  '19XL': 60,
  '20XL': 66,
  '21XL': 74,
  '22XL': 80,
} as const satisfies Partial<Record<TshirtSize, number>>

export const LineHeightNumberDesktop = { ...LineHeightNumberMobile } as const

/** Pixels. */
export const LineLengthNumberDesktop = { XS: 504, S: 576, M: 648, L: 720, XL: 792 } as const

/**
 * Runs against the line length: the modifier falls from 4 to 0 as the size grows from XS to XL.
 */
export const PageVerticalMarginModifierMobileTablet = { XS: 4, S: 3, M: 2, L: 1, XL: 0 } as const

/** The desktop cycles through these. */
export const WEB_FONTS_SERIF: Font[] = [Font.Literata, Font.Piazzolla, Font.SourceSerif]

/**
 * A new array, so reordering it leaves the mobile list as it was.
 */
export const WEB_FONTS_SANS_SERIF: Font[] = [...MOBILE_CSS_FONTS_SANS_SERIF]
