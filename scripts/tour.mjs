/** Takes the tour of the tests, and leaves a picture of each place. `npm run tour -- -t Sort` only some. */
import { rmSync } from 'node:fs'
import { root, run } from './workspace.mjs'

const folder = `${root}/.build/tour`

rmSync(folder, { recursive: true, force: true })
const { isOk } = await run(
  'node',
  ['scripts/test.mjs', 'browser', 'tour/', ...process.argv.slice(2)],
  { env: { TOUR_PICTURES: folder } },
)
console.log(`The pictures are in ${folder}`)
process.exit(isOk ? 0 : 1)
