/** The choices of the pictures that are made of highlights; kept with the device's settings. */

export const GlintcardThemeName = {
  Classic: 'Classic',
  Fresh: 'Fresh',
  Modern: 'Modern',
  Unstyled: 'Unstyled',
  Scribble: 'Scribble',
  Gradient: 'Gradient',
} as const
/**
 * The union of the object's values, under the same name, so one import serves as value and type.
 */
export type GlintcardThemeName = (typeof GlintcardThemeName)[keyof typeof GlintcardThemeName]

/** Width by height. */
export enum GlintcardAspectRatio {
  /**
   * A numeric enum also maps numbers back to names, so Object.values would give both.
   */
  Square = 1,
  /**
   * About 1.78, wider than high.
   */
  Landscape = 16 / 9,
  /**
   * 0.8, higher than wide.
   */
  Portrait = 4 / 5,
}

/** Font families as the canvas takes them. */
export const GlintcardFont = {
  Serif: 'Source Serif VF',
  SansSerif: 'Public Sans VF, helvetica',
} as const
export type GlintcardFont = (typeof GlintcardFont)[keyof typeof GlintcardFont]

/**
 * Yellow is translucent at a quarter opacity, so what lies behind it shows through; the other four
 * are opaque.
 */
export const ClassicColor = {
  Yellow: 'rgba(234, 195, 0, 0.25)',
  Purple: '#ECDDF8',
  Blue: '#CFE7FD',
  Red: '#FADBDA',
  Green: '#CCF4E6',
} as const
export type ClassicColor = (typeof ClassicColor)[keyof typeof ClassicColor]

/**
 * The keys are those of `ClassicColor`, so a key found here also finds its colour.
 */
export const ClassicThemeVariantId = {
  Yellow: 'yellow',
  Purple: 'purple',
  Blue: 'blue',
  Red: 'red',
  Green: 'green',
} as const
export type ClassicThemeVariantId =
  (typeof ClassicThemeVariantId)[keyof typeof ClassicThemeVariantId]

export const ScribbleVariantId = {
  Brush: 'brush',
  Circles: 'circles',
  Arrows: 'arrows',
  Waves: 'waves',
} as const
export type ScribbleVariantId = (typeof ScribbleVariantId)[keyof typeof ScribbleVariantId]

/**
 * Four pairs of colours, each in both orders.
 */
export const FreshVariantId = {
  BlueRed: 'blue-red',
  RedBlue: 'red-blue',
  GreyGreen: 'grey-green',
  GreenGrey: 'green-grey',
  BeigePurple: 'beige-purple',
  PurpleBeige: 'purple-beige',
  TealGreen: 'teal-green',
  GreenTeal: 'green-teal',
} as const
export type FreshVariantId = (typeof FreshVariantId)[keyof typeof FreshVariantId]

/**
 * The prefix keeps 'modern-blue-red' apart from the 'blue-red' of the fresh theme.
 */
export const ModernVariantId = {
  OrangePink: 'modern-orange-pink',
  BlueRed: 'modern-blue-red',
  TealBlue: 'modern-teal-blue',
  OrangePurple: 'modern-orange-purple',
} as const
export type ModernVariantId = (typeof ModernVariantId)[keyof typeof ModernVariantId]

/**
 * 'blue' and 'yellow' are also ids of the classic theme.
 */
export const GradientVariantId = {
  Pink: 'pink',
  Blue: 'blue',
  Yellow: 'yellow',
  Peach: 'peach',
  BlueDark: 'blue-dark',
  OrangeDark: 'orange-dark',
  PurpleDark: 'purple-dark',
  RedDark: 'red-dark',
} as const
export type GradientVariantId = (typeof GradientVariantId)[keyof typeof GradientVariantId]

export const UnstyledVariantId = {
  White: 'White',
  Black: 'Black',
} as const
export type UnstyledVariantId = (typeof UnstyledVariantId)[keyof typeof UnstyledVariantId]

/**
 * An id alone does not tell its theme: 'blue' belongs to both classic and gradient. Keep the theme
 * name beside it.
 */
export type GlintcardVariantId =
  | ClassicThemeVariantId
  | ScribbleVariantId
  | FreshVariantId
  | ModernVariantId
  | GradientVariantId
  | UnstyledVariantId

/**
 * `currentThemeName` is also the key into `variantForTheme`. The record needs an entry for every
 * theme, and its type accepts any variant under any theme, so the writer has to pair them
 * correctly.
 */
export interface GlintcardSettings {
  currentThemeName: GlintcardThemeName
  currentFont: GlintcardFont
  aspectRatio: GlintcardAspectRatio
  isDarkMode: boolean
  /** Each theme remembers its own variant. */
  variantForTheme: Record<GlintcardThemeName, GlintcardVariantId>
}
