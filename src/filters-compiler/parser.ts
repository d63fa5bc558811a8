import { allKeys, dateKeys, isKeyOf } from '#/filters-compiler/keyNames'
import { makeLogger } from '#/foundations/logger'

/**
 * The language of filtered views and lists, as in `tag:shortlist AND (in:inbox OR in:later)`. The
 * text is what is stored and synced: what it means must not change.
 */

export const TokenType = {
  Key: 'key',
  Value: 'value',
  OpenParen: 'openParen',
  CloseParen: 'closeParen',
  TypeOperator: 'typeOperator',
  LogicOperator: 'logicOperator',
} as const
export type TokenType = (typeof TokenType)[keyof typeof TokenType]

/** Tried in this order: the plain colon ends most of the others. */
export const TypeOperator = {
  GreaterThan: '__gt:',
  LessThan: '__lt:',
  GreaterThanOrEqual: '__gte:',
  LessThanOrEqual: '__lte:',
  After: '__after:',
  Before: '__before:',
  Contains: '__contains:',
  Exact: '__exact:',
  Fuzzy: ':',
  Not: '__not:',
} as const
export type TypeOperator = (typeof TypeOperator)[keyof typeof TypeOperator]

export const LogicalOperator = {
  OR: 'OR',
  AND: 'AND',
  NOT: 'NOT',
} as const
export type LogicalOperator = (typeof LogicalOperator)[keyof typeof LogicalOperator]

export const NodeType = {
  Logical: 'logical',
  Node: 'node',
} as const
export type NodeType = (typeof NodeType)[keyof typeof NodeType]

export interface FilterQueryToken {
  type: TokenType
  value: string
}

/** One condition. */
export interface FilterQueryNode {
  type: typeof NodeType.Node
  key: string
  operator: TypeOperator
  value: string
}

/** NOT means: the left side and not the right side. */
export interface FilterQueryLogical {
  type: typeof NodeType.Logical
  operator: LogicalOperator
  left: FilterQueryAst
  right: FilterQueryAst
}

export type FilterQueryAst = FilterQueryNode | FilterQueryLogical

export interface TokenizerResult {
  tokens: FilterQueryToken[]
  /** Empty when the text was read to its end. */
  errorMessage: string
}

export interface ParseResult {
  ast?: FilterQueryAst
  /** Written for the person who typed the query; empty on success. */
  errorMessage: string
}

const logger = makeLogger('parser')

const TYPE_OPERATORS = Object.values(TypeOperator)
const LOGICAL_OPERATORS = Object.values(LogicalOperator)
const LOGICAL_OPERATOR_TEXTS = LOGICAL_OPERATORS.flatMap((word) => [word, word.toLowerCase()])

export const isNextString = ({
  input,
  subString,
  currentIndex,
}: {
  input: string
  subString: string
  currentIndex: number
}): boolean => input.startsWith(subString, currentIndex)

const findTypeOperator = (input: string, index: number): TypeOperator | undefined =>
  TYPE_OPERATORS.find((subString) => isNextString({ input, subString, currentIndex: index }))

/** Needs a blank before it but none after it. */
const findLogicalOperator = (input: string, index: number): LogicalOperator | undefined => {
  if (input[index - 1] !== ' ') {
    return undefined
  }
  return LOGICAL_OPERATOR_TEXTS.find((subString) =>
    isNextString({ input, subString, currentIndex: index }),
  )?.toUpperCase() as LogicalOperator | undefined
}

const belongsToUnquotedValue = (input: string, index: number): boolean =>
  index < input.length && !'"()'.includes(input[index]!) && !findLogicalOperator(input, index)

const QUOTED_LOW = /(?<=:)„(?=[^"“”]*["“”])/g
const QUOTED_BY_ANGLES = new RegExp(
  `(?<=:)[«»]([^"«»]*)[«»](?= *(?:$|\\)| (?:${LOGICAL_OPERATOR_TEXTS.join('|')})))`,
  'g',
)

/**
 * Phones write the quotation marks of their language. Low ones and angles count only around a whole value: a name may
 * hold them. All characters keep their places.
 */
export const straightenQuotes = (query: string): string =>
  query.replace(QUOTED_LOW, '"').replace(QUOTED_BY_ANGLES, '"$1"').replace(/[“”]/g, '"')

/** None of a query that can't be read to its end: what comes before may name another tag. */
export function getTokens(query: string): FilterQueryToken[] {
  const { tokens, errorMessage } = tokenizer(query)
  return errorMessage ? [] : tokens
}

/** Cuts a query into its tokens; stops at the first character that it can't read. */
export function tokenizer(query: string): TokenizerResult {
  const input = straightenQuotes(query).replace(/\r?\n/g, ' ')
  const tokens: FilterQueryToken[] = []
  const fail = (errorMessage: string): TokenizerResult => ({ tokens, errorMessage })
  if (input === '') {
    return fail('Please, enter a filter query')
  }

  let index = 0
  /** Moves on while the test holds and returns what was passed. */
  const readWhile = (test: () => boolean): string => {
    const start = index
    while (test()) {
      index++
    }
    return input.slice(start, index)
  }

  while (index < input.length) {
    const character = input[index]!

    if (character === '(' || character === ')') {
      const type = character === '(' ? TokenType.OpenParen : TokenType.CloseParen
      tokens.push({ type, value: character })
      index++
      continue
    }

    if (character === ' ') {
      index++
      continue
    }

    const typeOperator = findTypeOperator(input, index)
    if (typeOperator) {
      tokens.push({ type: TokenType.TypeOperator, value: typeOperator })
      index += typeOperator.length
      if (belongsToUnquotedValue(input, index)) {
        const value = readWhile(() => belongsToUnquotedValue(input, index)).trim()
        tokens.push({ type: TokenType.Value, value })
      }
      continue
    }

    const logicalOperator = findLogicalOperator(input, index)
    if (logicalOperator) {
      tokens.push({ type: TokenType.LogicOperator, value: logicalOperator })
      index += logicalOperator.length
      continue
    }

    if (/[A-Za-z_]/.test(character)) {
      const key = readWhile(
        () => /[A-Za-z_]/.test(input[index] ?? '') && !findTypeOperator(input, index),
      )
      tokens.push({ type: TokenType.Key, value: key.charAt(0).toLowerCase() + key.slice(1) })
      continue
    }

    if (character === '"') {
      const end = input.indexOf('"', index + 1)
      if (end === -1) {
        return fail('Missing closing double quote')
      }
      // Phones put narrow blanks inside French quotation marks.
      const value = input.slice(index + 1, end).replace(/^[\u00a0\u202f]|[\u00a0\u202f]$/g, '')
      tokens.push({ type: TokenType.Value, value })
      index = end + 1
      continue
    }

    const wholeCharacter = String.fromCodePoint(input.codePointAt(index)!)
    return fail(`Unexpected character ${wholeCharacter} after ${input.slice(0, index)}`)
  }
  return { tokens, errorMessage: '' }
}

class QueryError extends Error {}

export function parseFromQuery(query: string): ParseResult {
  if (query === '') {
    return { errorMessage: 'query is empty' }
  }
  const { tokens, errorMessage } = tokenizer(query)
  return errorMessage ? { errorMessage } : parseFromTokens(tokens)
}

/**
 * Reads one expression. There is no precedence: `a OR b AND c` is `a OR (b AND c)`. What follows a
 * closing parenthesis without an opening one is not read.
 */
export function parseFromTokens(tokens: FilterQueryToken[]): ParseResult {
  let index = 0

  const parseExpression = (): FilterQueryAst => {
    const token = tokens[index]
    if (token?.type === TokenType.Key) {
      const node = parseCondition(tokens.slice(index, index + 3))
      index += 3
      return parseRest(node)
    }
    if (token?.type === TokenType.OpenParen) {
      index++
      const group = parseExpression()
      if (index >= tokens.length) {
        throw new QueryError('Missing closing paren')
      }
      index++
      return parseRest(group)
    }
    throw new QueryError(token ? `Unexpected ${token.value}` : 'Missing expression')
  }

  const parseRest = (left: FilterQueryAst): FilterQueryAst => {
    const token = tokens[index]
    if (!token || token.type === TokenType.CloseParen) {
      return left
    }
    if (token.type !== TokenType.LogicOperator) {
      throw new QueryError(`Unexpected token ${token.value}`)
    }
    index++
    if (index >= tokens.length) {
      throw new QueryError(`Missing expression after ${token.value}`)
    }
    const operator = token.value as LogicalOperator
    return { type: NodeType.Logical, operator, left, right: parseExpression() }
  }

  try {
    return { ast: parseExpression(), errorMessage: '' }
  } catch (error) {
    if (error instanceof QueryError) {
      return { errorMessage: error.message }
    }
    throw error
  }
}

function parseCondition(tokens: FilterQueryToken[]): FilterQueryNode {
  const [keyToken, operator, value] = tokens
  const key = keyToken!.value
  if (!isKeyOf(allKeys, key)) {
    throw new QueryError(`Key ${key} not supported`)
  }
  if (!operator) {
    throw new QueryError(`Missing operator after ${key}`)
  }
  if (operator.type !== TokenType.TypeOperator) {
    throw new QueryError(`Unexpected ${operator.value} after ${key}`)
  }
  const start = `${key}${operator.value}`
  if (!value) {
    throw new QueryError(`Missing value after ${start}`)
  }
  if (value.type !== TokenType.Value) {
    throw new QueryError(`Unexpected ${value.value} after ${start}`)
  }
  if (isKeyOf(dateKeys, key) && !isDateValue(value.value)) {
    throw new QueryError(
      `Missing value after "${start}". Valid values: today, yesterday, or a number of hours, days, weeks, months, years, or a YYYY-MM-DD date.`,
    )
  }
  return {
    type: NodeType.Node,
    key,
    operator: operator.value as TypeOperator,
    value: value.value,
  }
}

const DATE_UNIT = /^(year|month|week|day|hour)s?$/

/** "2024-02-29", "today", "last week", "3 days ago". Whether the date exists is tested later. */
function isDateValue(value: string): boolean {
  const [count = '', unit, ago, ...further] = value.split(' ')
  if (count.includes('-')) {
    return true
  }
  if (count === 'today' || count === 'yesterday') {
    return unit === undefined
  }
  if (!count || !unit || !DATE_UNIT.test(unit)) {
    return false
  }
  return ago === undefined || (ago === 'ago' && count !== 'last' && further.length === 0)
}

/** Values lose their quotes. */
export const getQueryFromTokens = (tokens: FilterQueryToken[]): string =>
  tokens
    .map(({ type, value }) => (type === TokenType.LogicOperator ? ` ${value} ` : value))
    .join('')

/** Values lose their quotes. */
export function getQueryFromAst(ast: FilterQueryAst): string {
  if (ast.type === NodeType.Node) {
    return `${ast.key}${ast.operator}${ast.value}`
  }
  const left = getQueryFromAst(ast.left)
  return `${ast.left.type === NodeType.Logical ? `(${left})` : left} ${ast.operator} ${getQueryFromAst(ast.right)}`
}

export function isEqualExpression(a: FilterQueryAst, b: FilterQueryAst): boolean {
  if (a.type === NodeType.Node) {
    return (
      b.type === NodeType.Node &&
      a.key === b.key &&
      a.operator === b.operator &&
      a.value === b.value
    )
  }
  return (
    b.type === NodeType.Logical &&
    a.operator === b.operator &&
    isEqualExpression(a.left, b.left) &&
    isEqualExpression(a.right, b.right)
  )
}

/** The tree without what the test refuses; a side left alone takes the place of its parent. */
export function filter(
  isKept: (ast: FilterQueryAst) => boolean,
  ast: FilterQueryAst,
): FilterQueryAst | undefined {
  if (!isKept(ast)) {
    return undefined
  }
  if (ast.type === NodeType.Node) {
    return ast
  }
  const left = filter(isKept, ast.left)
  const right = filter(isKept, ast.right)
  return left && right ? { ...ast, left, right } : (left ?? right)
}

export const dropChild = (ast: FilterQueryAst, child: FilterQueryAst): FilterQueryAst | undefined =>
  filter((part) => !isEqualExpression(part, child), ast)

/** Takes one condition out of a query, wherever it stands. A broken query stays as it is. */
export function removeSubQueryFromQuery({
  query,
  subQuery,
}: {
  query: string
  subQuery: string
}): string {
  if (query === subQuery) {
    return ''
  }
  const { ast } = parseFromQuery(query)
  const { ast: subAst } = parseFromQuery(subQuery)
  if (!ast || !subAst) {
    logger.error('User tried to remove a subquery either from or using broken filter queries', {
      query,
      subQuery,
    })
    return query
  }
  const rest = dropChild(ast, subAst)
  return rest ? getQueryFromAst(rest) : ''
}
