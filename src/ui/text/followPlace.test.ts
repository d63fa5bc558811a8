/*
 * Checks followPlace on pairs of texts with the cursor marked in both: what is written before it
 * pushes it on, what is written behind it doesn't.
 */
import { expect, test } from 'vitest'
import { followPlace } from '#/ui/text/TextInputFromEnd'

/** The bar is the cursor. */
test.each([
  ['Buy| one.', 'Answer\n\nBuy| one.'],
  ['|A.', 'An answer.\n\n|A.'],
  ['Buy one.|', 'Buy one.|\n\nAnd two.'],
  ['Buy| one.', 'Buy| one.\n\nAnd two.'],
  ['Helo you|', 'Hello you|'],
  ['Buy o|ne.', 'Buy |two.'],
  ['Gone|', '|'],
])('in %j the cursor moves as in %j', (before, after) => {
  const [text, changed] = [before, after].map((it) => it.replace('|', '')) as [string, string]
  expect(followPlace(before.indexOf('|'), text, changed)).toBe(after.indexOf('|'))
})
