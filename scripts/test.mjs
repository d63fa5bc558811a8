/**
 *   npm test                                  all steps, side by side
 *   npm test -- types                         one step
 *   npm test -- browser tests/lists -t swipe  some tests of `unit`, `browser` or `phone`
 */
import { rmSync } from 'node:fs'
import { exportApp, sameOrigin } from './buildApp.mjs'
import { buildParts } from './buildParts.mjs'
import { getChromium } from './chromium.mjs'
import { fail, installPackages, root, run } from './workspace.mjs'

const bin = (name) => `${root}/node_modules/.bin/${name}`
const tool = (name, ...args) => run(bin(name), args, { isQuiet: true })

// Not `dist`: the app that `npm start` serves lies there.
const folder = `${root}/.build/test`

// Those of another version may look different.
const PICTURE_FOLDER = `${folder}/pictures`
rmSync(PICTURE_FOLDER, { recursive: true, force: true })

const results = []

const lastLines = (output) => output.trim().split('\n').slice(-4).join('\n')

/** Runs one step and shows its output when it is done, so that steps side by side stay readable. */
async function step(name, work) {
  const start = performance.now()
  let result
  try {
    result = await work()
  } catch (error) {
    result = { isOk: false, output: error.message }
  }
  const seconds = ((performance.now() - start) / 1000).toFixed(0)
  console.log(`\n=== ${name}: ${result.isOk ? 'passed' : 'FAILED'} in ${seconds} s`)
  console.log(result.isOk ? lastLines(result.output) : result.output.trim())
  results.push(result.isOk)
  return result
}

const testWholeApp = (env, ...args) =>
  run(
    bin('vitest'),
    ['run', '--silent=passed-only', '--config', 'tests/vitest.config.mts', ...args],
    { isQuiet: true, env: { ...env, PICTURE_FOLDER } },
  )

async function testInBrowser(...args) {
  const [app, CHROMIUM_PATH] = await Promise.all([
    exportApp('web', `${folder}/web`, { isQuiet: true, env: sameOrigin }),
    getChromium(),
  ])
  return app.isOk ? testWholeApp({ CHROMIUM_PATH }, '--exclude', 'phone/**', ...args) : app
}

async function testOnPhone(...args) {
  // The made-up phone reads plain JavaScript only. Previews log the errors that releases keep quiet.
  const options = { isQuiet: true, env: { EXPO_PUBLIC_DEPLOY_PREVIEW_BRANCH: 'test' } }
  const plain = ['--no-bytecode', '--no-minify']
  const app = await exportApp('android', `${folder}/android`, options, ...plain)
  return app.isOk ? testWholeApp({}, '--dir', 'tests/phone', '--maxWorkers', '2', ...args) : app
}

const script = (...args) => run('node', args, { isQuiet: true })

const steps = {
  types: ['Types', () => tool('tsc', '--noEmit')],
  lint: ['Format and lint', () => tool('biome', 'ci', '--colors=off', '--error-on-warnings')],
  imports: ['Import rules', () => script('scripts/importRules.mjs')],
  calls: ['Code without a caller', () => script('scripts/uncalledCode.mjs')],
  unit: ['Unit tests', (...args) => tool('vitest', 'run', '--silent=passed-only', ...args)],
  endurance: [
    'Endurance, in short',
    () => script('trials/endurance.mjs', '--seed', '1', '--operations', '60', '--kills', '5'),
  ],
  browser: ['Browser tests', testInBrowser],
  phone: ['Android app on a made-up phone', testOnPhone],
}

const [chosen, ...args] = process.argv.slice(2)
if (chosen && !Object.hasOwn(steps, chosen)) {
  fail(`The steps are: ${Object.keys(steps).join(', ')}.`)
}

await installPackages()
await buildParts()
await Promise.all(
  (chosen ? [steps[chosen]] : Object.values(steps)).map(([name, work]) =>
    step(name, () => work(...args)),
  ),
)

const failed = results.filter((isOk) => !isOk).length
console.log(`\n${results.length - failed} passed, ${failed} failed`)
process.exit(failed === 0 && results.length > 0 ? 0 : 1)
