/*
 * Turns one parsed condition, made of key, operator and value, into a selector for the database.
 * `astToDatabaseQueryNode` picks a converter by the class of the key; the converters look up the
 * field in `keyMap` and, where it applies, the database operator in one of the operator maps.
 * Numbers and dates that can't be evaluated throw a `FilterQueryError`. Words such as "yesterday"
 * are resolved against the clock at the moment of conversion, so the selector holds fixed times
 * and must be made anew to stay current.
 */
import { endOfDay, startOfDay, subDays, subHours, subMonths, subWeeks, subYears } from 'date-fns'
import { mapValues, uniq } from 'lodash-es'
import {
  arrayKeys,
  type BooleanKey,
  booleanKeys,
  type DateKey,
  dateKeys,
  isKeyOf,
  type NumberKey,
  numberKeys,
  type StringKey,
  stringKeys,
} from '#/filters-compiler/keyNames'
import { LangCodeForLanguageName, SuffixesForLangCode } from '#/filters-compiler/languageCodes'
import { type FilterQueryNode, TypeOperator } from '#/filters-compiler/parser'
import {
  documentDoesntHaveHighlightsQuery,
  documentDoesntHaveNotesQuery,
  documentDoesntHaveTagsQuery,
  documentHasHighlightsQuery,
  documentHasNotesQuery,
  documentHasTagsQuery,
  isDocumentThatCanBeSharedQuery,
  makeDocsWithTagNameQuery,
  makeRegexSelector,
  mangoSelectorCombinators,
  negateQuery,
} from '#/filters-compiler/selectors'
import { shortListTag } from '#/filters-compiler/viewConstants'
import type { MangoSelector } from '#/foundations/stateTypes'

/** What a single condition of a filter query selects. */

const { $and, $or } = mangoSelectorCombinators

/** A condition that was read but can't be evaluated. The message is for the person who typed it. */
export class FilterQueryError extends Error {}

const indexField = (name: string) => `localOnly.indexFields.${name}`

/**
 * Boolean keys are missing because `getQueryFromBooleanKey` names their fields itself. Several
 * keys may share a field, and the record type demands an entry for each new string, number or date
 * key.
 */
export const keyMap: Record<StringKey | NumberKey | DateKey | 'tag', string> = {
  id: 'id',
  domain: 'url',
  url: 'url',
  category: indexField('category'),
  // The server's own category; the one above is the user's.
  type: 'category',
  saved_using: 'source',
  savedUsing: 'source',
  rss_source: 'source_specific_data.rss_feed',
  rssSource: 'source_specific_data.rss_feed',
  language: 'language',
  author: indexField('author'),
  triage_status: 'triage_status',
  triageStatus: 'triage_status',
  location: 'triage_status',
  in: 'triage_status',
  title: indexField('title'),

  words: 'word_count',
  minutes: indexField('length_in_seconds'),
  progress: indexField('readingPosition_scrollDepth'),
  highlights: indexField('childrenCount'),
  saved_count: indexField('savedCount'),
  savedCount: indexField('savedCount'),

  tag: 'tags',

  last_status: 'last_status_update',
  lastStatus: 'last_status_update',
  moved: 'last_status_update',
  saved: 'saved_at',
  last_opened: indexField('lastOpenedAt'),
  lastOpened: indexField('lastOpenedAt'),
  published: 'published_date',
}

/** For these every operator but "not" asks for the whole value. */
export const stringKeysThatShouldDefaultExactMatch = stringKeys.filter((key) =>
  [
    'id',
    'category',
    indexField('category'),
    'source_specific_data.rss_feed',
    'triage_status',
  ].includes(keyMap[key]),
)

type OperatorMap = Record<TypeOperator, string>

/**
 * The base of the two maps below; dates also take their plain comparisons from it.
 */
export const arrayTypeOperatorMap: OperatorMap = {
  [TypeOperator.GreaterThan]: '$gt',
  [TypeOperator.LessThan]: '$lt',
  [TypeOperator.GreaterThanOrEqual]: '$gte',
  [TypeOperator.LessThanOrEqual]: '$lte',
  [TypeOperator.After]: '$gt',
  [TypeOperator.Before]: '$lt',
  [TypeOperator.Contains]: '$regex',
  [TypeOperator.Fuzzy]: '$regex',
  [TypeOperator.Exact]: '$eq',
  [TypeOperator.Not]: '$ne',
}
/**
 * `$not` never reaches the database from here: `convertStringNode` takes it as the sign to negate
 * the whole text search.
 */
export const stringTypeOperatorMap: OperatorMap = {
  ...arrayTypeOperatorMap,
  [TypeOperator.Not]: '$not',
}
/**
 * A plain colon asks for equality, so `words:10` means exactly ten. The inherited `$regex` stays
 * unused, as "contains" is refused before the lookup.
 */
export const numberTypeOperatorMap: OperatorMap = {
  ...arrayTypeOperatorMap,
  [TypeOperator.Fuzzy]: '$eq',
}

/** Nothing when the condition puts no restriction. */
export function astToDatabaseQueryNode(node: FilterQueryNode): MangoSelector | undefined {
  const { key, operator, value } = node
  if (isKeyOf(stringKeys, key)) {
    return convertStringNode(key, operator, value)
  }
  if (isKeyOf(numberKeys, key)) {
    return convertNumberNode(key, operator, value)
  }
  if (isKeyOf(arrayKeys, key)) {
    return convertArrayNode(operator, value)
  }
  if (isKeyOf(booleanKeys, key)) {
    return getQueryFromBooleanKey(key, operator, value)
  }
  if (isKeyOf(dateKeys, key)) {
    return convertDateNode(key, operator, value)
  }
  // The parser lets no unknown key through, so only a node built by other means gets here.
  return undefined
}

export const MAX_TITLE_LENGTH = 350
/**
 * "robert louis stevenson" has 22 characters and is cut to "robert louis stevens".
 */
const MAX_AUTHOR_LENGTH = 20

/** As the index fields hold it. In lower case a text can have more letters, so it is cut last. */
export const toIndexKey = (text: string, maxLength = MAX_AUTHOR_LENGTH): string =>
  text.toLowerCase().slice(0, maxLength)

/**
 * The shape of the result matters to the caller: a list of codes means a language, and a string is
 * compared with the key's field.
 */
export function convertStringSearchValue({
  key,
  value,
}: {
  key: StringKey
  value: string
}): string | { $in: string[] } {
  switch (key) {
    case 'language':
      return { $in: getLanguageCodes(value) }
    case 'title':
      return toIndexKey(value, MAX_TITLE_LENGTH)
    case 'author':
      return toIndexKey(value)
    case 'triage_status':
    case 'triageStatus':
    case 'location':
    case 'in':
      // The inbox is stored under the status "new"; other places go by their own names.
      return value === 'inbox' ? 'new' : value
    default:
      return value
  }
}

/** A language's code, alone and with every region; documents write the region in either case. */
function getLanguageCodes(language: string): string[] {
  const name = language.toLowerCase()
  // Text that is no known language name is taken as a code itself. `Object.hasOwn` keeps words
  // such as "constructor" from finding what plain objects inherit.
  const code = Object.hasOwn(LangCodeForLanguageName, name) ? LangCodeForLanguageName[name]! : name
  const suffixes = Object.hasOwn(SuffixesForLangCode, code) ? SuffixesForLangCode[code]! : []
  const codes = [code, ...suffixes.map((suffix) => `${code}-${suffix}`)]
  // "de-at" yields "de-at" and "de-AT"; a code without a region comes out twice, and `uniq` drops
  // the copy. The text as typed is added only if it served as the code, since neither form above
  // would give "zh-Hans".
  return uniq([
    ...codes.flatMap((each) => [each, each.replace(/-.*/, (region) => region.toUpperCase())]),
    // "zh-Hans"
    ...(code === name ? [language] : []),
  ])
}

/**
 * With whatever follows the code, as in "es-419" and "zh-Hant". The person's correction counts in place of the
 * language that was found.
 */
function selectByOwnOrFoundLanguage(codes: { $in: string[] }): MangoSelector {
  // Relies on `getLanguageCodes` putting the bare code first. For "de" the pattern becomes "^de-",
  // and the hyphen keeps out longer codes that merely start with the same letters.
  const pattern = makeRegexSelector(`${codes.$in[0]}-`)
  const begins = { ...pattern, $regex: `^${pattern.$regex}` }
  const isIn = (field: string) => $or([{ [field]: codes }, { [field]: begins }])
  // The found language counts only where no correction exists. A document found to be "en" and
  // corrected to "fr-419" is selected by French and not by English.
  return $or([
    isIn('overrides.language'),
    $and([{ 'overrides.language': { $eq: null } }, isIn('language')]),
  ])
}

/** The index has only the beginning of a name. A person's correction counts in place of what was found. */
function selectAuthor(name: string, operator: '$regex' | '$eq' = '$regex'): MangoSelector {
  const pattern = makeRegexSelector(name)
  // Anchored at both ends, the pattern must cover the full name, while whatever else the helper
  // sets beside `$regex` is kept.
  const wanted = operator === '$eq' ? { ...pattern, $regex: `^${pattern.$regex}$` } : pattern
  return $or([
    { 'overrides.author': wanted },
    $and([{ 'overrides.author': { $eq: null } }, { author: wanted }]),
  ])
}

/** A name of two parts or more, as in "ft.com", is not the end of another, such as "soft.com". */
function selectDomain(domain: string): MangoSelector {
  const pattern = makeRegexSelector(domain)
  const starts = /[^.]\.[^.]/.test(domain) ? ['//', '\\.'] : ['']
  return $or(starts.map((it) => ({ url: { ...pattern, $regex: it + pattern.$regex } })))
}

function convertStringNode(key: StringKey, operator: TypeOperator, value: string): MangoSelector {
  const field = keyMap[key]
  const operand = convertStringSearchValue({ key, value })
  const isNegated = operator === TypeOperator.Not

  // Only languages come as a list. Apart from "not", the operator makes no difference to them.
  if (typeof operand !== 'string') {
    const selector = selectByOwnOrFoundLanguage(operand)
    return isNegated ? negateQuery(selector) : selector
  }
  if (stringKeysThatShouldDefaultExactMatch.includes(key)) {
    return { [field]: isNegated ? { $ne: operand } : operand }
  }
  const databaseOperator = stringTypeOperatorMap[operator]
  // Author and domain get the value as typed: the operand of an author is already cut to 20
  // characters and would match too many names.
  const contains =
    key === 'author'
      ? selectAuthor(value)
      : key === 'domain'
        ? selectDomain(value)
        : { [field]: makeRegexSelector(operand) }
  switch (databaseOperator) {
    case '$regex':
      return contains
    case '$not':
      // Negating the whole search also selects documents without the field, so `author__not:ada`
      // includes one that has no author.
      return negateQuery(contains)
    default:
      // An exact author can't be compared with the index, which lacks the end of long names. Other
      // fields and the ordered comparisons use the operand directly.
      return key === 'author' && databaseOperator === '$eq'
        ? selectAuthor(value, '$eq')
        : { [field]: { [databaseOperator]: operand } }
  }
}

/** Lengths are stored in seconds. */
export const queryMakerForNumberKey = {
  // `minutes__lte:10` becomes "at most 600".
  minutes: (operator: string, minutes: number): MangoSelector => ({
    [keyMap.minutes]: { [operator]: minutes * 60 },
  }),
}

function convertNumberNode(key: NumberKey, operator: TypeOperator, value: string): MangoSelector {
  refuseContains(key, operator)
  const databaseOperator = numberTypeOperatorMap[operator]
  const operand = Number(value)
  // Stops NaN, as from "abc", and also "Infinity", which `Number` would accept.
  if (!Number.isFinite(operand)) {
    throw new FilterQueryError(`"${key}${operator}${value}" doesn't work: ${key} holds a number.`)
  }
  if (key === 'minutes') {
    return queryMakerForNumberKey.minutes(databaseOperator, operand)
  }
  // This very condition has a ready-made flag in the index. The text is compared, not the number,
  // so "5.0" takes the ordinary way below.
  if (key === 'progress' && operator === TypeOperator.GreaterThan && value === '5') {
    return { [indexField('startedReading')]: 1 }
  }
  return { [keyMap[key]]: { [databaseOperator]: operand } }
}

export const queryFromArrayNodeMap = {
  tag: (operator: TypeOperator, value: string): MangoSelector => {
    const tagName = value.toLowerCase().trim()
    const exists = operator === TypeOperator.Not ? 0 : 1
    // Tested before the operator, so "contains" also asks for this one tag when its full name is
    // given.
    if (tagName === shortListTag) {
      return { [indexField('hasShortlistTag')]: exists }
    }
    if (operator === TypeOperator.Contains) {
      // The joined text holds lower-case tag keys between bars, which is why a part of a name can
      // be searched in it: "do" finds "|||to do.now|||".
      return { 'localOnly.allTagsJoined': makeRegexSelector(tagName) }
    }
    return makeDocsWithTagNameQuery(tagName, exists).selector
  },
}

/**
 * With `tag` as the sole array key, no key has to be passed on. A second one would need a choice
 * here.
 */
const convertArrayNode = queryFromArrayNodeMap.tag

const exists = (field: string, isThere: boolean): MangoSelector => ({
  [field]: { $exists: isThere },
})

/** Every text but "true" means false. */
export function getQueryFromBooleanKey(
  key: BooleanKey,
  operator: TypeOperator,
  value: string,
): MangoSelector | undefined {
  const isTrue = value === 'true'
  // Of all these keys only `has` looks at the operator; the others go by the value alone.
  switch (key) {
    case 'feed':
      return { triage_status: isTrue ? 'feed' : { $ne: 'feed' } }
    case 'opened':
    case 'open':
    case 'seen':
      return exists('firstOpenedAt', isTrue)
    case 'unseen':
      return exists('firstOpenedAt', !isTrue)
    case 'has_highlights':
    case 'hasHighlights':
      return isTrue ? documentHasHighlightsQuery : documentDoesntHaveHighlightsQuery
    case 'has_tags':
    case 'hasTags':
      return isTrue ? documentHasTagsQuery : documentDoesntHaveTagsQuery
    case 'has_notes':
    case 'hasNotes':
    case 'has_note':
    case 'hasNote':
      return isTrue ? documentHasNotesQuery : documentDoesntHaveNotesQuery
    case 'has':
      // Here the value names the thing to look for, as in `has:tags`, so `isTrue` plays no part.
      return getQueryFromHasValue(value, operator !== TypeOperator.Not)
    case 'shared':
      // `shared:false` selects documents that could be shared but are not, rather than everything
      // else in the library.
      return $and([isDocumentThatCanBeSharedQuery, exists('sharedAt', isTrue)])
    case 'started_reading':
    case 'startedReading':
      return { [indexField('startedReading')]: isTrue ? 1 : 0 }
    case 'trash':
      return { _deleted: { $eq: isTrue } }
    case 'epub_finished':
    case 'epubFinished':
      return exists('source_specific_data.epub.finished_at', isTrue)
  }
}

function getQueryFromHasValue(value: string, has: boolean): MangoSelector | undefined {
  switch (value) {
    case 'highlights':
      return has ? documentHasHighlightsQuery : documentDoesntHaveHighlightsQuery
    case 'tags':
      return has ? documentHasTagsQuery : documentDoesntHaveTagsQuery
    case 'notes':
    case 'note':
      return has ? documentHasNotesQuery : documentDoesntHaveNotesQuery
    default:
      // An unknown word puts no restriction on the query, so `has:links` leaves all documents in.
      return undefined
  }
}

function convertDateNode(key: DateKey, operator: TypeOperator, value: string): MangoSelector {
  refuseContains(key, operator)
  const field = keyMap[key]
  const expectedDate = getValueFromDateKey({ value, operator })
  const condition = getDateTypeQueryFromKey({ expectedDate, operator })
  // Only the operator "not" yields a `$not`. Its range is unwrapped first, so that the bounds can
  // be shifted like those of a plain condition and the finished selector negated as a whole.
  const isNegated = '$not' in condition
  const times = (isNegated ? condition.$not : condition) as Record<string, number>
  const selector = { [field]: key === 'published' ? mapValues(times, toDatestampTime) : times }
  // The storage has no SQL for "not in a range": before it, after it, or without a date.
  return isNegated ? negateQuery(selector) : selector
}

/**
 * Where a local time lies among the days that are stored as midnight UTC. A day comes just after its
 * midnight, so that it counts in whatever begins with it, also where the clocks skip that midnight.
 */
function toDatestampTime(time: number): number {
  // Local midnight of March 12 turns into March 11, 23:59:59.999 UTC, so a document stored at
  // midnight UTC of March 12 lies after it. The end of that day turns into 23:59:59.998 UTC, which
  // still leaves out March 13.
  const before = new Date(time - 1)
  // The offset from UTC is told in whole minutes, and was none of these before there were time zones.
  return Date.UTC(
    before.getFullYear(),
    before.getMonth(),
    before.getDate(),
    before.getHours(),
    before.getMinutes(),
    before.getSeconds(),
    before.getMilliseconds(),
  )
}

export function getDateTypeQueryFromKey({
  expectedDate,
  operator,
}: {
  expectedDate: number
  operator: TypeOperator
}): Record<string, unknown> {
  switch (operator) {
    case TypeOperator.Fuzzy:
    case TypeOperator.Exact:
      // The range ends with the day on which it starts. On 2024-03-13, "last week" therefore means
      // March 6 alone, and "3 hours ago" runs from that hour to the end of its day.
      return { $gte: expectedDate, $lte: endOfDay(expectedDate).getTime() }
    case TypeOperator.Not:
      return {
        $not: {
          $gte: startOfDay(expectedDate).getTime(),
          $lt: endOfDay(expectedDate).getTime(),
        },
      }
    default:
      return { [arrayTypeOperatorMap[operator]]: expectedDate }
  }
}

/**
 * The position of a word is its number, so the order must not change.
 */
const NUMBER_WORDS = [
  'zero',
  'one',
  'two',
  'three',
  'four',
  'five',
  'six',
  'seven',
  'eight',
  'nine',
  'ten',
  'eleven',
  'twelve',
  'thirteen',
  'fourteen',
  'fifteen',
  'sixteen',
  'seventeen',
  'eighteen',
  'nineteen',
  'twenty',
]

const DATE = /\d{4}-(?:0[1-9]|1[0-2])-(?:0[1-9]|[12]\d|3[01])/

/** Days count as a whole: "before" and "after" a day both include it. */
export function getValueFromDateKey({
  value,
  operator,
}: {
  value: string
  operator: TypeOperator
}): number {
  // Phrases have no hyphen and dates must have one; the parser tells them apart in the same way.
  if (!value.includes('-')) {
    return getTimeFromWords(value)
  }
  // A typed date stands for its last second here and for its first minute otherwise.
  // `saved__before:2024-03-12` thus compares with 23:59:59 of that day, whereas phrases such as
  // "last week" get no such shift.
  const isUpperEnd =
    operator === TypeOperator.LessThan ||
    operator === TypeOperator.LessThanOrEqual ||
    operator === TypeOperator.Before
  // The pattern is tested first because `Date` would also read many other notations. The added
  // time makes it a local one; a bare date would be taken as UTC.
  const time = DATE.test(value)
    ? parseDate(`${value} ${isUpperEnd ? '23:59:59' : '00:00'}`).getTime()
    : Number.NaN
  if (Number.isNaN(time)) {
    throw new FilterQueryError('Invalid date value')
  }
  return time
}

/** "today", "last week", "three days ago". */
function getTimeFromWords(value: string): number {
  const [countWord = '', unit = ''] = value.toLowerCase().split(' ')
  const now = new Date()
  const today = startOfDay(now)
  if (countWord === 'today') {
    return today.getTime()
  }
  if (countWord === 'yesterday') {
    // Counts calendar days, so the result is the start of a day even if the clocks changed in
    // between.
    return subDays(today, 1).getTime()
  }
  const numberWord = NUMBER_WORDS.indexOf(countWord)
  // "last" gives 1, "three" gives 3 by its position in the list, and "3" is read as a number.
  const count = countWord === 'last' ? 1 : numberWord === -1 ? Number(countWord) : numberWord
  // Catches both zero and NaN, so "zero days ago" and "few days ago" are refused.
  if (!count) {
    throw new FilterQueryError('Invalid time value')
  }
  switch (unit.replace(/s$/, '')) {
    case 'year':
      return subYears(today, count).getTime()
    case 'month':
      return subMonths(today, count).getTime()
    case 'week':
      return subWeeks(today, count).getTime()
    case 'day':
      return subDays(today, count).getTime()
    case 'hour':
      // Hours count from this moment, the larger units from the start of today. At noon, "3 hours
      // ago" is 09:00 and "1 day ago" is yesterday's midnight.
      return subHours(now, count).getTime()
    default:
      throw new FilterQueryError('Invalid time value')
  }
}

/** Reads a date in whatever way the platform can. Some engines want slashes in place of hyphens. */
export function parseDate(value: string | number | Date): Date {
  const date = new Date(value)
  // Only a string gets a second attempt. The result may still be an invalid date, which the caller
  // has to test for.
  return Number.isNaN(date.getTime()) && typeof value === 'string'
    ? new Date(value.replaceAll('-', '/'))
    : date
}

/**
 * "Contains" is mapped to a text pattern, which makes no sense for numbers and dates, so both
 * converters call this before they look at the value.
 */
function refuseContains(key: string, operator: TypeOperator): void {
  if (operator === TypeOperator.Contains) {
    throw new FilterQueryError(
      `"${key}${operator}" doesn't work: ${key} holds no text. Use "${key}:" instead.`,
    )
  }
}
