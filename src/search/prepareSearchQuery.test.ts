/*
 * Pins down the exact search strings that a typed text becomes. Each row pairs an input with the
 * full list, closest first: the phrase, the phrase with more to come, then all words anywhere. The
 * helpers below spell out the repeated parts of the expected strings.
 */
import { expect, test } from 'vitest'
import { prepareSearchQuery } from '#/search/prepareSearchQuery'

/**
 * The brackets keep a whole OR or AND expression inside the column filter, not just its first
 * term.
 */
const outsideTexts = (search: string) => `{url title author tags notes summary} : (${search})`

/** Wherever it stands, also as the name of a subject or a person. */
const word = (...spellings: string[]) =>
  `(${[...spellings, `#${spellings[0]}`, `@${spellings[0]}`].map((it) => `"${it}"`).join(' OR ')})`

// In "The Dig, Part 2", "the" is dropped as an everyday word and "2" as too short, so two words
// remain. "of the" has only everyday words, so they stay, but each search leaves out the texts.
test.each([
  ['Notes', ['"notes"', '"notes"*', word('notes')]],
  ['Deep Work', ['"deep work"', '"deep work"*', `${word('deep')} AND ${word('work')}`]],
  [
    '«new york» pizza',
    ['"new york pizza"', '"new york pizza"*', `${word('new york')} AND ${word('pizza')}`],
  ],
  ['say “hello', ['"say hello"', '"say hello"*', `${word('say')} AND ${word('hello')}`]],
  [
    'title:x OR -y*',
    ['"title:x or -y*"', '"title:x or -y*"*', `${word('title:x')} AND ${word('or')} AND "-y*"`],
  ],
  ['ﬁnance', ['"finance"', '"finance"*', word('finance')]],
  ['hy\u00adphen', ['"hyphen"', '"hyphen"*', word('hyphen')]],
  ['ab\0ef', ['"ab ef"', '"ab ef"*', `${word('ab')} AND ${word('ef')}`]],
  [
    'The Dig, Part 2',
    ['"the dig, part 2"', '"the dig, part 2"*', `${word('dig,')} AND ${word('part')}`],
  ],
  ['of the', ['"of the"', '"of the"*', `${word('of')} AND ${word('the')}`].map(outsideTexts)],
  ['uk', ['"uk"', outsideTexts('"uk"*'), word('uk', 'u k')]],
  [
    'to be or not to be that is the question whether nobler in mind',
    [
      '"to be or not to be that is the question whether nobler in mind"',
      '"to be or not to be that is the question whether nobler in mind"*',
      'be or not that is question whether nobler mind'
        .split(' ')
        .map((it) => word(it))
        .join(' AND '),
    ],
  ],
  [
    'party 🎉 -- evening',
    ['"party 🎉 -- evening"', '"party 🎉 -- evening"*', `${word('party')} AND ${word('evening')}`],
  ],
  [
    '"5 km" away',
    [
      '"5 km away"',
      '"5 km away"*',
      `("5 km" OR "#5 km" OR "$5 km" OR "5 km%") AND ${word('away')}`,
    ],
  ],
  ['a b', []],
  ['  ', []],
])('%s', (text, searches) => {
  // Order counts, also among the spellings within an OR group.
  expect(prepareSearchQuery(text)).toEqual(searches)
})
