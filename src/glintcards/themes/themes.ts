/*
 * Lists the themes of the carousel with their variants. Small builders expand a few colours into
 * full variants, and take pictures from the tables by the variant's id. Themes with `hasDarkMode`
 * have variants with `dark…` twins, which the lookup in `darkMode.ts` prefers in dark mode. The
 * others look the same in both modes. The variants are built once, when the module loads, so a
 * change made in place is seen by everyone who holds the same object.
 */
import {
  backgroundImageUrls,
  darkBackgroundImageUrls,
  darkPreviewImageUrls,
  linesPreview,
  previewImageUrls,
} from '#/glintcards/themes/pictures'
import type {
  GlintcardGradient,
  GlintcardTheme,
  GlintcardThemeVariant as Variant,
} from '#/glintcards/themes/themeTypes'
import {
  ClassicColor,
  ClassicThemeVariantId,
  FreshVariantId,
  GlintcardFont,
  GlintcardThemeName,
  GradientVariantId,
  ModernVariantId,
  ScribbleVariantId,
  UnstyledVariantId,
} from '#/store/settings/glintcardEnums'

/**
 * Runs over the full span, from offset 0 to 1. Callers may leave the angle undefined, which counts
 * as 45 degrees.
 */
const gradient = (from: string, to: string, angle?: number): GlintcardGradient => ({
  angle,
  start: { offset: 0, color: from },
  end: { offset: 1, color: to },
})

/**
 * The band behind the lines doubles as the preview's colour, unless the caller overrides it, as
 * yellow does. The dark text is a gradient between two equal colours, which looks like a flat one.
 */
const classic = (id: Variant['id'], band: string, darkText: string, darkBand: string): Variant => ({
  id,
  textColor: '#000000',
  textBackgroundColor: band,
  backgroundColor: '#ffffff',
  secondaryTextColor: '#616C77',
  previewColor: band,
  darkTextColor: gradient(darkText, darkText),
  darkTextBackgroundColor: darkBand,
  darkBackgroundColor: '#000000',
  darkSecondaryTextColor: '#F0F1F2',
})

export const ClassicThemeVariants: Variant[] = [
  {
    ...classic(ClassicThemeVariantId.Yellow, ClassicColor.Yellow, '#FAF0BF', '#313019'),
    previewColor: 'rgb(255,235,194)',
  },
  classic(ClassicThemeVariantId.Purple, ClassicColor.Purple, '#ECDDF8', '#322845'),
  classic(ClassicThemeVariantId.Blue, ClassicColor.Blue, '#CFE7FD', '#1D2F47'),
  classic(ClassicThemeVariantId.Red, ClassicColor.Red, '#FADBDA', '#3D2529'),
  classic(ClassicThemeVariantId.Green, ClassicColor.Green, '#CCF4E6', '#163231'),
]

/**
 * The pictures are still functions here, called later with a height. There is no dark twin for the
 * background colour, so the lookup gives white in dark mode too; the dark picture covers it with
 * its own paper.
 */
const scribble = (id: ScribbleVariantId): Variant => ({
  id,
  textColor: '#28313B',
  backgroundColor: '#ffffff',
  secondaryTextColor: '#616C77',
  previewColor: '#FFFFFF',
  previewImageUrl: previewImageUrls[id],
  backgroundImageUrl: backgroundImageUrls[id],
  darkTextColor: '#F0F1F2',
  darkSecondaryTextColor: '#A3ACB7',
  darkPreviewImageUrl: darkPreviewImageUrls[id],
  darkBackgroundImageUrl: darkBackgroundImageUrls[id],
})

/**
 * `text` must be a hex colour, because `linesPreview` makes a name from it by cutting off the
 * first character. `secondary` is free of that rule and can be an rgba value.
 */
const fresh = (id: FreshVariantId, text: string, ground: string, secondary: string): Variant => ({
  id,
  textColor: text,
  backgroundColor: ground,
  secondaryTextColor: secondary,
  previewColor: ground,
  previewImageUrl: linesPreview(ground, text),
})

/** Two colours, each once as the ground. */
const freshPair = (ids: [FreshVariantId, FreshVariantId], pale: string, deep: string) => [
  fresh(ids[0], deep, pale, 'rgba(66,79,82,0.7)'),
  fresh(ids[1], pale, deep, 'rgba(255,255,255,0.7)'),
]

/**
 * The first id of a pair has the pale ground: `BlueRed` puts #D7310F on #CBD6D9, and `RedBlue`
 * swaps the two.
 */
export const FreshThemeVariants: Variant[] = [
  ...freshPair([FreshVariantId.BlueRed, FreshVariantId.RedBlue], '#CBD6D9', '#D7310F'),
  ...freshPair([FreshVariantId.GreyGreen, FreshVariantId.GreenGrey], '#E7E7E7', '#766C08'),
  ...freshPair([FreshVariantId.BeigePurple, FreshVariantId.PurpleBeige], '#E1DFD5', '#362B57'),
  ...freshPair([FreshVariantId.TealGreen, FreshVariantId.GreenTeal], '#A8DEEA', '#006342'),
]

/**
 * A tuple rather than an array, so that TypeScript accepts it when spread into the two colour
 * parameters.
 */
type Stops = [from: string, to: string]

/**
 * The same two stops colour the text and its preview, so the swatch can't drift from the result.
 * The ground of the dark preview repeats `darkBackgroundColor`, and the two should change
 * together.
 */
const modern = (id: ModernVariantId, light: Stops, dark: Stops): Variant => ({
  id,
  textColor: gradient(...light, 45),
  backgroundColor: '#ffffff',
  secondaryTextColor: '#616C77',
  previewColor: '#FFFFFF',
  previewImageUrl: linesPreview('#ffffff', ...light),
  darkTextColor: gradient(...dark, 45),
  darkBackgroundColor: '#10161D',
  darkSecondaryTextColor: '#A3ACB7',
  darkPreviewImageUrl: linesPreview('#10161D', ...dark),
})

function glowing(id: GradientVariantId): Variant {
  // The id decides the text's colours: "blue-dark" gets white text, "blue" a deep purple. These
  // variants have no twins, so the choice holds in both modes. A new dark gradient needs the
  // suffix to be readable.
  const isDark = id.endsWith('-dark')
  return {
    id,
    textColor: isDark ? '#ffffff' : '#1F0C41',
    backgroundColor: isDark ? '#000000' : '#ffffff',
    secondaryTextColor: isDark ? 'rgba(255,255,255,0.7)' : 'rgba(31,12,65,0.7)',
    previewColor: '#FFFFFF',
    previewImageUrl: previewImageUrls[id],
    backgroundImageUrl: backgroundImageUrls[id],
  }
}

/**
 * Title and author take the text's own colour, without the fainter tone of other themes. The
 * overrides name a font for two of the font choices; further ones have no entry here.
 */
const unstyled = (id: UnstyledVariantId, text: string, ground: string): Variant => ({
  id,
  textColor: text,
  backgroundColor: ground,
  secondaryTextColor: text,
  previewColor: ground.toUpperCase(),
  fontOverrides: {
    [GlintcardFont.Serif]: 'Times New Roman',
    [GlintcardFont.SansSerif]: 'Helvetica',
  },
})

/** In the order of the carousel. */
export const GlintcardThemes: GlintcardTheme[] = [
  { id: GlintcardThemeName.Classic, hasDarkMode: true, variants: ClassicThemeVariants },
  {
    id: GlintcardThemeName.Scribble,
    hasDarkMode: true,
    variants: Object.values(ScribbleVariantId).map(scribble),
  },
  { id: GlintcardThemeName.Fresh, variants: FreshThemeVariants },
  {
    id: GlintcardThemeName.Modern,
    hasDarkMode: true,
    variants: [
      modern(ModernVariantId.OrangePink, ['#EC942B', '#A60FCC'], ['#EFAE73', '#C158DC']),
      modern(ModernVariantId.BlueRed, ['#729BFE', '#F2353C'], ['#A6C0FE', '#F68084']),
      modern(ModernVariantId.TealBlue, ['#7AC8BB', '#5C50D3'], ['#B1F4CF', '#9890E3']),
      modern(ModernVariantId.OrangePurple, ['#D87951', '#A090F2'], ['#EBBBA7', '#CFC7F8']),
    ],
  },
  { id: GlintcardThemeName.Gradient, variants: Object.values(GradientVariantId).map(glowing) },
  {
    id: GlintcardThemeName.Unstyled,
    variants: [
      unstyled(UnstyledVariantId.White, '#000000', '#ffffff'),
      unstyled(UnstyledVariantId.Black, '#ffffff', '#000000'),
    ],
  },
]
