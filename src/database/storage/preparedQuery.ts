/*
 * Turns a filled query into pieces of SQL with their parameters, and into a matcher and a
 * comparator for records in memory. The sort is always translated. If the selector holds an
 * operator that SQL lacks, WHERE stays empty and RxDB's own matcher takes over the test.
 */
import { type FilledMangoQuery, getQueryMatcher, type RxJsonSchema } from 'rxdb'
import {
  type Condition,
  compareSqlValues,
  compileSelector,
  makeField,
  UntranslatableOperatorError,
} from '#/database/storage/conditions'
import type { SqliteValue } from '#/platform/sqlite/types'

// biome-ignore lint/suspicious/noExplicitAny: queries of any collection
type AnyQuery = FilledMangoQuery<any>
// biome-ignore lint/suspicious/noExplicitAny: schemas of any collection
type AnySchema = RxJsonSchema<any>

/** A document query as SQL and as functions that say the same of records in memory. */
export interface PreparedSQLiteQuery {
  where: string
  whereParams: SqliteValue[]
  orderBy: string
  orderParams: SqliteValue[]
  limit: number | undefined
  skip: number
  /** An operator that SQL doesn't express: every record has to be tested in memory. */
  nonImplementedOperator?: string
  matches(record: object): boolean
  compare(a: object, b: object): number
}

const getPrimaryPath = ({ primaryKey }: AnySchema): string =>
  typeof primaryKey === 'string' ? primaryKey : String(primaryKey.key)

export function mangoQuerySortToSQL(
  primaryPath: string,
  sort: AnyQuery['sort'],
): Pick<PreparedSQLiteQuery, 'orderBy' | 'orderParams' | 'compare'> {
  // Each part of the sort is read for its first entry alone, so it should name one field. A
  // direction other than "desc" counts as ascending.
  const parts = sort.map((part) => {
    const [path, direction] = Object.entries(part)[0]!
    return { field: makeField(primaryPath, path), isDescending: direction === 'desc' }
  })
  const expressions = parts.map(
    ({ field, isDescending }) => `${field.sql} ${isDescending ? 'DESC' : 'ASC'}`,
  )
  return {
    orderBy: `ORDER BY ${expressions.join(', ')}`,
    orderParams: parts.flatMap(({ field }) => field.params),
    // A later field decides only between records that are equal in all the earlier ones.
    compare(a, b) {
      for (const { field, isDescending } of parts) {
        const difference = compareSqlValues(field.read(a), field.read(b))
        if (difference !== 0) {
          return isDescending ? -difference : difference
        }
      }
      return 0
    },
  }
}

/** The platform's matcher reads a quoted name in a path as part of the name. */
function unquotePaths(selector: unknown): unknown {
  if (Array.isArray(selector)) {
    return selector.map(unquotePaths)
  }
  if (typeof selector !== 'object' || selector === null) {
    return selector
  }
  // Only keys change: `tags."my tag"` becomes `tags.my tag`, while a quoted text among the values
  // stays as it is.
  return Object.fromEntries(
    Object.entries(selector).map(([key, value]) => [
      key.replace(/"([^"]*)"/g, '$1'),
      unquotePaths(value),
    ]),
  )
}

export function customPrepareSQLiteQuery(schema: AnySchema, query: AnyQuery): PreparedSQLiteQuery {
  const primaryPath = getPrimaryPath(schema)
  // A limit of 0 becomes undefined, just like a missing one.
  const common = {
    ...mangoQuerySortToSQL(primaryPath, query.sort),
    limit: query.limit || undefined,
    skip: query.skip || 0,
  }
  try {
    // Without a condition the selector asks for nothing, so WHERE is empty and each record
    // matches.
    const condition: Condition | undefined = compileSelector(primaryPath, query.selector)
    return {
      ...common,
      where: condition ? `WHERE ${condition.sql}` : '',
      whereParams: condition?.params ?? [],
      matches: condition?.matches ?? (() => true),
    }
  } catch (error) {
    // Mistakes in the query itself, such as a `$regex` that is no string, go on to the caller.
    if (!(error instanceof UntranslatableOperatorError)) {
      throw error
    }
    const selector = unquotePaths(query.selector) as AnyQuery['selector']
    return {
      ...common,
      where: '',
      whereParams: [],
      nonImplementedOperator: error.operator,
      matches: getQueryMatcher(schema, { ...query, selector }),
    }
  }
}
