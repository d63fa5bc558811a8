import { expect, test } from 'vitest'
import { prepareSearchQuery } from '#/search/prepareSearchQuery'

const outsideTexts = (search: string) => `{url title author tags notes summary} : (${search})`

test.each([
  ['Notes', ['"notes"', '"notes"*']],
  ['Deep Work', ['"deep work"', '"deep work"*', '"deep" AND "work"']],
  ['«new york» pizza', ['"new york pizza"', '"new york pizza"*', '"new york" AND "pizza"']],
  ['say “hello', ['"say hello"', '"say hello"*', '"say" AND "hello"']],
  ['title:x OR -y*', ['"title:x or -y*"', '"title:x or -y*"*', '"title:x" AND "or" AND "-y*"']],
  ['ﬁnance', ['"finance"', '"finance"*']],
  ['hy\u00adphen', ['"hyphen"', '"hyphen"*']],
  ['ab\0ef', ['"ab ef"', '"ab ef"*', '"ab" AND "ef"']],
  ['The Dig, Part 2', ['"the dig, part 2"', '"the dig, part 2"*', '"dig," AND "part"']],
  ['of the', ['"of the"', '"of the"*', '"of" AND "the"'].map(outsideTexts)],
  ['uk', ['"uk"', outsideTexts('"uk"*'), '("uk" OR "u k")']],
  [
    'to be or not to be that is the question whether nobler in mind',
    [
      '"to be or not to be that is the question whether nobler in mind"',
      '"to be or not to be that is the question whether nobler in mind"*',
      'be or not that is question whether nobler mind'
        .split(' ')
        .map((word) => `"${word}"`)
        .join(' AND '),
    ],
  ],
  [
    'party 🎉 -- evening',
    ['"party 🎉 -- evening"', '"party 🎉 -- evening"*', '"party" AND "evening"'],
  ],
  ['"5 km" away', ['"5 km away"', '"5 km away"*', '"5 km" AND "away"']],
  ['a b', []],
  ['  ', []],
])('%s', (text, searches) => {
  expect(prepareSearchQuery(text)).toEqual(searches)
})
