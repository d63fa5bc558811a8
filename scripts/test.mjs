import { rmSync } from 'node:fs'
import { exportApp, sameOrigin } from './buildApp.mjs'
import { buildParts } from './buildParts.mjs'
import { getChromium } from './chromium.mjs'
import { installPackages, root, run } from './workspace.mjs'

const bin = (name) => `${root}/node_modules/.bin/${name}`
const tool = (name, ...args) => run(bin(name), args, { isQuiet: true })

await installPackages()
rmSync(`${root}/dist`, { recursive: true, force: true })
await buildParts()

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

const whenChromium = getChromium()
// Who needs it hears of a failure.
whenChromium.catch(() => {})

const testWholeApp = async (...args) =>
  run(
    bin('vitest'),
    ['run', '--silent=passed-only', '--config', 'tests/vitest.config.mts', ...args],
    { isQuiet: true, env: { CHROMIUM_PATH: await whenChromium } },
  )

async function testInBrowser() {
  const app = await exportApp('web', { isQuiet: true, env: sameOrigin })
  return app.isOk ? testWholeApp('--exclude', 'tests/phone/**') : app
}

async function testOnPhone() {
  // The made-up phone reads plain JavaScript only. Previews log the errors that releases keep quiet.
  const env = { EXPO_PUBLIC_DEPLOY_PREVIEW_BRANCH: 'test' }
  const app = await exportApp('android', { isQuiet: true, env }, '--no-bytecode', '--no-minify')
  return app.isOk ? testWholeApp('tests/phone/') : app
}

await Promise.all([
  step('Types', () => tool('tsc', '--noEmit')),
  step('Format and lint', () => tool('biome', 'ci', '--colors=off', '--error-on-warnings')),
  step('Import rules', () => run('node', ['scripts/importRules.mjs'], { isQuiet: true })),
  step('Unit tests', () => tool('vitest', 'run', '--silent=passed-only')),
  step('Endurance, in short', () =>
    run('node', ['trials/endurance.mjs', '--seed', '1', '--operations', '60', '--kills', '5'], {
      isQuiet: true,
    }),
  ),
  step('Browser tests', testInBrowser),
  step('Android app on a made-up phone', testOnPhone),
])

const failed = results.filter((isOk) => !isOk).length
console.log(`\n${results.length - failed} passed, ${failed} failed`)
process.exit(failed === 0 && results.length > 0 ? 0 : 1)
