/*
 * Checks how written queries, split tabs, sort rules and views become database selectors and sort
 * orders. The larger tables compare a query with the selector or message expected, through a
 * helper that takes off the condition shared by every list. The clock stands still on an afternoon
 * in New York, three days after the change to summer time, so relative dates have known bounds.
 * The test on days of publication goes one step further and runs the compiled condition on
 * documents.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { compileSelector } from '#/database/storage/conditions'
import {
  convertQueryToDatabaseQuery,
  convertSortRuleToDatabaseSort,
  findMistakeInQuery,
  getLastUpdatedMangoQueryFromView,
  getLibraryDatabaseQuery,
  getSplitByDefaultValue,
} from '#/filters-compiler/convertQueryToDatabaseQuery'
import { isFirstClassDocumentQuery, selectsDeleted } from '#/filters-compiler/selectors'
import type { SortKey, SortOrder, SplitByKey } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { MangoSelector } from '#/foundations/stateTypes'

const index = (name: string) => `localOnly.indexFields.${name}`
const pattern = ($regex: string) => ({ $regex, $options: 'i' })
/**
 * The document's own language counts only where there is no override, hence the null check in the
 * second branch. The first code also serves as a prefix: 'et' gives a pattern that takes 'et-'
 * followed by anything, beside the exact values in the list.
 */
const inLanguage = (...$in: string[]) => {
  const isIn = (field: string) => [{ [field]: { $in } }, { [field]: pattern(`^${$in[0]}\\-`) }]
  return {
    $or: [
      ...isIn('overrides.language'),
      { $and: [{ 'overrides.language': { $eq: null } }, { $or: isIn('language') }] },
    ],
  }
}
const { TZ } = process.env

// The time is 19:30 in UTC, from which the expected bounds follow: two hours earlier is 17:30, and
// the New York day began at 04:00. The zone has to be set again for each test because one of them
// changes it.
beforeEach(() => {
  process.env.TZ = 'America/New_York'
  vi.useFakeTimers({ now: new Date('2024-03-13T15:30:00-04:00') })
})
afterEach(() => {
  vi.useRealTimers()
  process.env.TZ = TZ
})

/** What a query adds to the condition that every list has. */
function compile(query: string): unknown {
  // Returns the error message in place of a selector, so one table can hold both outcomes. A
  // single remaining condition comes out bare and several as an array: 'tag:a NOT tag:b' gives
  // two. The query must restrict something, since otherwise the selector has no $and to take
  // apart.
  const { errorMessage, mangoQuery } = convertQueryToDatabaseQuery({ query })
  if (errorMessage !== undefined) {
    return errorMessage
  }
  const [first, ...rest] = mangoQuery!.selector.$and as MangoSelector[]
  expect(first).toEqual(isFirstClassDocumentQuery)
  return rest.length === 1 ? rest[0] : rest
}

// Some rows hold rules that are easy to miss. Title text is lower-cased, escaped and cut to 350
// characters, and 10 minutes are compared as 600 seconds. Negating a group turns its AND into an
// OR of negated parts. A condition that compiles to nothing, such as has:links, drops out, so
// 'has:links OR in:later' selects just what is in later. 'language:constructor' shows that a name
// every plain object inherits is treated as an ordinary unknown code.
test.each<[string, unknown]>([
  ['in:inbox', { triage_status: 'new' }],
  ['in__not:inbox', { triage_status: { $ne: 'new' } }],
  ['in__contains:lat', { triage_status: 'lat' }],
  ['category:pdf', { [index('category')]: 'pdf' }],
  ['type:pdf', { category: 'pdf' }],
  ['title:"Hello (World)"', { [index('title')]: pattern('hello \\(world\\)') }],
  ['title__exact:Hello', { [index('title')]: { $eq: 'hello' } }],
  [`title:${'x'.repeat(400)}`, { [index('title')]: pattern('x'.repeat(350)) }],
  ['title__not:A Long Name', { [index('title')]: { $not: pattern('a long name') } }],
  ['domain:example', { url: pattern('example') }],
  ['language:Estonian', inLanguage('et', 'et-ee', 'et-EE')],
  ['language:tlh', inLanguage('tlh')],
  ['rssSource:"a b"', { 'source_specific_data.rss_feed': 'a b' }],

  ['words__gt:1000', { word_count: { $gt: 1000 } }],
  ['minutes__lt:10', { [index('length_in_seconds')]: { $lt: 600 } }],
  ['progress__gt:5', { [index('startedReading')]: 1 }],
  ['progress__gt:50', { [index('readingPosition_scrollDepth')]: { $gt: 50 } }],

  ['tag:Shortlist', { [index('hasShortlistTag')]: 1 }],
  ['tag__not:Read Soon', { 'tags."read soon"': { $exists: 0 } }],
  ['tag__contains:read', { 'localOnly.allTagsJoined': pattern('read') }],

  ['seen:yes', { firstOpenedAt: { $exists: false } }],
  ['unseen:false', { firstOpenedAt: { $exists: true } }],
  ['feed:false', { triage_status: { $ne: 'feed' } }],
  ['has__not:highlights', { [index('hasHighlights')]: 0 }],
  ['has_highlights__not:true', { [index('hasHighlights')]: 1 }],
  ['trash:true', { _deleted: { $eq: true } }],

  ['in:inbox OR in:later', { [index('isNewOrLater')]: 1 }],
  ['in:later OR in:later', { $or: [{ triage_status: 'later' }, { triage_status: 'later' }] }],
  ['tag:a NOT tag:b', [{ 'tags."a"': { $exists: 1 } }, { 'tags."b"': { $exists: false } }]],
  [
    'in:later NOT (tag:b AND title:smith)',
    [
      { triage_status: 'later' },
      {
        $or: [{ 'tags."b"': { $exists: false } }, { [index('title')]: { $not: pattern('smith') } }],
      },
    ],
  ],
  ['in:later NOT has:links', { triage_status: 'later' }],
  ['has:links OR in:later', { triage_status: 'later' }],

  ['title:', 'Missing value after title:'],
  ['saved:2024-13-01', 'Invalid date value'],
  ['saved:0 days', 'Invalid time value'],
  ['saved:a week ago', 'Invalid time value'],
  ['words:abc', '"words:abc" doesn\'t work: words holds a number.'],
  ['language:constructor', inLanguage('constructor')],
  [
    'words__contains:5',
    '"words__contains:" doesn\'t work: words holds no text. Use "words:" instead.',
  ],
  [
    'saved__contains:today',
    '"saved__contains:" doesn\'t work: saved holds no text. Use "saved:" instead.',
  ],
])('%s', (query, expected) => {
  expect(compile(query)).toEqual(expected)
})

test('queries that restrict nothing select every saved item', () => {
  // Neither side of 'has:a NOT has:b' yields a condition, so there is nothing to negate either.
  // The shared condition then stands alone, without an $and around it.
  for (const query of ['*', 'has:links', 'has:links OR has:nothing', 'has:a NOT has:b']) {
    const { mangoQuery } = convertQueryToDatabaseQuery({ query })
    expect(mangoQuery).toEqual({ selector: isFirstClassDocumentQuery, sort: [], skip: 0 })
  }
})

// The clocks went forward on 10 March.
test.each([
  ['saved:today', '2024-03-13T04:00:00.000Z', '2024-03-14T03:59:59.999Z'],
  ['saved:fifteen days ago', '2024-02-27T05:00:00.000Z', '2024-02-28T04:59:59.999Z'],
  ['saved:last week', '2024-03-06T05:00:00.000Z', '2024-03-07T04:59:59.999Z'],
  ['saved:2 hours', '2024-03-13T17:30:00.000Z', '2024-03-14T03:59:59.999Z'],
  ['saved:2024-02-29', '2024-02-29T05:00:00.000Z', '2024-03-01T04:59:59.999Z'],
  ['saved__after:1 month', '2024-02-13T05:00:00.000Z', undefined],
  ['saved__after:2024-02-29', '2024-02-29T05:00:00.000Z', undefined],
  ['saved__before:2024-02-29', undefined, '2024-03-01T04:59:59.000Z'],
])('%s lies between %s and %s', (query, from, to) => {
  // The defaults let one pair of names serve both kinds of bound, so the table doesn't tell $gt
  // from $gte. 'saved:last week' means the single day a week back, 6 March. That day lies before
  // the clock change, so it starts at 05:00 UTC, whereas today starts at 04:00.
  const { $gt, $gte = $gt, $lt, $lte = $lt } = (compile(query) as MangoSelector).saved_at
  const toText = (time?: number) => (time === undefined ? undefined : new Date(time).toISOString())
  expect([toText($gte), toText($lte)]).toEqual([from, to])
})

test('not on a day: before it, after it, or without a date', () => {
  const [start, end] = [Date.parse('2024-03-13T04:00Z'), Date.parse('2024-03-14T03:59:59.999Z')]
  // A missing date needs its own branch, as a comparison with a time wouldn't find it. The start
  // is midnight in New York, 04:00 UTC.
  expect(compile('saved__not:today')).toEqual({
    $or: [{ saved_at: { $eq: null } }, { saved_at: { $lt: start } }, { saved_at: { $gte: end } }],
  })
})

test.each([
  ['America/New_York', '2024-11-22'],
  ['Pacific/Auckland', '2024-11-22'],
  // There the clocks skip this midnight.
  ['Africa/Cairo', '2024-04-26'],
  // By the sun, that is 4:56:02 behind.
  ['America/New_York', '1813-01-28'],
])('in %s, the day of publication %s is the one that is shown', (zone, day) => {
  // Replaces the zone set before the test, and must happen before the query is compiled.
  process.env.TZ = zone
  // A date without a time is parsed as midnight UTC, so these are that midnight on the day before,
  // the day itself and the day after; 86,400,000 milliseconds make one day.
  const published = [-1, 0, 1].map((days) => Date.parse(day) + days * 86_400_000)
  const select = (operator: string) => {
    const { mangoQuery } = convertQueryToDatabaseQuery({ query: `published${operator}${day}` })
    // The first part of the $and is the condition of every list; the second is the one on the
    // date.
    const { matches } = compileSelector('id', mangoQuery!.selector.$and![1]!)!
    return published.map((published_date) => matches({ published_date }))
  }
  // Rows follow the operators and columns the three days. Both __before and __after include the
  // named day, so only __not leaves it out.
  expect([':', '__not:', '__before:', '__after:'].map(select)).toEqual([
    [false, true, false],
    [true, false, true],
    [true, true, false],
    [false, true, true],
  ])
})

test.each<[SplitByKey, string, number | undefined, MangoSelector]>([
  ['triage_status', 'later', undefined, { triage_status: 'later' }],
  ['seen', 'true', undefined, { [index('firstOpenedAtExists')]: true }],
  ['seen', 'unseen', undefined, { [index('firstOpenedAtExists')]: false }],
  ['seen', 'seen', 7, { [index('showInSeenAfter')]: { $gt: 7 } }],
  ['seen', 'false', 7, { [index('showInUnseenAfter')]: { $gt: 7 } }],
])('the tab %s = %s of a list opened at %s', (splitBy, splitByValue, threshold, selector) => {
  // Without a threshold the tab asks whether the document has been opened at all. With 7 it
  // compares an index field with that time instead, so a document opened meanwhile can stay in its
  // tab. 'true' and 'seen' name the same tab; 'false' and 'unseen' are both the other one.
  const { mangoQuery } = convertQueryToDatabaseQuery({
    query: '*',
    splitBy,
    splitByValue,
    seenStatusChangedAtThreshold: threshold,
  })
  expect(mangoQuery!.selector).toEqual({ $and: [isFirstClassDocumentQuery, selector] })
})

test('the digest also shows what was saved from the feeds meanwhile', () => {
  const { mangoQuery } = getLibraryDatabaseQuery({
    filterByDocumentLocation: 'feed',
    filterByFeedDocumentLocation: 'seen',
    firstOpenedBefore: 7,
    isDigestView: true,
  })
  // What came from the feeds after the threshold stands outside the $and, so neither the location
  // nor the seen tab restricts it.
  expect(mangoQuery!.selector).toEqual({
    $or: [
      { saved_from_feed_at: { $gt: 7 } },
      {
        $and: [
          isFirstClassDocumentQuery,
          { [index('showInSeenAfter')]: { $gt: 7 } },
          { triage_status: 'feed' },
        ],
      },
    ],
  })
})

test.each<[SortKey, SortOrder, string, SortOrder]>([
  ['saved_at', 'desc', index('saved_at_desc'), 'asc'],
  ['saved_at', 'asc', index('saved_at'), 'asc'],
  ['title', 'desc', index('title'), 'desc'],
  ['word_count', 'desc', index('length_in_seconds'), 'desc'],
  ['reading_progress', 'asc', index('readingPosition_scrollDepth'), 'asc'],
  ['updated', 'desc', '_meta.lwt', 'desc'],
])('%s %s sorts by %s %s', (key, order, path, direction) => {
  // Newest first is an ascending sort on a separate inverted field for saved_at, while title
  // simply reverses its direction.
  const { mangoQuerySortRules } = convertSortRuleToDatabaseSort([{ id: '1', key, order }])
  expect(mangoQuerySortRules).toEqual([{ [path]: direction }])
})

test('a random order differs from call to call', () => {
  const rules = [{ id: '1', key: 'random', order: 'asc' } as const]
  // One random rule becomes four sort entries. Two calls could agree by chance, so the test asks
  // only that twenty aren't all the same.
  const orders = Array.from({ length: 20 }, () =>
    JSON.stringify(convertSortRuleToDatabaseSort(rules).mangoQuerySortRules),
  )
  expect(JSON.parse(orders[0]!)).toHaveLength(4)
  expect(new Set(orders).size).toBeGreaterThan(1)
})

test('an order made by hand selects its documents and puts them in place', () => {
  // The rule with a manual order adds no sort of its own; its ids restrict the selection, and
  // postProcessData arranges the results.
  const { databaseHookOptions, mangoQuery } = convertQueryToDatabaseQuery({
    query: '*',
    sortRules: [{ id: '1', key: 'title', order: 'asc', manualOverride: ['c', 'gone', 'a'] }],
  })
  expect(mangoQuery).toMatchObject({
    selector: { $and: [isFirstClassDocumentQuery, { id: { $in: ['c', 'gone', 'a'] } }] },
    sort: [],
  })
  // The documents arrive as a, c and leave as c, a. The id 'gone' has no document and is passed
  // over without leaving a gap.
  const documents = [{ id: 'a' }, { id: 'c' }] as Document[]
  expect(databaseHookOptions!.postProcessData!(documents).map(({ id }) => id)).toEqual(['c', 'a'])
})

test('a split view counts its first tab', () => {
  // The feed is never chosen as the first tab: with nothing else in the list the answer falls back
  // to later.
  expect(getSplitByDefaultValue('triage_status', ['feed', 'new', 'later'])).toBe('new')
  expect(getSplitByDefaultValue('triage_status', ['feed'])).toBe('later')
  const view = { query: 'tag:a', splitBy: 'seen' as const }
  // The seen split starts with its unseen tab, hence showInUnseenAfter with the threshold 7. The
  // sort puts the latest status change first.
  expect(getLastUpdatedMangoQueryFromView(view, ['feed'], 7)).toEqual({
    selector: {
      $and: [
        isFirstClassDocumentQuery,
        { [index('showInUnseenAfter')]: { $gt: 7 } },
        { 'tags."a"': { $exists: 1 } },
      ],
    },
    sort: [{ [index('last_status_update_desc')]: 'asc' }],
    skip: 0,
  })
  // A query that can't be parsed gives no query here, and its message isn't passed on.
  expect(getLastUpdatedMangoQueryFromView({ query: 'tag:' }, [])).toBe(undefined)
})

test.each([
  ['in:inbox', undefined],
  ['title:"open', 'Missing closing double quote'],
  ['kind:article', 'Key kind not supported'],
  ['saved:2024-13-45', 'Invalid date value'],
  ['words__gt:abc', `"words__gt:abc" doesn't work: words holds a number.`],
])('what is wrong with %s: %s', (query, mistake) => {
  // Undefined stands for a query that can be used.
  expect(findMistakeInQuery(query)).toBe(mistake)
})

test.each([
  ['in:inbox', false],
  ['trash:true', true],
  ['in:inbox OR (tag:a AND trash:true)', true],
  ['in:inbox NOT trash:true', false],
  ['trash:false', false],
])('%s may find deleted documents: %s', (query, expected) => {
  // The condition is found inside nested groups too, but a negated trash:true doesn't count as
  // asking for deleted documents.
  expect(selectsDeleted(convertQueryToDatabaseQuery({ query }).mangoQuery!.selector)).toBe(expected)
})
