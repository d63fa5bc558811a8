import type {
  GlintcardFont,
  GlintcardThemeName,
  GlintcardVariantId,
} from '#/store/settings/glintcardEnums'

export interface GlintcardGradient {
  /** In degrees; 45 when absent. */
  angle?: number
  start: { offset: number; color: string }
  end: { offset: number; color: string }
}

export type GlintcardColor = string | GlintcardGradient

/** Gives SVG that is as wide as the canvas, and so many units high. */
export type Background = (height: number) => string

/** Gives the SVG of a square. */
export type Preview = () => string

/** In dark mode a member's twin counts, where it has one. */
export interface GlintcardThemeVariant {
  id: GlintcardVariantId
  textColor: GlintcardColor
  /** Of the band behind each line. */
  textBackgroundColor?: string
  backgroundColor: GlintcardColor
  /** Of title and author. */
  secondaryTextColor: GlintcardColor
  previewColor: string
  previewImageUrl?: Preview
  /** A data address by the time it reaches the canvas page. */
  backgroundImageUrl?: Background | string
  fontOverrides?: Partial<Record<GlintcardFont, string>>
  darkTextColor?: GlintcardColor
  darkTextBackgroundColor?: string
  darkBackgroundColor?: GlintcardColor
  darkSecondaryTextColor?: GlintcardColor
  darkPreviewImageUrl?: Preview
  darkBackgroundImageUrl?: Background | string
}

export interface GlintcardTheme {
  id: GlintcardThemeName
  hasDarkMode?: true
  variants: GlintcardThemeVariant[]
}
