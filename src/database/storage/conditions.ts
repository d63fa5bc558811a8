import { escapeRegExp, groupBy, map, partition, size, uniq } from 'lodash-es'
import { findLookalikes } from '#/foundations/text/lookalikes'
import type { SqliteValue } from '#/platform/sqlite/types'

/**
 * What a document query means. Each rule stands here twice, as SQL for the stored rows and as a test
 * of a record in memory: live queries apply changes to their results without asking SQLite again, so
 * the two must agree on every record.
 */

export interface Condition {
  sql: string
  params: SqliteValue[]
  matches(record: object): boolean
}

/** The query has to be answered by reading records and testing them one by one. */
export class UntranslatableOperatorError extends Error {
  readonly operator: string

  constructor(operator: string) {
    super(`operator ${operator} not implemented`)
    this.operator = operator
  }
}

// biome-ignore lint/suspicious/noExplicitAny: selectors hold values of any kind
type Selector = Record<string, any>

interface Field {
  sql: string
  params: SqliteValue[]
  read(record: object): SqliteValue
}

/** A value as SQLite's JSON functions give it back. */
function toSqlValue(value: unknown): SqliteValue {
  if (value === undefined || value === null) {
    return null
  }
  if (typeof value === 'boolean') {
    return value ? 1 : 0
  }
  return typeof value === 'object' ? JSON.stringify(value) : (value as string | number)
}

/** Splits at the dots; a name in double quotes, such as a tag's, may hold dots itself. */
const parsePath = (path: string): string[] =>
  (path.match(/"[^"]*"|[^.]+/g) ?? []).map((name) => name.replace(/^"(.*)"$/s, '$1'))

export function makeField(primaryPath: string, path: string): Field {
  const keys = parsePath(path)
  const read = (record: object) => {
    let value: unknown = record
    for (const key of keys) {
      if (typeof value !== 'object' || value === null || Array.isArray(value)) {
        return null
      }
      value = Object.hasOwn(value, key) ? (value as Record<string, unknown>)[key] : null
    }
    return toSqlValue(value)
  }
  if (path === primaryPath) {
    return { sql: 'id', params: [], read }
  }
  // Spelled like the index expressions, so that the indexes serve. A path that holds more than plain
  // names, such as a tag, is bound: no user's text becomes part of a statement.
  return /^[\w.]+$/.test(path)
    ? { sql: `JSON_EXTRACT(data, '$.${path}')`, params: [], read }
    : { sql: 'JSON_EXTRACT(data, ?)', params: [`$.${path.replaceAll('\\', '')}`], read }
}

const rankOf = (value: SqliteValue) => (value === null ? 0 : typeof value === 'number' ? 1 : 2)

/** Puts 16-bit units into the order of code points: those of the higher planes come last. */
const toCodePointOrder = (unit: number) =>
  unit >= 0xe000 ? unit - 0x800 : unit >= 0xd800 ? unit + 0x2000 : unit

/** SQLite compares texts by code point, JavaScript by 16-bit unit. */
function compareTexts(a: string, b: string): number {
  const length = Math.min(a.length, b.length)
  for (let index = 0; index < length; index++) {
    const unitA = a.charCodeAt(index)
    const unitB = b.charCodeAt(index)
    if (unitA !== unitB) {
      return toCodePointOrder(unitA) - toCodePointOrder(unitB)
    }
  }
  return a.length - b.length
}

/** SQLite's order of values: nothing, then numbers, then texts. */
export function compareSqlValues(a: SqliteValue, b: SqliteValue): number {
  if (a === b) {
    return 0
  }
  const difference = rankOf(a) - rankOf(b)
  if (difference !== 0) {
    return difference
  }
  return typeof a === 'string' ? compareTexts(a, b as string) : (a as number) - (b as number)
}

interface Comparison {
  sql: string
  params: SqliteValue[]
  matches(actual: SqliteValue): boolean
}

type Operator = (field: string, value: unknown) => Comparison

const isNull = (field: string): Comparison => ({
  sql: `${field} IS NULL`,
  params: [],
  matches: (actual) => actual === null,
})

const isPresent = (field: string): Comparison => ({
  sql: `${field} IS NOT NULL`,
  params: [],
  matches: (actual) => actual !== null,
})

const inOrder =
  (sign: string, accepts: (difference: number) => boolean): Operator =>
  (field, value) => {
    const expected = toSqlValue(value)
    return {
      sql: `${field}${sign}?`,
      params: [expected],
      matches: (actual) =>
        actual !== null && expected !== null && accepts(compareSqlValues(actual, expected)),
    }
  }

/** A library holds more records than SQLite takes parameters in one statement. */
const LONGEST_BOUND_LIST = 999

/** What stands between the brackets of an `IN`. */
export function bindList(values: readonly SqliteValue[]): Pick<Condition, 'sql' | 'params'> {
  return values.length > LONGEST_BOUND_LIST
    ? { sql: 'SELECT value FROM json_each(?)', params: [JSON.stringify(values)] }
    : { sql: values.map(() => '?').join(','), params: [...values] }
}

/** SQLite itself ignores the case of ASCII letters only. */
const getCases = (letter: string): string =>
  findLookalikes(letter) ??
  uniq([letter, letter.toLowerCase(), letter.toUpperCase()])
    .filter((each) => Array.from(each).length === 1)
    .join('')

const inAnyCase = (text: string, escapeLetter: (letter: string) => string): string =>
  Array.from(text, (letter) => {
    const cases = getCases(letter)
    return cases.length > letter.length ? `[${cases}]` : escapeLetter(letter)
  }).join('')

/**
 * Literal text anywhere in the field, letters in any case. Unless a backslash stands before them, ".*" stands for any
 * text, and "^" and "$" for the ends of the field.
 */
const containsText: Operator = (field, pattern) => {
  if (typeof pattern !== 'string') {
    throw new Error('$regex value is not a string')
  }
  // Any text stands between them.
  const parts = ['', '']
  let isOpen = true
  for (const [token, end, escaped] of pattern.matchAll(/(^\^|\$$)|\\(.)|\.\*|./gsu)) {
    if (end === '^') {
      parts.shift()
    } else if (end) {
      isOpen = false
    } else if (token === '.*') {
      parts.push('')
    } else {
      parts[parts.length - 1] += escaped ?? token
    }
  }
  if (isOpen) {
    parts.push('')
  }
  const wanted = new RegExp(
    `^${parts.map((part) => inAnyCase(part, escapeRegExp)).join('.*')}$`,
    'su',
  )
  return {
    sql: `${field} GLOB ?`,
    params: [
      parts.map((part) => inAnyCase(part, (sign) => sign.replace(/[*?[]/, '[$&]'))).join('*'),
    ],
    matches: (actual) => actual !== null && wanted.test(String(actual)),
  }
}

const operators: Record<string, Operator> = {
  $eq: (field, value) =>
    toSqlValue(value) === null ? isNull(field) : inOrder('=', (order) => order === 0)(field, value),

  /** A missing field differs from every value. */
  $ne: (field, value) => {
    const unwanted = toSqlValue(value)
    return {
      sql: `${field} IS NOT ?`,
      params: [unwanted],
      matches: (actual) => actual !== unwanted,
    }
  },

  $gt: inOrder('>', (order) => order > 0),
  $gte: inOrder('>=', (order) => order >= 0),
  $lt: inOrder('<', (order) => order < 0),
  $lte: inOrder('<=', (order) => order <= 0),

  $exists: (field, value) => (value ? isPresent(field) : isNull(field)),

  $in: (field, choices) => {
    const wanted = (choices as unknown[]).map(toSqlValue)
    const values = wanted.filter((value) => value !== null)
    if (values.length === 0 && wanted.length > 0) {
      return isNull(field)
    }
    const list = bindList(values)
    const isAmongValues = `${field} IN (${list.sql})`
    return {
      // A missing field is neither in a list nor outside it.
      sql: values.length < wanted.length ? `COALESCE(${isAmongValues}, TRUE)` : isAmongValues,
      params: list.params,
      matches: (actual) => wanted.includes(actual),
    }
  },

  /** A missing field matches no list but the empty one. */
  $nin: (field, choices) => {
    const unwanted = (choices as unknown[]).map(toSqlValue)
    const values = unwanted.filter((value) => value !== null)
    if (values.length === 0 && unwanted.length > 0) {
      return isPresent(field)
    }
    const list = bindList(values)
    return {
      sql: `${field} NOT IN (${list.sql})`,
      params: list.params,
      matches: (actual) => values.length === 0 || (actual !== null && !values.includes(actual)),
    }
  },

  $regex: containsText,
}

const isOperatorMap = (value: unknown): value is Selector =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

function compare(field: Field, operator: Operator, value: unknown): Condition {
  const { sql, params, matches } = operator(field.sql, value)
  return {
    sql,
    params: [...field.params, ...params],
    matches: (record) => matches(field.read(record)),
  }
}

function join(conditions: Condition[], word: 'AND' | 'OR'): Condition | undefined {
  if (conditions.length <= 1) {
    return conditions[0]
  }
  return {
    sql: `(${conditions.map(({ sql }) => sql).join(` ${word} `)})`,
    params: conditions.flatMap(({ params }) => params),
    matches:
      word === 'AND'
        ? (record) => conditions.every((condition) => condition.matches(record))
        : (record) => conditions.some((condition) => condition.matches(record)),
  }
}

/** What the one field of the selector has to be, where it asks for no more. */
function getOnlyValue(selector: Selector): unknown {
  const [wanted] = Object.values(selector)
  return size(selector) > 1
    ? undefined
    : isOperatorMap(wanted) && size(wanted) === 1
      ? wanted.$eq
      : wanted
}

/** A folder may hold more feeds than SQLite takes alternatives, and it looks up a list far sooner. */
function gatherValues(alternatives: Selector[]): Selector[] {
  const [values, others] = partition(alternatives, (it) =>
    ['string', 'number'].includes(typeof getOnlyValue(it)),
  )
  const lists = map(groupBy(values, Object.keys), (group, field) => ({
    [field]: { $in: group.map(getOnlyValue) },
  }))
  return [...lists, ...others]
}

function negate(primaryPath: string, selector: unknown, field: Field): Condition | undefined {
  if (isOperatorMap(selector) && '$regex' in selector) {
    const { sql, params, matches } = compare(field, containsText, String(selector.$regex))
    return {
      sql: `NOT (${sql})`,
      params,
      matches: (record) => field.read(record) !== null && !matches(record),
    }
  }
  const condition = isOperatorMap(selector) && compileSelector(primaryPath, selector, field)
  if (!condition) {
    throw new UntranslatableOperatorError('$not')
  }
  return {
    sql: `(${condition.sql}) IS NOT TRUE`,
    params: condition.params,
    matches: (record) => !condition.matches(record),
  }
}

/**
 * The condition of a selector. Nothing for one that asks for nothing, such as an empty list of
 * alternatives: it is left out wherever it stands.
 */
export function compileSelector(
  primaryPath: string,
  selector: Selector,
  field?: Field,
): Condition | undefined {
  const conditions = Object.entries(selector).map(([key, value]): Condition | undefined => {
    if (!key.startsWith('$')) {
      const inner = makeField(primaryPath, key)
      return isOperatorMap(value)
        ? compileSelector(primaryPath, value, inner)
        : compare(inner, operators.$eq!, value)
    }
    if (key === '$and' || key === '$or') {
      const members = key === '$or' && !field ? gatherValues(value) : (value as Selector[])
      const parts = members.map((part) => compileSelector(primaryPath, part, field))
      return join(
        parts.filter((part) => part !== undefined),
        key === '$and' ? 'AND' : 'OR',
      )
    }
    if (!field) {
      throw new Error(`cannot have selector operator on the top level ${key}`)
    }
    if (key === '$not') {
      return negate(primaryPath, value, field)
    }
    if (key === '$options') {
      return undefined
    }
    const operator = Object.hasOwn(operators, key) ? operators[key] : undefined
    if (!operator) {
      throw new UntranslatableOperatorError(key)
    }
    return compare(field, operator, value)
  })
  return join(
    conditions.filter((condition) => condition !== undefined),
    'AND',
  )
}
