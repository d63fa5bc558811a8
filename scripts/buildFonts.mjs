/**
 * Lays out the font files that the app carries. A font gets in with its package and a row here.
 *
 * `public/fonts` is served to browsers and copied into the phone's app: the reading page loads its fonts
 * from there under these names. A package splits a font by scripts: the name itself holds the Latin
 * letters, `cyrillic-NAME` and the like the others (`#/foundations/layout/fontSubsets` has their ranges).
 *
 * `assets/fonts` holds what the phone's own texts use; the name of a file is that of the font.
 */
import { copyFileSync, existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { root } from './workspace.mjs'

const SUBSETS = ['latin-ext', 'cyrillic', 'greek', 'vietnamese']

const variable = (name, axes) => (subset, style) =>
  `@fontsource-variable/${name}/files/${name}-${subset}-${axes}-${style}.woff2`
const single = (name, weight) => (subset, style) =>
  `@fontsource/${name}/files/${name}-${subset}-${weight}-${style}.woff2`

/** One file for all scripts, with small capitals and old-style figures: the reader's own fonts. */
const whole = (file) => (subset) => (subset === 'latin' ? file : undefined)

const literata = variable('literata', 'opsz')
const piazzolla = variable('piazzolla', 'opsz')
const sourceSerif = variable('source-serif-4', 'opsz')
const sourceSans = variable('source-sans-3', 'wght')
const publicSans = variable('public-sans', 'wght')
const inter = variable('inter', 'wght')
const plexSans = variable('ibm-plex-sans', 'wght')
const robotoMono = variable('roboto-mono', 'wght')
const atkinson = single('atkinson-hyperlegible', 400)
const openDyslexic = single('opendyslexic', 400)

const PAGE_FONTS = [
  ['Literata[opsz,wght].woff2', literata, 'normal'],
  ['Literata-Italic[opsz,wght].woff2', literata, 'italic'],
  ['Piazzolla[opsz,wght].woff2', piazzolla, 'normal'],
  ['Piazzolla-Italic[opsz,wght].woff2', piazzolla, 'italic'],
  ...['Roman', 'Italic'].map((style) => {
    const name = `SourceSerif4Variable-${style}.ttf.woff2`
    return [name, whole(`source-serif/WOFF2/VAR/${name}`)]
  }),
  ['SourceSans3VF-Roman.ttf.woff2', whole('source-sans/WOFF2/VF/SourceSans3VF-Upright.ttf.woff2')],
  ['SourceSans3VF-Italic.ttf.woff2', whole('source-sans/WOFF2/VF/SourceSans3VF-Italic.ttf.woff2')],
  ['PublicSans-Regular[wght].ttf', publicSans, 'normal'],
  ['PublicSans-Italic[wght].ttf', publicSans, 'italic'],
  ['Inter-roman.var.woff2', inter, 'normal'],
  ['Inter-italic.var.woff2', inter, 'italic'],
  ['IBMPlexSansVar-Roman.woff2', plexSans, 'normal'],
  ['IBMPlexSansVar-Italic.woff2', plexSans, 'italic'],
  ['RobotoMono-Regular.woff2', robotoMono, 'normal'],
  ['Atkinson-Hyperlegible-Regular-102a.woff2', atkinson, 'normal'],
  ['Atkinson-Hyperlegible-Italic-102a.woff2', atkinson, 'italic'],
  ['Atkinson-Hyperlegible-Bold-102a.woff2', single('atkinson-hyperlegible', 700), 'normal'],
  ['Atkinson-Hyperlegible-BoldItalic-102a.woff2', single('atkinson-hyperlegible', 700), 'italic'],
  ['OpenDyslexic-Regular.woff2', openDyslexic, 'normal'],
  ['OpenDyslexic-Italic.woff2', openDyslexic, 'italic'],
  ['OpenDyslexic-Bold.woff2', single('opendyslexic', 700), 'normal'],
  ['OpenDyslexic-Bold-Italic.woff2', single('opendyslexic', 700), 'italic'],
]

const PHONE_FONTS = {
  'Literata-Regular': literata,
  'Piazzolla-Regular': piazzolla,
  'SourceSerif4Roman-DisplayRegular': sourceSerif,
  'SourceSans3-Regular': sourceSans,
  'PublicSansRoman-Regular': publicSans,
  'Inter-Regular': inter,
  'IBMPlexSans-Regular': plexSans,
  'RobotoMono-Regular': robotoMono,
  'AtkinsonHyperlegible-Regular': atkinson,
  'OpenDyslexic-Regular': openDyslexic,
}

export async function buildFonts() {
  layOutPageFonts(`${root}/public/fonts`)
  await unpackPhoneFonts(`${root}/assets/fonts`)
}

function layOutPageFonts(folder) {
  mkdirSync(folder, { recursive: true })
  for (const [name, getFile, style] of PAGE_FONTS) {
    copyOnce(getFile('latin', style), `${folder}/${name}`)
    for (const subset of SUBSETS) {
      const file = getFile(subset, style)
      // Few fonts know all scripts.
      if (file && existsSync(`${root}/node_modules/${file}`)) {
        copyOnce(file, `${folder}/${subset}-${name}`)
      }
    }
  }
}

function copyOnce(file, target) {
  const source = `${root}/node_modules/${file}`
  const isThere = existsSync(target) && statSync(target).size === statSync(source).size
  if (!isThere) copyFileSync(source, target)
}

/** Android draws its texts with unpacked fonts only. */
async function unpackPhoneFonts(folder) {
  mkdirSync(folder, { recursive: true })
  for (const [name, getFile] of Object.entries(PHONE_FONTS)) {
    const target = `${folder}/${name}.ttf`
    if (!existsSync(target)) {
      const { default: woff2 } = await import('wawoff2')
      const packed = readFileSync(`${root}/node_modules/${getFile('latin', 'normal')}`)
      writeFileSync(target, await woff2.decompress(packed))
    }
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  await buildFonts()
}
