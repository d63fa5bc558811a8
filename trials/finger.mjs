/**
 * A finger that does anything, as nobody would who wrote a test. It says each step and what it touched; the
 * same seed takes the same way while the app shows the same.
 *
 *   npm run finger -- --seed 7 --steps 300
 *
 * APP_FOLDER names a build of the browser app that is ready, to be walked through in place of a new one.
 */
import { parseArgs } from 'node:util'
import { getChromium } from '../scripts/chromium.mjs'
import { fail, root } from '../scripts/workspace.mjs'
import { bundleProgram } from './bundle.mjs'
import { prepareWebApp } from './webApp.mjs'

const { values } = parseArgs({
  options: {
    seed: { type: 'string', default: String(Date.now() % 1_000_000) },
    steps: { type: 'string', default: '300' },
  },
})
const [seed, steps] = [Number(values.seed), Number(values.steps)]
if (![seed, steps].every(Number.isInteger)) fail('--seed and --steps take whole numbers.')

const folder = `${root}/.build/finger`
process.env.APP_FOLDER = await prepareWebApp(`${folder}/web`)
process.env.CHROMIUM_PATH = await getChromium()
await bundleProgram('trials/finger/walk.ts', `${folder}/walk.mjs`)
const { walk } = await import(`${folder}/walk.mjs`)

const faults = await walk({ seed, steps, pictureFolder: folder })
console.log(`Seed ${seed}: ${steps} steps, ${faults.length} faults`)
for (const fault of faults) console.log(`  ${fault}`)
process.exit(faults.length === 0 ? 0 : 1)
