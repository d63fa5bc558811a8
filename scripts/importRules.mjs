/** Checks the import rules and names the line of every import that breaks one. */
import { readFileSync } from 'node:fs'
import { cruise } from 'dependency-cruiser'
import extractTSConfig from 'dependency-cruiser/config-utl/extract-ts-config'
import rules from '../.dependency-cruiser.mjs'

const { options, ...ruleSet } = rules
/**
 * Without `validate` the rules would not be applied, and no violation would be listed.
 */
const { output } = await cruise(
  ['src', 'server', 'index.ts'],
  { ...options, ruleSet, validate: true },
  undefined,
  { tsConfig: extractTSConfig(options.tsConfig.fileName) },
)

/**
 * A violation names the resolved file, but the source has the import as it was written, so that is
 * looked up first. The result counts from 1, and is 0 when no line matches.
 */
function findLine({ from, to }) {
  const dependency = output.modules
    .find(({ source }) => source === from)
    ?.dependencies.find(({ resolved }) => resolved === to)
  const lines = readFileSync(from, 'utf8').split('\n')
  return lines.findIndex((line) => /['"]/.test(line) && line.includes(dependency.module)) + 1
}

const { violations, totalCruised } = output.summary
for (const { from, to, rule, cycle } of violations) {
  const circle = cycle?.length ? `\n  round: ${cycle.map(({ name }) => name).join(' → ')}` : ''
  console.log(`${from}:${findLine({ from, to })} imports ${to} (${rule.name})${circle}`)
}
console.log(`${totalCruised} modules, ${violations.length} imports against the rules`)
// No modules at all is a failure too, or a wrong folder would pass.
process.exit(violations.length === 0 && totalCruised > 0 ? 0 : 1)
