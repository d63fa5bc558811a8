/*
 * Runs judgeName through a table of names and server answers, with 'ada' as the current name
 * throughout.
 */
import { expect, test } from 'vitest'
import { judgeName } from '#/settings/connections/importAddresses'

// In the two 'typed on' cases the answer is for 'bo' while the field holds 'bob', so neither flag
// may be set, whatever the answer was.
test.each([
  ['a free name', 'bo', { name: 'bo', exists: false }, { isTaken: false, canSave: true }],
  ['a taken name', 'bo', { name: 'bo', exists: true }, { isTaken: true, canSave: false }],
  ['the own name', 'ada', { name: 'ada', exists: true }, { isTaken: false, canSave: false }],
  ['one letter', 'b', { name: 'b', exists: false }, { isTaken: false, canSave: false }],
  [
    'typed on after a free name',
    'bob',
    { name: 'bo', exists: false },
    { isTaken: false, canSave: false },
  ],
  [
    'typed on after a taken name',
    'bob',
    { name: 'bo', exists: true },
    { isTaken: false, canSave: false },
  ],
])('%s', (_case, name, check, verdict) => expect(judgeName(name, 'ada', check)).toEqual(verdict))
