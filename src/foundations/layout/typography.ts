import { Font, type TshirtSize } from '#/foundations/screenEnums'

/**
 * What the steps of the reading settings stand for. Pickers go through the steps in the order in
 * which a table lists them.
 */

/** Pixels. */
export const FontSizeNumberMobile = {
  '9XS': 12,
  '8XS': 13,
  '7XS': 14,
  '6XS': 15,
  '5XS': 16,
  '4XS': 17,
  '3XS': 18,
  '2XS': 19,
  XS: 20,
  S: 21,
  M: 22,
  L: 23,
  XL: 24,
  '2XL': 25,
  '3XL': 26,
  '4XL': 27,
  '5XL': 28,
  '6XL': 29,
  '7XL': 30,
  '8XL': 32,
  '9XL': 34,
  '10XL': 36,
  '11XL': 38,
  '12XL': 40,
  '13XL': 44,
  '14XL': 48,
  '15XL': 52,
  '16XL': 56,
  '17XL': 60,
  '18XL': 66,
  '19XL': 74,
  '20XL': 80,
} as const satisfies Partial<Record<TshirtSize, number>>

/** Factor of the font size. */
export const LineHeightNumberMobile = {
  '4XS': 1.2,
  '3XS': 1.3,
  '2XS': 1.4,
  XS: 1.5,
  S: 1.6,
  M: 1.7,
  L: 1.8,
  XL: 1.9,
  '2XL': 2,
  '3XL': 2.1,
  '4XL': 2.2,
} as const satisfies Partial<Record<TshirtSize, number>>
/** Its keys are the steps of the phone's pickers for page width and text height. */
export const LineLengthNumberMobile = { XS: 0, S: 4, M: 8, L: 12, XL: 16 } as const

/** The wider the page, the smaller its margin. */
export const PageMarginMultiplierMobileTablet = { XS: 4, S: 3, M: 2, L: 1, XL: 0 } as const

export const MOBILE_DEFAULT_FONT: Font = Font.SourceSerif
export const WEB_DEFAULT_FONT: Font = Font.SourceSerif

export const MOBILE_CSS_FONTS_SERIF: Font[] = [
  Font.Literata,
  Font.Piazzolla,
  Font.SourceSerif,
  Font.Times,
]
export const MOBILE_CSS_FONTS_SANS_SERIF: Font[] = [
  Font.AtkinsonHyperlegible,
  Font.Inter,
  Font.IBMPlexSans,
  Font.PublicSans,
  Font.SourceSans,
  Font.OpenDyslexic,
]

/** Names of the font files that the app carries; a platform's own entry wins over `shared`. */
interface NativeFonts<F extends Font> {
  shared: Record<F, string>
  android: Partial<Record<F, string>>
  ios: Partial<Record<F, string>>
}

export const MOBILE_FONTS_SERIF: NativeFonts<
  typeof Font.Literata | typeof Font.Piazzolla | typeof Font.SourceSerif | typeof Font.Times
> = {
  shared: {
    [Font.Literata]: 'Literata-Regular',
    [Font.Piazzolla]: 'Piazzolla-Regular',
    [Font.SourceSerif]: 'SourceSerif4Roman-DisplayRegular',
    [Font.Times]: 'Times new Roman',
  },
  android: {},
  ios: {},
}

export const MOBILE_FONTS_SANS_SERIF: NativeFonts<
  | typeof Font.Inter
  | typeof Font.IBMPlexSans
  | typeof Font.SourceSans
  | typeof Font.OpenDyslexic
  | typeof Font.AtkinsonHyperlegible
  | typeof Font.PublicSans
  | typeof Font.RobotoMono
> = {
  shared: {
    [Font.Inter]: 'Inter-Regular',
    [Font.IBMPlexSans]: 'IBMPlexSans-Regular',
    [Font.SourceSans]: 'SourceSans3-Regular',
    [Font.OpenDyslexic]: 'OpenDyslexic-Regular',
    [Font.AtkinsonHyperlegible]: 'AtkinsonHyperlegible-Regular',
    [Font.PublicSans]: 'PublicSansRoman-Regular',
    [Font.RobotoMono]: 'RobotoMono-Regular',
  },
  android: {
    // The system's face.
    [Font.AtkinsonHyperlegible]: 'default',
  },
  ios: {},
}

export const MOBILE_FONTS = {
  shared: { ...MOBILE_FONTS_SERIF.shared, ...MOBILE_FONTS_SANS_SERIF.shared },
  android: { ...MOBILE_FONTS_SERIF.android, ...MOBILE_FONTS_SANS_SERIF.android },
  ios: { ...MOBILE_FONTS_SERIF.ios, ...MOBILE_FONTS_SANS_SERIF.ios },
}

/** Font stacks of the reading page's style sheet. */
export const WEB_CSS_FONTS = {
  [Font.Inter]: "'Inter VF', sans-serif",
  [Font.AtkinsonHyperlegible]: "'Atkinson Hyperlegible', sans-serif",
  [Font.PublicSans]: "'Public Sans VF', Helvetica, sans-serif",
  [Font.Literata]: "'Literata VF', Georgia, Serif",
  [Font.IBMPlexSans]: "'IBM Plex Sans VF', sans-serif",
  [Font.Piazzolla]: "'Piazzolla VF', serif",
  [Font.SourceSans]: "'Source Sans VF', sans-serif",
  [Font.SourceSerif]: "'Source Serif VF', serif",
  [Font.OpenDyslexic]: "'OpenDyslexic', sans-serif",
} satisfies Partial<Record<Font, string>>
export const MOBILE_CSS_FONTS = {
  ...WEB_CSS_FONTS,
  [Font.Times]: 'Times New Roman, serif',
  [Font.OpenDyslexic]: 'OpenDyslexic',
} satisfies Partial<Record<Font, string>>

/** One step on for a direction above 0, else one back; stays at the ends. */
export function getNextTshirtSizeFromKeys({
  keys,
  currentSize,
  direction = 1,
}: {
  keys: readonly TshirtSize[]
  currentSize: TshirtSize
  direction?: number
}): TshirtSize {
  const index = keys.indexOf(currentSize)
  const next = index === -1 ? 0 : index + (direction > 0 ? 1 : -1)
  return keys[Math.min(Math.max(next, 0), keys.length - 1)]!
}
