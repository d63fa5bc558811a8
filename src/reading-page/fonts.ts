import { FONT_SUBSETS } from '#/foundations/layout/fontSubsets'
import { Font } from '#/foundations/screenEnums'

/** The fonts that the app brings along, as the reading page loads them. */

type Subset = 'latin-ext-' | 'cyrillic-' | 'greek-' | 'vietnamese-'

interface FontFiles {
  faces: { style: 'normal' | 'italic'; weight: string; file: string }[]
  /** `Regular` and `Italic`, or one name for all faces. */
  instance?: (style: string) => string
  sizeAdjust?: string
  /** An empty local font stands before the file. */
  hasLocalSource?: boolean
  /** Scripts that have files of their own. */
  subsets: Subset[]
}

const ALL_SUBSETS: Subset[] = ['latin-ext-', 'cyrillic-', 'greek-', 'vietnamese-']

function variableFont(weight: string, roman: string, italic: string, subsets: Subset[]): FontFiles {
  return {
    faces: [
      { style: 'normal', weight, file: roman },
      { style: 'italic', weight, file: italic },
    ],
    instance: (style) => (style === 'italic' ? 'Italic' : 'Regular'),
    subsets,
  }
}

const fourFaces = (
  files: [regular: string, italic: string, bold: string, boldItalic: string],
): FontFiles['faces'] => [
  { style: 'normal', weight: '400', file: files[0] },
  { style: 'italic', weight: '400', file: files[1] },
  { style: 'normal', weight: '700', file: files[2] },
  { style: 'italic', weight: '700', file: files[3] },
]

const FONT_FILES: Partial<Record<Font, FontFiles>> = {
  [Font.Literata]: variableFont(
    '400 700',
    'Literata[opsz,wght].woff2',
    'Literata-Italic[opsz,wght].woff2',
    ALL_SUBSETS,
  ),
  [Font.Piazzolla]: variableFont(
    '100 900',
    'Piazzolla[opsz,wght].woff2',
    'Piazzolla-Italic[opsz,wght].woff2',
    ALL_SUBSETS,
  ),
  [Font.SourceSerif]: variableFont(
    '100 900',
    'SourceSerif4Variable-Roman.ttf.woff2',
    'SourceSerif4Variable-Italic.ttf.woff2',
    [],
  ),
  [Font.AtkinsonHyperlegible]: {
    faces: fourFaces([
      'Atkinson-Hyperlegible-Regular-102a.woff2',
      'Atkinson-Hyperlegible-Italic-102a.woff2',
      'Atkinson-Hyperlegible-Bold-102a.woff2',
      'Atkinson-Hyperlegible-BoldItalic-102a.woff2',
    ]),
    instance: () => 'Regular',
    subsets: ['latin-ext-'],
  },
  [Font.Inter]: variableFont(
    '100 900',
    'Inter-roman.var.woff2?v=3.19',
    'Inter-italic.var.woff2?v=3.19',
    ALL_SUBSETS,
  ),
  [Font.IBMPlexSans]: variableFont(
    '100 900',
    'IBMPlexSansVar-Roman.woff2',
    'IBMPlexSansVar-Italic.woff2',
    ALL_SUBSETS,
  ),
  [Font.PublicSans]: {
    ...variableFont('400 900', 'PublicSans-Regular[wght].ttf', 'PublicSans-Italic[wght].ttf', [
      'latin-ext-',
      'vietnamese-',
    ]),
    sizeAdjust: '103%',
  },
  [Font.SourceSans]: variableFont(
    '100 900',
    'SourceSans3VF-Roman.ttf.woff2',
    'SourceSans3VF-Italic.ttf.woff2',
    [],
  ),
  [Font.OpenDyslexic]: {
    faces: fourFaces([
      'OpenDyslexic-Regular.woff2',
      'OpenDyslexic-Italic.woff2',
      'OpenDyslexic-Bold.woff2',
      'OpenDyslexic-Bold-Italic.woff2',
    ]),
    hasLocalSource: true,
    subsets: [],
  },
}

const CODE_FONT: FontFiles = {
  faces: [{ style: 'normal', weight: '100 700', file: 'RobotoMono-Regular.woff2' }],
  subsets: ALL_SUBSETS,
}

/** The phone reads its fonts from the app's package, a browser from the server of the app. */
function getFileUri(file: string, platformOS: string): string {
  switch (platformOS) {
    case 'ios':
      return file
    case 'web':
      return `/fonts/${encodeURI(file)}`
    default:
      return `file:///android_asset/fonts/${file}`
  }
}

export function generateAssetFontCss({
  fontName,
  cssFontName,
  platformOS,
}: {
  fontName: Font | '' | null | undefined
  /** A font-family list; its first family is the one that the files are declared for. */
  cssFontName: string
  platformOS: string
}): { styleContent: string; links: string[] } {
  const font = fontName ? FONT_FILES[fontName] : undefined
  const family = cssFontName.split(',')[0]!
  return {
    styleContent: `${font ? getFontFaces(font, family, platformOS) : ''}
      :root { --reading-editable-font-family: ${cssFontName}; }`,
    links: (font?.faces ?? []).map(
      ({ file }) =>
        `<link rel="preload" href="${getFileUri(file, platformOS)}" as="font" type="font/woff2" crossorigin>`,
    ),
  }
}

/**
 * For code, and for what belongs to the app rather than to the text; a phone has a font of its own for
 * that. A page loads only the ones that it uses.
 */
export const getFurtherFontFaces = (platformOS: string): string =>
  getFontFaces(CODE_FONT, "'Roboto Mono VF'", platformOS) +
  (platformOS === 'web' ? getFontFaces(FONT_FILES[Font.Inter]!, "'Inter UI'", platformOS) : '')

function getFontFaces(font: FontFiles, family: string, platformOS: string): string {
  const { faces, hasLocalSource, instance, sizeAdjust, subsets } = font
  return faces
    .flatMap(({ style, weight, file }) => {
      const getFace = (name: string, range = '') => `
      @font-face {
        font-family: ${family};
        font-style: ${style};
        font-weight: ${weight};
        font-display: block;
        ${instance ? `font-named-instance: '${instance(style)}';` : ''}
        ${sizeAdjust ? `size-adjust: ${sizeAdjust};` : ''}
        src: ${hasLocalSource ? "local(''), " : ''}url("${getFileUri(name, platformOS)}") format("woff2");
        ${range}
      }`
      return [
        getFace(file),
        ...FONT_SUBSETS.filter(({ prefix }) => subsets.includes(prefix)).map(
          ({ prefix, unicodeRange }) =>
            getFace(`${prefix}${file}`, `unicode-range: ${unicodeRange};`),
        ),
      ]
    })
    .join('')
}
