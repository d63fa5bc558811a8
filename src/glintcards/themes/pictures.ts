/*
 * Makes SVG backgrounds and previews for the scribble and gradient variants, and line previews for
 * the others. The exported tables hold functions rather than strings, so a drawing is made when
 * its entry is called. A background takes the height it should fill; a preview takes nothing and
 * is square. Scribbles have light and dark tables, while gradients have separate ids for their
 * dark forms.
 */
import { mapValues } from 'lodash-es'
import { CANVAS_WIDTH as WIDTH } from '#/glintcards/canvas/constants'
import { type Inks, SCRIBBLES } from '#/glintcards/themes/scribbles'
import type { Background, Preview } from '#/glintcards/themes/themeTypes'
import type { GradientVariantId, ScribbleVariantId } from '#/store/settings/glintcardEnums'

/** Backgrounds and previews are vectors, drawn when they are wanted and in the shape that is wanted. */

const svg = ([x, y, width, height]: number[], ground: string, marks: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${x} ${y} ${width} ${height}" width="${width}" height="${height}"><rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${ground}"/>${marks}</svg>`

type Mode = 'light' | 'dark'

const SCRIBBLE_INKS: Record<ScribbleVariantId, Record<Mode, Inks>> = {
  brush: { light: ['#FFB09C', '#FFD978'], dark: ['#A8483F', '#9C7422'] },
  circles: { light: ['#7FA8F8', '#F9A3C3'], dark: ['#5B82DB', '#C2628B'] },
  arrows: { light: ['#FF8A5C', '#45C2A8'], dark: ['#E07A4F', '#3BAA93'] },
  waves: { light: ['#74C7EC', '#B7A6F5'], dark: ['#3D93BD', '#7F6BCF'] },
}
const PAPER = { light: '#FFFDF9', dark: '#12171E' }

/** The part of a square picture that tells most, as left, top and size. */
const SCRIBBLE_DETAILS: Record<ScribbleVariantId, [number, number, number]> = {
  brush: [350, 360, 140],
  circles: [350, 375, 125],
  arrows: [375, 400, 100],
  waves: [410, 420, 80],
}

/**
 * Builds a table with the same keys as `ids`, whose values are ignored. lodash types the key as a
 * string, hence the cast.
 */
const forEachId = <Id extends string, Picture>(
  ids: Record<Id, unknown>,
  make: (id: Id) => Picture,
) => mapValues(ids, (_, id) => make(id as Id))

/**
 * `height` decides where the marks lie, and `part` which section of the drawing is seen. By
 * default that is the whole of it.
 */
const scribble = (
  id: ScribbleVariantId,
  mode: Mode,
  height: number,
  part = [0, 0, WIDTH, height],
) => svg(part, PAPER[mode], SCRIBBLES[id](height, SCRIBBLE_INKS[id][mode]))

const scribbleBackgrounds = (mode: Mode) =>
  forEachId(
    SCRIBBLES,
    (id): Background =>
      (height) =>
        scribble(id, mode, height),
  )

const scribblePreviews = (mode: Mode) =>
  forEachId(
    SCRIBBLES,
    (id): Preview =>
      () => {
        const [x, y, size] = SCRIBBLE_DETAILS[id]
        // Draws the full square but looks at one detail through the view box: for circles, [350,
        // 375, 125] gives "350 375 125 125".
        return scribble(id, mode, WIDTH, [x, y, size, size])
      },
  )

/** The ground, and the lights that shine on it from three sides. */
const GLOWS: Record<GradientVariantId, [string, string, string, string]> = {
  pink: ['#FDE7F1', '#FFB3D4', '#D5BFFF', '#FFD6BE'],
  blue: ['#E4F1FF', '#A3CEFF', '#B4F2E4', '#CFC6FF'],
  yellow: ['#FFF8DC', '#FFE17D', '#D3F0B0', '#FFD0A6'],
  peach: ['#FFEDE1', '#FFBB98', '#FFB5C0', '#FFE7A6'],
  'blue-dark': ['#070F2E', '#1D4FD0', '#0A7488', '#35208A'],
  'orange-dark': ['#210D06', '#C24E0C', '#8A1F3A', '#80560A'],
  'purple-dark': ['#130828', '#6C2BD0', '#A21F7C', '#1F2E8E'],
  'red-dark': ['#1E060C', '#BA1730', '#63156A', '#8E3012'],
}
/**
 * Positions and reach are shares of the filled rectangle, so the lights stretch with the picture's
 * height. Their order is that of the three colours behind the ground in `GLOWS`.
 */
const LIGHTS = [
  { x: 0.95, y: 0.02, reach: 0.95 },
  { x: 0.02, y: 1, reach: 0.9 },
  { x: 1, y: 1, reach: 0.62 },
]

function glow(id: GradientVariantId, height: number): string {
  const [ground, ...colors] = GLOWS[id]
  const lights = LIGHTS.map(({ x, y, reach }, index) => {
    // Names are shared by all drawings on a web page.
    const name = `glow-${id}-${index}`
    // Five stops at 0, 0.25, 0.5, 0.75 and 1 fade the colour to nothing, so a light has no visible
    // rim.
    const stops = [1, 0.82, 0.46, 0.14, 0].map(
      (opacity, stop) =>
        `<stop offset="${stop / 4}" stop-color="${colors[index]}" stop-opacity="${opacity}"/>`,
    )
    return `<defs><radialGradient id="${name}" cx="${x}" cy="${y}" r="${reach}">${stops.join('')}</radialGradient></defs><rect width="${WIDTH}" height="${height}" fill="url(#${name})"/>`
  })
  return svg([0, 0, WIDTH, height], ground, lights.join(''))
}

/**
 * Both groups share one table, so their ids must differ: with the same id, the gradient would
 * replace the scribble.
 */
export const backgroundImageUrls = {
  ...scribbleBackgrounds('light'),
  ...forEachId(
    GLOWS,
    (id): Background =>
      (height) =>
        glow(id, height),
  ),
}
export const darkBackgroundImageUrls = scribbleBackgrounds('dark')
/**
 * Gradients are drawn whole for a preview, as a square with the canvas width for its height.
 */
export const previewImageUrls = {
  ...scribblePreviews('light'),
  ...forEachId(
    GLOWS,
    (id): Preview =>
      () =>
        glow(id, WIDTH),
  ),
}
export const darkPreviewImageUrls = scribblePreviews('dark')

/** For variants that are all colour: three lines of text. */
export const linesPreview =
  (ground: string, from: string, to = from): Preview =>
  () => {
    // The "#" has to go, as the name is used inside `url(#…)`: "#EC942B" and "#A60FCC" give
    // "lines-EC942B-A60FCC". Colours must therefore be in hex form. The ground can be left out,
    // since drawings with the same two colours define the same gradient.
    const name = `lines-${from.slice(1)}-${to.slice(1)}`
    return svg(
      [0, 0, 32, 32],
      ground,
      `<defs><linearGradient id="${name}" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient></defs><path d="M6 7.5h20v4H6zM6 14h20v4H6zM6 20.5h12v4H6z" fill="url(#${name})"/>`,
    )
  }
