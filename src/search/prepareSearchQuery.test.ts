import { expect, test } from 'vitest'
import { prepareSearchQuery } from '#/search/prepareSearchQuery'

test.each([
  ['Notes', ['"notes"', '"notes"*']],
  ['Deep Work', ['"deep work"', '"deep work"*', '"deep" AND "work"']],
  ['«new york» pizza', ['"new york pizza"', '"new york pizza"*', '"new york" AND "pizza"']],
  ['say “hello', ['"say hello"', '"say hello"*', '"say" AND "hello"']],
  ['title:x OR -y*', ['"title:x or -y*"', '"title:x or -y*"*', '"title:x" AND "or" AND "-y*"']],
  ['ﬁnance', ['"finance"', '"finance"*']],
  ['hy\u00adphen', ['"hyphen"', '"hyphen"*']],
  ['ab\0cd', ['"ab cd"', '"ab cd"*', '"ab" AND "cd"']],
  ['The Dig, Part 2', ['"the dig, part 2"', '"the dig, part 2"*', '"the" AND "dig," AND "part"']],
  [
    'to be or not to be that is the question whether nobler in mind',
    [
      '"to be or not to be that is the question whether nobler in mind"',
      '"to be or not to be that is the question whether nobler in mind"*',
      'or is in not the that mind nobler whether question'
        .split(' ')
        .map((word) => `"${word}"`)
        .join(' AND '),
    ],
  ],
  [
    'party 🎉 -- evening',
    ['"party 🎉 -- evening"', '"party 🎉 -- evening"*', '"party" AND "evening"'],
  ],
  ['a b', []],
  ['  ', []],
])('%s', (text, searches) => {
  expect(prepareSearchQuery(text)).toEqual(searches)
})
