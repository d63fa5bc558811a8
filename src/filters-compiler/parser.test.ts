/*
 * Pins down how filter query text becomes a tree, which message a broken text gets, and how tokens
 * and trees print back as text. `show` writes a tree with all its groups visible, so that nesting
 * can be compared as a string. The last tests cover printing and the removal of one condition,
 * both of which work by way of the parsed tree.
 */
import { expect, test, vi } from 'vitest'
import {
  type FilterQueryAst,
  getQueryFromAst,
  getQueryFromTokens,
  parseFromQuery,
  removeSubQueryFromQuery,
  tokenizer,
} from '#/filters-compiler/parser'

/** The tree with every group in brackets. */
function show(ast: FilterQueryAst): string {
  // Angle brackets mark where a value begins and ends, so blanks kept from a quoted value can be
  // seen.
  return ast.type === 'node'
    ? `${ast.key}${ast.operator}<${ast.value}>`
    : `[${show(ast.left)} ${ast.operator} ${show(ast.right)}]`
}

// Groups nest to the right. `tag:a not tag:b not tag:c` selects a document with all three tags: "b
// and not c" fails for it, so nothing is taken from "a". An unquoted value runs up to the next
// logical operator, which is why `author:bar` ends up inside the title.
test.each([
  ['tag:shortlist AND (in:inbox OR in:later)', '[tag:<shortlist> AND [in:<inbox> OR in:<later>]]'],
  ['tag:a OR tag:b AND tag:c', '[tag:<a> OR [tag:<b> AND tag:<c>]]'],
  ['(tag:a OR tag:b) AND tag:c', '[[tag:<a> OR tag:<b>] AND tag:<c>]'],
  ['tag:a not tag:b not tag:c', '[tag:<a> NOT [tag:<b> NOT tag:<c>]]'],
  ['title:  some  words ', 'title:<some  words>'],
  ['title:" a (b) AND c: "', 'title:< a (b) AND c: >'],
  ['title:“curly”', 'title:<curly>'],
  ['title:„low (a)“ OR tag:„low”', '[title:<low (a)> OR tag:<low>]'],
  [
    '(title:«in (a) AND b» OR tag:»out«) AND tag:a',
    '[[title:<in (a) AND b> OR tag:<out>] AND tag:<a>]',
  ],
  ['title:«\u00a0French\u202f»', 'title:<French>'],
  ['title:"Le «Monde»" OR title:«A» to «B»', '[title:<Le «Monde»> OR title:<«A» to «B»>]'],
  ['in:inbox\nAND title:a\nb', '[in:<inbox> AND title:<a b>]'],
  ['title:foo author:bar', 'title:<foo author:bar>'],
  ['url:https://a.example/b?c=d', 'url:<https://a.example/b?c=d>'],
  ['title:Or maybe Not', 'title:<Or maybe Not>'],
  ['Title__exact:x', 'title__exact:<x>'],
  ['has_tags:true', 'has_tags:<true>'],
  ['words__gte:10', 'words__gte:<10>'],
  ['saved__after:2024-02-29', 'saved__after:<2024-02-29>'],
  ['saved:yesterday', 'saved:<yesterday>'],
  ['saved:last week', 'saved:<last week>'],
  ['saved:two weeks ago', 'saved:<two weeks ago>'],
  // What follows a parenthesis that closes nothing is not read.
  ['title:a) AND tag:b', 'title:<a>'],
])('%s', (query, tree) => {
  const { ast, errorMessage } = parseFromQuery(query)
  expect(errorMessage).toBe('')
  expect(show(ast!)).toBe(tree)
})

/**
 * Repeats the parser's wording to the letter, as the messages are compared whole.
 */
const dateHelp = (start: string) =>
  `Missing value after "${start}". Valid values: today, yesterday, or a number of hours, days, weeks, months, years, or a YYYY-MM-DD date.`

// A logical operator needs a blank before it but none after it, so "john orwell" splits into
// "john", OR and the key "well". In `title: "a"` the blank after the colon is already read as an
// unquoted, empty value, which leaves "a" as one token too many. An undefined message stands for a
// query that is accepted.
test.each([
  ['', 'query is empty'],
  ['  ', 'Missing expression'],
  ['(', 'Missing expression'],
  ['title:"a', 'Missing closing double quote'],
  ['title:a AND 5', 'Unexpected character 5 after title:a AND '],
  ['tag:a 😀', undefined],
  ['title', 'Missing operator after title'],
  ['title (', 'Unexpected ( after title'],
  ['title:', 'Missing value after title:'],
  ['title:(a)', 'Unexpected ( after title:'],
  ['title: "a"', 'Unexpected token a'],
  ['title:a AND', 'Missing expression after AND'],
  ['(title:a', 'Missing closing paren'],
  [':a', 'Unexpected :'],
  ['NOT tag:a', 'Key nOT not supported'],
  ['TAG:a', 'Key tAG not supported'],
  ['title:war and peace', 'Key peace not supported'],
  ['author:john orwell', 'Key well not supported'],
  ['saved:last', dateHelp('saved:')],
  ['saved:Today', dateHelp('saved:')],
  ['saved:today ago', dateHelp('saved:')],
  ['saved:last week ago', dateHelp('saved:')],
  ['lastOpened__after:3  days', dateHelp('lastOpened__after:')],
])('"%s" is refused with "%s"', (query, message = '') => {
  const { ast, errorMessage } = parseFromQuery(query)
  expect(errorMessage).toBe(message)
  // A tree comes back exactly when there is no message, never along with one.
  expect(ast === undefined).toBe(message !== '')
})

// `parseFromQuery` has its own answer to an empty text and does not get as far as this one.
test('an empty text asks for a query', () => {
  expect(tokenizer('')).toEqual({ tokens: [], errorMessage: 'Please, enter a filter query' })
})

test('tokens print back without blanks and quotes', () => {
  const { tokens } = tokenizer('Feed:true and RssSource:"abc"')
  expect(getQueryFromTokens(tokens)).toBe('feed:true AND rssSource:abc')
})

test.each([
  ['(tag:a OR tag:b) AND in:later', '(tag:a OR tag:b) AND in:later'],
  ['in:later AND (tag:a OR tag:b)', 'in:later AND tag:a OR tag:b'],
])('the tree of "%s" prints as "%s", which means the same', (query, text) => {
  // Only a group on the left is printed in brackets. One on the right needs none, because the
  // parser nests that way by itself, and parsing the printed text again proves it.
  const { ast } = parseFromQuery(query)
  expect(getQueryFromAst(ast!)).toBe(text)
  expect(parseFromQuery(text).ast).toEqual(ast)
})

// Conditions are compared as trees, so quotes make no difference. `tag:a AND tag:b` is not found
// in the three-part query, whose tree is a AND (b AND c) and has no such branch.
test.each([
  [
    'feed:true AND rssSource:"a" OR rssSource:"b" OR rssSource:"c"',
    'rssSource:"b"',
    'feed:true AND rssSource:a OR rssSource:c',
  ],
  ['feed:true AND rssSource:"a"', 'rssSource:a', 'feed:true'],
  ['rssSource:"a"', 'rssSource:a', ''],
  ['tag:a NOT tag:b', 'tag:a', 'tag:b'],
  ['tag:a AND tag:b AND tag:c', 'tag:a AND tag:b', 'tag:a AND tag:b AND tag:c'],
  ['tag:a AND', 'tag:a', 'tag:a AND'],
])('"%s" without "%s" is "%s"', (query, subQuery, rest) => {
  // The unfinished query in the last case is logged as an error; this keeps the test output quiet.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(removeSubQueryFromQuery({ query, subQuery })).toBe(rest)
})
