/** Builds what the app's bundle needs beside itself: the workers, the pages' scripts and the fonts. */
import { copyFileSync, existsSync, mkdirSync, readFileSync, watch, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { buildFonts } from './buildFonts.mjs'
import { buildPdfFrame } from './buildPdfFrame.mjs'
import { root } from './workspace.mjs'

const PAGE_SCRIPT = 'src/content-frame/main.ts'
const PAGE_STYLES = 'src/reading-page/page.css'
const PAGE_ASSETS = 'src/reading-page/pageAssets.generated.ts'
const CANVAS_SCRIPT = 'src/glintcards/canvas/main.ts'
const CANVAS_ASSETS = 'src/glintcards/canvas/canvasScript.generated.ts'

/** The page runs beside the app, not inside it: these would bring half the app along. */
const FOREIGN_TO_PAGE = [
  /node_modules\/(react|react-dom|react-native[^/]*|expo[^/]*|@expo|@react-native[^/]*|zustand|rxdb)\//,
  /^src\/(app|store|syncing|database|documents|search)\//,
  /^src\/platform\/(?!crashReporter\/|files\/base64)/,
  /^src\/ui\/(?!themes\/)/,
]

/**
 * The parts are built side by side, and the first failure rejects the whole. esbuild is loaded
 * only here, so importing this module for checkPageInputs alone doesn't need it.
 */
export async function buildParts() {
  const { build } = await import('esbuild')
  await Promise.all([
    buildDatabaseWorker(build),
    buildStreamWorker(build),
    buildPageAssets(build),
    buildCanvasScript(build),
    buildPdfFrame((entry, options) => bundleForPage(build, entry, options)),
    buildFonts(),
  ])
}

/**
 * Builds nothing until the first change. A failed build is only logged, so watching goes on after
 * a typing mistake.
 */
export function rebuildPartsOnChange() {
  let waiting
  watch(`${root}/src`, { recursive: true }, (_event, file) => {
    // The build writes generated files into src itself; without this line each one written would
    // start another build.
    if (file?.includes('.generated.')) return
    clearTimeout(waiting)
    // Changes in quick succession share one build: saves at 0, 40 and 90 ms start it once, at
    // about 190 ms.
    waiting = setTimeout(() => {
      buildParts().catch((error) => console.error(error.message))
    }, 100)
  })
}

/**
 * The worker and the wasm file keep fixed names, because buildApp.mjs looks for them under these
 * and marks the addresses afterwards.
 */
async function buildDatabaseWorker(build) {
  const folder = `${root}/public/sqlite`
  mkdirSync(folder, { recursive: true })
  copyFileSync(
    `${root}/node_modules/@sqlite.org/sqlite-wasm/dist/sqlite3.wasm`,
    `${folder}/sqlite3.wasm`,
  )
  await build({
    absWorkingDir: root,
    entryPoints: ['src/platform/sqlite/worker.ts'],
    outfile: `${folder}/worker.js`,
    bundle: true,
    minify: true,
    format: 'esm',
    target: 'es2022',
    logLevel: 'warning',
  })
}

/** A service worker serves only the folder that it lies in, so this one lies at the top. */
function buildStreamWorker(build) {
  return build({
    absWorkingDir: root,
    entryPoints: ['src/platform/audioPlayer/streamWorker.ts'],
    outfile: `${root}/public/streamWorker.js`,
    bundle: true,
    minify: true,
    logLevel: 'warning',
  })
}

async function buildPageAssets(build) {
  const [script, styles] = await Promise.all([
    bundleForPage(build, PAGE_SCRIPT),
    bundleForPage(build, PAGE_STYLES),
  ])
  writeTexts(PAGE_ASSETS, { pageScript: script, pageStyles: styles })
}

async function buildCanvasScript(build) {
  writeTexts(CANVAS_ASSETS, { canvasScript: await bundleForPage(build, CANVAS_SCRIPT) })
}

/** As a module that exports each. */
function writeTexts(file, texts) {
  const assets = `${root}/${file}`
  // JSON.stringify escapes quotes and line breaks, so any bundle becomes a valid string literal: {
  // pageStyles: 'a{}' } gives export const pageStyles: string = "a{}".
  const text = Object.entries(texts)
    .map(([name, value]) => `export const ${name}: string = ${JSON.stringify(value)}\n`)
    .join('')
  // An unchanged file must not make the bundler reload the app.
  if (!existsSync(assets) || readFileSync(assets, 'utf8') !== text) writeFileSync(assets, text)
}

/**
 * Returns the bundle as text and writes no file. A caller's define is merged into the one here,
 * while its other options come last and replace the settings of the same name.
 */
export async function bundleForPage(build, entry, { define, ...options } = {}) {
  // A missing entry gives an empty text, not an error.
  if (!existsSync(`${root}/${entry}`)) return ''
  // The values end up readable in the bundle, so only variables with the public prefix go in. Any
  // other name read from process.env is undefined there.
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
  const { outputFiles, metafile } = await build({
    absWorkingDir: root,
    entryPoints: [entry],
    bundle: true,
    minify: true,
    write: false,
    metafile: true,
    format: 'iife',
    charset: 'utf8',
    target: ['chrome90', 'safari15'],
    resolveExtensions: ['.web.ts', '.ts', '.js', '.json'],
    define: {
      'process.env': JSON.stringify({ ...Object.fromEntries(settings), IS_READING_PAGE: 'true' }),
      __DEV__: 'false',
      ...define,
    },
    logLevel: 'warning',
    ...options,
  })
  checkPageInputs(metafile.inputs)
  return outputFiles[0].text
}

/**
 * Takes the inputs of esbuild's metafile, which list the imports of each bundled file. Only the
 * step from a page file to a foreign one is reported; imports between foreign files are skipped,
 * as they merely follow from it. All such steps are gathered before it throws.
 */
export function checkPageInputs(inputs) {
  const errors = Object.entries(inputs).flatMap(([importer, { imports }]) =>
    imports
      .filter(({ path }) => FOREIGN_TO_PAGE.some((pattern) => pattern.test(path)))
      .filter(() => !FOREIGN_TO_PAGE.some((pattern) => pattern.test(importer)))
      .map(({ path }) => `  ${importer} imports ${path}`),
  )
  if (errors.length > 0) {
    throw new Error(`The reading page's script must stand alone, but:\n${errors.join('\n')}`)
  }
}

// True only when Node is started with this file, so scripts that import it decide themselves when
// to build.
if (process.argv[1] === fileURLToPath(import.meta.url)) {
  await buildParts()
}
