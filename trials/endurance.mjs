/**
 * Three clients and the local server, with everything going wrong that can. At the end all must hold the
 * same library, with every change in it that a client reported as made.
 *
 *   npm run endurance -- --seed 7 --operations 300 --kills 20
 *   npm run endurance -- --seed 1 --operations 60 --kills 0 --devices 2 --only 'read,listen'
 */
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { parseArgs } from 'node:util'
import { fail, installPackages, root } from '../scripts/workspace.mjs'
import { bundleApp, bundleProgram } from './bundle.mjs'

const { values } = parseArgs({
  options: {
    seed: { type: 'string', default: String(Date.now() % 1_000_000) },
    operations: { type: 'string', default: '10000' },
    kills: { type: 'string', default: '500' },
    devices: { type: 'string', default: '3' },
    only: { type: 'string' },
    verbose: { type: 'boolean', default: false },
  },
})
const [seed, operations, kills, devices] = ['seed', 'operations', 'kills', 'devices'].map((name) =>
  Number(values[name]),
)
if (![seed, operations, kills, devices].every(Number.isInteger)) {
  fail('--seed, --operations, --kills and --devices take whole numbers.')
}

await installPackages()
// A folder of its own: clients load their program anew after each kill, while another run may build.
mkdirSync(`${root}/.build`, { recursive: true })
const folder = mkdtempSync(`${root}/.build/endurance-`)
process.on('exit', () => rmSync(folder, { recursive: true, force: true }))
const device = 'trials/endurance/device'
await Promise.all([
  bundleApp('trials/endurance/client.ts', `${folder}/client.mjs`, {
    '#/platform/sqlite': `${device}/sqlite.ts`,
    '#/platform/networkMonitor': `${device}/networkMonitor.ts`,
  }),
  bundleProgram('trials/endurance/run.ts', `${folder}/run.mjs`),
])

const { runEndurance, sum } = await import(`${folder}/run.mjs`)
console.log(`Seed ${seed}: ${operations} operations and ${kills} kills, or a few more ...`)
const start = performance.now()
const result = await runEndurance({
  program: `${folder}/client.mjs`,
  seed,
  operations,
  kills,
  devices,
  only: values.only?.split(','),
  isVerbose: values.verbose,
})
const seconds = ((performance.now() - start) / 1000).toFixed(0)
const list = (tally) =>
  Object.entries(tally)
    .sort()
    .map(([name, count]) => `${name}: ${count}`)
    .join(', ')
console.log(`Operations: ${list(result.operations)}`)
console.log(`Faults: ${list(result.faults)}`)
console.log(
  `Seed ${seed} (course ${result.fingerprint}): ${sum(result.operations)} operations, ` +
    `${result.kills} kills, ${sum(result.faults)} faults, ${result.losses.length} losses in ${seconds} s`,
)
for (const loss of result.losses.slice(0, 50)) console.log(`  ${loss}`)
process.exit(result.losses.length === 0 ? 0 : 1)
