/*
 * Provides small landscape drawings to show in place of a missing cover. The shapes in PICTURES
 * are joined with a palette for each theme into ready components when the module loads, and
 * useFallbackCover picks one of them at random for the current theme. Since the components are
 * made once and not while rendering, React keeps them mounted from one render to the next.
 */
import { type ComponentType, useMemo } from 'react'
import Svg, { Path, Rect } from 'react-native-svg'
import { DisplayTheme } from '#/foundations/screenEnums'
import { type ThemeType, useThemeType } from '#/ui/theming'

/** What stands in for a cover that a document doesn't have. */
export type FallbackCover = ComponentType

interface Palette {
  ground: string
  far: string
  near: string
  accent: string
}

/**
 * The paths are written for a square of this size. The viewBox scales them to whatever box the
 * picture is put in.
 */
const SIZE = 96

/**
 * Shapes are painted in the order listed, so the near land covers the far land, and both can cover
 * the accent. The ground is left out because it fills the whole square first.
 */
type Shape = [color: Exclude<keyof Palette, 'ground'>, path: string]

/** Landscapes in few shapes: hills, dunes, sea and mountains. */
const PICTURES: Shape[][] = [
  [
    ['accent', 'M58 30a11 11 0 1 0 22 0a11 11 0 1 0-22 0z'],
    ['far', 'M0 66C18 46 34 46 52 60s30 12 44 0v36H0z'],
    ['near', 'M0 82c22-14 40-12 58-2s28 8 38 2v14H0z'],
  ],
  [
    ['accent', 'M14 26a9 9 0 1 0 18 0a9 9 0 1 0-18 0z'],
    ['far', 'M0 74C30 70 46 38 66 34c12-2 20 8 30 20v42H0z'],
    ['near', 'M0 90c34 0 44-26 62-30 12-2 22 6 34 14v22H0z'],
  ],
  [
    ['accent', 'M34 58a14 14 0 0 1 28 0z'],
    ['far', 'M0 58h96v38H0z'],
    ['near', 'M0 74c12-6 20-6 32 0s20 6 32 0 20-6 32 0v22H0z'],
  ],
  [
    ['accent', 'M66 22a8 8 0 1 0 16 0a8 8 0 1 0-16 0z'],
    ['far', 'M0 72l30-36 22 26 14-14 30 28v20H0z'],
    ['near', 'M0 88l22-18 26 16 22-10 26 14v6H0z'],
  ],
]

const LIGHT_PALETTES: Palette[] = [
  { ground: '#E4E8FB', far: '#B9C2F3', near: '#8D86E4', accent: '#FBC56D' },
  { ground: '#FBEBDD', far: '#F3C7A0', near: '#E2986B', accent: '#E2685A' },
  { ground: '#DDF1F3', far: '#9AD3D9', near: '#57A9B8', accent: '#FBC56D' },
  { ground: '#E6F1E4', far: '#AFD2AE', near: '#6FA682', accent: '#F3D27A' },
]

const DARK_PALETTES: Palette[] = [
  { ground: '#1D2038', far: '#343A68', near: '#5749CF', accent: '#C99A4B' },
  { ground: '#2C1F1B', far: '#5B3A2B', near: '#94573A', accent: '#C4574B' },
  { ground: '#14272C', far: '#23505B', near: '#327C8C', accent: '#C99A4B' },
  { ground: '#18261E', far: '#2C4C3B', near: '#417257', accent: '#BFA24F' },
]

/**
 * Pairs pictures and palettes by position, so a new picture needs a palette at the same index in
 * both lists. The colour name is the key of a shape, so a picture may use each name only once.
 */
const makeCovers = (palettes: Palette[]): FallbackCover[] =>
  PICTURES.map((shapes, index) => {
    const palette = palettes[index]!
    return () => (
      <Svg width="100%" height="100%" viewBox={`0 0 ${SIZE} ${SIZE}`}>
        <Rect width={SIZE} height={SIZE} fill={palette.ground} />
        {shapes.map(([color, path]) => (
          <Path key={color} d={path} fill={palette[color]} />
        ))}
      </Svg>
    )
  })

const FALLBACK_COVERS: Record<ThemeType, FallbackCover[]> = {
  [DisplayTheme.Default]: makeCovers(LIGHT_PALETTES),
  [DisplayTheme.Dark]: makeCovers(DARK_PALETTES),
}

/**
 * Math.random stays below 1, so the index stays within the list: with four items, 0.8 gives 3.2
 * and so index 3. An empty list would give undefined in spite of the type.
 */
export const getRandomItem = <T,>(items: readonly T[]): T =>
  items[Math.floor(Math.random() * items.length)]!

/** Another one only with another theme. */
export function useFallbackCover(): FallbackCover {
  const themeType = useThemeType()
  // Without the memo each render would pick again, and the cover would change before the reader's
  // eyes.
  return useMemo(() => getRandomItem(FALLBACK_COVERS[themeType]), [themeType])
}
