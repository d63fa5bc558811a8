/**
 * The PDF view's page and its engine. They lie beside the app's bundle, and are read when the first
 * PDF is opened.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { readPdfDrawing, readPdfEngine } from './readPdfEngine.mjs'
import { root } from './workspace.mjs'

const LIBRARY = 'node_modules/pdfjs-dist'
const DATA_FOLDERS = ['cmaps', 'standard_fonts', 'wasm']

/** No host at all. The app's messages arrive as scripts, and the decoders are WebAssembly. */
const POLICY =
  "default-src 'none'; script-src 'unsafe-inline' 'unsafe-eval'; worker-src blob:; " +
  "style-src 'unsafe-inline'; img-src blob: data:; font-src data:; base-uri 'none'; form-action 'none'"

const engine = {
  name: 'engine',
  setup({ onLoad }) {
    onLoad({ filter: /pdf\.worker\.mjs$/ }, () => ({ contents: readPdfEngine() }))
    onLoad({ filter: /legacy\/build\/pdf\.mjs$/ }, () => ({ contents: readPdfDrawing() }))
  },
}

/** `bundle` gives the text of an entry, with further options of the bundler. */
export async function buildPdfFrame(bundle) {
  const common = {
    logOverride: { 'empty-import-meta': 'silent' },
    external: ['node:*'],
    // One other character, and browsers keep two bytes for each of the million.
    charset: 'ascii',
    plugins: [engine],
  }
  const worker = await bundle(`${LIBRARY}/legacy/build/pdf.worker.mjs`, common)
  const { bytes, places } = joinFiles([['worker.js', Buffer.from(worker)], ...readDataFiles()])
  const scriptOptions = { ...common, define: { ENGINE_FILES: JSON.stringify(places) } }
  const [firstScript, script, styles] = await Promise.all([
    bundle('src/pdf-frame/startEngine.ts', scriptOptions),
    bundle('src/pdf-frame/main.ts', scriptOptions),
    // The library's pictures belong to its editors.
    bundle('src/pdf-frame/page.css', {
      loader: { '.svg': 'empty', '.gif': 'empty' },
      charset: 'ascii',
    }),
  ])

  const folder = `${root}/public/pdf`
  mkdirSync(folder, { recursive: true })
  writeFileSync(`${folder}/engine.bin`, bytes)
  // Not ".html": opened by its address, it would run with the app's origin.
  writeFileSync(
    `${folder}/page.txt`,
    `<!doctype html><html><head><meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${POLICY}">
<meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1, user-scalable=no">
<style>${styles}</style></head>
<body><div id="pages" tabindex="0"><div class="pdfViewer"></div></div>
<script>${firstScript}</script><script>${script}</script></body></html>`,
  )
}

/** With their licences; without the decoder for browsers that have no WebAssembly. */
const readDataFiles = () =>
  DATA_FOLDERS.flatMap((folder) =>
    readdirSync(`${root}/${LIBRARY}/${folder}`)
      .filter((name) => !name.endsWith('.js'))
      .map((name) => [`${folder}/${name}`, readFileSync(`${root}/${LIBRARY}/${folder}/${name}`)]),
  )

/** One file, so that a browser that has opened one PDF has all that any other may need. */
function joinFiles(files) {
  const places = {}
  let end = 0
  for (const [name, { length }] of files) {
    places[name] = [end, end + length]
    end += length
  }
  return { bytes: Buffer.concat(files.map(([, bytes]) => bytes)), places }
}
