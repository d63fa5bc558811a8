/*
 * Runs one endurance trial with settings from the environment, prints a summary with at most 40
 * losses, and exits with 0 if there were none.
 */
import { runEndurance } from './run'

const { CLIENT_PROGRAM, SEED, OPERATIONS, KILLS, VERBOSE } = process.env
/**
 * The summary prints the seed, so a run can be given the same one again through SEED.
 */
const seed = Number(SEED ?? Date.now() % 1_000_000)
const start = performance.now()
const result = await runEndurance({
  program: CLIENT_PROGRAM!,
  seed,
  operations: Number(OPERATIONS ?? 200),
  kills: Number(KILLS ?? 10),
  isVerbose: Boolean(VERBOSE),
})
console.log(
  `seed ${seed}: ${result.operations} operations, ${result.kills} kills, ${result.faults} faults, ${result.losses.length} losses in ${((performance.now() - start) / 1000).toFixed(0)} s`,
)
for (const loss of result.losses.slice(0, 40)) {
  console.log(`  ${loss}`)
}
process.exit(result.losses.length === 0 ? 0 : 1)
