/** Draws the launcher icons and the pictures of the settings into `assets`. Run it after a change here. */
import { chromium } from 'playwright-core'
import appIcons from './androidPlugins/appIcons.cjs'
import { getChromium } from './chromium.mjs'
import { root } from './workspace.mjs'

const CANOPY =
  'M144 532A369 349 0 0 1 881 532Q801 445 737 522Q645 425 614 512H410Q380 425 287 522Q222 445 144 532Z'
/**
 * Two panels, left and right, that meet at the top in 512 183. Their lower edges follow the
 * canopy's own curves, from 287 to 410 and from 614 to 737, so they must change together with
 * `CANOPY`.
 */
const PANELS =
  'M512 183Q300 270 287 522Q380 425 410 512Q415 300 512 183Q609 300 614 512Q645 425 737 522Q724 270 512 183Z'

/** On a square of 1024. */
const umbrella = (canopy, handle, panels = 'none') => `
  <path d="M512 144v42M512 500v278a82 82 0 0 0 164 0" fill="none" stroke="${handle}" stroke-width="51" stroke-linecap="round"/>
  <path d="${CANOPY}" fill="${canopy}"/><path d="${PANELS}" fill="${panels}"/>`

/** The name of each icon's previews, and its drawing; those that switch must show on both colours. */
const DRAWINGS = {
  AppIconModern: ['icon-ombrel-light', umbrella('#F7BC1E', '#868C96')],
  AppIconModernDark: ['icon-ombrel-dark', umbrella('#FFD54A', '#F5F6F8')],
  AppIconClassic: ['icon-qv-1-light', umbrella('#376EF2', '#868C96', '#9DBBFA')],
  AppIconClassicDark: ['icon-qv-1-dark', umbrella('#4F83F5', '#F5F6F8', '#DCE7FE')],
}

/**
 * Shrinks towards the middle of the square: the last step of the list applies first and brings 512
 * 512 to the origin. At a scale of 0.58 the canopy's left end moves from 144 to about 299.
 */
const shrunk = (drawing, scale) =>
  `<g transform="translate(512 512) scale(${scale}) translate(-512 -512)">${drawing}</g>`

/**
 * Made for a picture of 100 by 104: the tile of 72 leaves 14 at each side and 16 above and below.
 * The inner svg maps the 1024 of the drawing onto it.
 */
const preview = (drawing, color) => `
  <rect x="14" y="16" width="72" height="72" rx="17" fill="${color}" stroke="#8888" stroke-width=".5"/>
  <svg x="14" y="16" width="72" height="72" viewBox="0 0 1024 1024">${shrunk(drawing, 0.85)}</svg>`

/**
 * The keys are also folder names, parts of file names, and the fields of an icon that hold its
 * ground colour.
 */
const THEMES = {
  light: {
    screen: '#FFFFFF',
    frame: '#C4CAD1',
    line: '#DFE3E8',
    title: '#3A4551',
    accent: '#376EF2',
  },
  dark: {
    screen: '#1B232C',
    frame: '#46525F',
    line: '#36414D',
    title: '#C9D0D8',
    accent: '#739DF5',
  },
}

/** One document is put into the archive, and the next one is there. */
function autoAdvance({ screen, frame, line, title, accent }) {
  const bar = (y, width, height, color) =>
    `<rect x="14" y="${y}" width="${width}" height="${height}" rx="${height / 2}" fill="${color}"/>`
  // Drawn in its own space of 120 by 224. The six bars end at 173, above the line at 188. `menu`
  // fills the middle place at 60 205, between two fixed dots.
  const phone = (x, sky, hill, menu) => `
    <g transform="translate(${x} 8)">
      <rect width="120" height="224" rx="18" fill="${screen}" stroke="${frame}" stroke-width="2"/>
      ${bar(22, 84, 7, title)}${bar(34, 56, 7, title)}
      <rect x="14" y="52" width="92" height="50" rx="6" fill="${sky}"/>
      <circle cx="86" cy="66" r="6" fill="#fff" opacity=".85"/>
      <path d="M14 92 40 68l20 19 11-9 35 18a6 6 0 0 1-6 6H20a6 6 0 0 1-6-6z" fill="${hill}"/>
      ${[92, 86, 92, 78, 92, 48].map((width, row) => bar(114 + row * 11, width, 4, line)).join('')}
      <path d="M1 188h118" stroke="${line}"/>
      <circle cx="26" cy="205" r="5" fill="${line}"/><circle cx="94" cy="205" r="5" fill="${line}"/>
      ${menu}
    </g>`
  const archiving = `
    <circle cx="60" cy="205" r="22" fill="${accent}" opacity=".2"/><circle cx="60" cy="205" r="15" fill="${accent}"/>
    <path d="M53 199.5h14v3.5H53zM54.5 203v7.5h11V203M58.5 206h3" fill="none" stroke="#fff" stroke-width="1.5" stroke-linejoin="round" stroke-linecap="round"/>`
  // The phones cover 24 to 144 and 216 to 336 of the width of 360, and the arrow between them is
  // centred on 180.
  return `
    ${phone(24, '#FFD98A', '#E8963A', archiving)}
    <path d="M162 120h36M188 110l10 10-10 10" fill="none" stroke="${accent}" stroke-width="3" stroke-linecap="round" stroke-linejoin="round"/>
    ${phone(216, '#A9DDE2', '#2F9AA6', `<circle cx="60" cy="205" r="5" fill="${line}"/>`)}`
}

const browser = await chromium.launch({ executablePath: await getChromium() })
const page = await browser.newPage()

/**
 * The svg has no size of its own and fills the width of the window, so `scale` sets the dots of
 * the file: 100 by 104 at 3 gives 300 by 312. All pictures share one page, so each call must be
 * awaited before the next.
 */
async function draw(path, [width, height], scale, content) {
  await page.setViewportSize({ width: width * scale, height: height * scale })
  await page.setContent(
    `<body style="margin:0"><svg style="display:block" viewBox="0 0 ${width} ${height}">${content}</svg>`,
  )
  await page.screenshot({ path: `${root}/assets/${path}.png`, omitBackground: true })
}

for (const icon of appIcons.ICONS) {
  // An icon without an entry in `DRAWINGS` ends the script here, as undefined can't be taken
  // apart.
  const [file, drawing] = DRAWINGS[icon.name]
  // A launcher shows only the middle two thirds.
  await draw(`icons/launcher/${icon.name}`, [1024, 1024], 0.5, shrunk(drawing, 0.58))
  for (const theme of Object.keys(THEMES)) {
    await draw(`icons/${theme}/${file}`, [100, 104], 3, preview(drawing, icon[theme]))
  }
}
for (const [theme, colors] of Object.entries(THEMES)) {
  await draw(`settings/auto-advance-${theme}`, [360, 240], 3, autoAdvance(colors))
}
// An open browser would keep this process from ending.
await browser.close()
