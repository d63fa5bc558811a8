import { isEqual } from 'lodash-es'
import {
  type FilterQueryAst,
  type FilterQueryLogical,
  LogicalOperator,
  NodeType,
  parseFromQuery,
} from '#/filters-compiler/parser'
import { astToDatabaseQueryNode, FilterQueryError } from '#/filters-compiler/queryKeys'
import {
  isFirstClassDocumentQuery,
  makeRandomSortRules,
  mangoSelectorCombinators,
  negateQuery,
} from '#/filters-compiler/selectors'
import { getQueryOfView } from '#/filters-compiler/viewConstants'
import {
  DocumentLocation,
  FeedDocumentLocation,
  SortKey,
  SplitByKey,
} from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type {
  FilteredView,
  MangoQuery,
  MangoSelector,
  MangoSort,
  SortRule,
} from '#/foundations/stateTypes'

const { $and, $or } = mangoSelectorCombinators

export interface CompiledQueryOptions {
  /** Applied to every result before a list shows it. */
  postProcessData?: <Listed extends Document>(documents: Listed[]) => Listed[]
}

/** Either a query, or the message that says why there is none. */
export interface CompiledQuery {
  mangoQuery?: MangoQuery
  databaseHookOptions?: CompiledQueryOptions
  errorMessage?: string
}

export interface QueryToCompile {
  /** "*" selects every document. */
  query: string
  sortRules?: SortRule[]
  splitBy?: SplitByKey
  splitByValue?: string | null
  /**
   * When the list was opened: documents whose seen status changes later stay in their tab until it
   * is opened again.
   */
  seenStatusChangedAtThreshold?: number
  /** Also shows what was saved from the feeds since the list was opened. */
  isDigestView?: boolean
}

/** Nothing when the query puts no restriction. */
export const astToDatabaseQuery = (ast: FilterQueryAst): MangoSelector | undefined =>
  ast.type === NodeType.Node ? astToDatabaseQueryNode(ast) : astToDatabaseQueryLogical(ast)

export function astToDatabaseQueryLogical({
  operator,
  left: leftAst,
  right: rightAst,
}: FilterQueryLogical): MangoSelector | undefined {
  const left = astToDatabaseQuery(leftAst)
  const right = astToDatabaseQuery(rightAst)
  if (!left || !right) {
    return operator === LogicalOperator.NOT && right ? negateQuery(right) : (left ?? right)
  }
  switch (operator) {
    case LogicalOperator.OR:
      return isNewOrLater(left, right)
        ? { 'localOnly.indexFields.isNewOrLater': 1 }
        : $or([left, right])
    case LogicalOperator.AND:
      return $and([left, right])
    case LogicalOperator.NOT:
      return $and([left, negateQuery(right)])
  }
}

/** One indexed comparison serves the commonest pair of locations. */
function isNewOrLater(left: MangoSelector, right: MangoSelector): boolean {
  const isNew = (selector: MangoSelector) => isEqual(selector, { triage_status: 'new' })
  const isLater = (selector: MangoSelector) => isEqual(selector, { triage_status: 'later' })
  return (isNew(left) && isLater(right)) || (isLater(left) && isNew(right))
}

/** Why a query that a person wrote can't be used, if it can't. */
export const findMistakeInQuery = (query: string): string | undefined =>
  parseFromQuery(query).errorMessage || convertQueryToDatabaseQuery({ query }).errorMessage

/** Turns what defines a list into one query. Callers add their own limit. */
export function convertQueryToDatabaseQuery({
  query,
  sortRules,
  splitBy,
  splitByValue,
  seenStatusChangedAtThreshold: threshold,
  isDigestView = false,
}: QueryToCompile): CompiledQuery {
  let querySelector: MangoSelector | undefined
  if (query !== '*') {
    const { ast, errorMessage } = parseFromQuery(query)
    if (!ast) {
      return { errorMessage }
    }
    try {
      querySelector = astToDatabaseQuery(ast)
    } catch (error) {
      if (error instanceof FilterQueryError) {
        return { errorMessage: error.message }
      }
      throw error
    }
  }

  const manualOverride = findManualOverride(sortRules)
  const selector = $or([
    isDigestView && threshold !== undefined && { saved_from_feed_at: { $gt: threshold } },
    $and([
      isFirstClassDocumentQuery,
      manualOverride && { id: { $in: manualOverride } },
      getSplitSelector(splitBy, splitByValue, threshold),
      querySelector,
    ]),
  ])
  const { mangoQuerySortRules, databaseHookOptions } = convertSortRuleToDatabaseSort(sortRules)
  return { mangoQuery: { selector, sort: mangoQuerySortRules, skip: 0 }, databaseHookOptions }
}

function getSplitSelector(
  splitBy: SplitByKey | undefined,
  value: string | null | undefined,
  threshold: number | undefined,
): MangoSelector | undefined {
  if (!value) {
    return undefined
  }
  switch (splitBy) {
    case SplitByKey.DocumentLocation:
      return { triage_status: value }
    case SplitByKey.Seen: {
      // Addresses say "true", feed lists say "seen".
      const isSeen = value === 'true' || value === FeedDocumentLocation.Seen
      if (threshold === undefined) {
        return { 'localOnly.indexFields.firstOpenedAtExists': isSeen }
      }
      const field = isSeen ? 'showInSeenAfter' : 'showInUnseenAfter'
      return { [`localOnly.indexFields.${field}`]: { $gt: threshold } }
    }
    default:
      return undefined
  }
}

export function convertSortRuleToDatabaseSort(sortRules: SortRule[] = []): {
  mangoQuerySortRules: MangoSort[]
  databaseHookOptions: CompiledQueryOptions
} {
  const manualOverride = findManualOverride(sortRules)
  return {
    mangoQuerySortRules: sortRules.filter((rule) => !rule.manualOverride).flatMap(toSort),
    databaseHookOptions: manualOverride
      ? { postProcessData: (documents) => putInOrder(documents, manualOverride) }
      : {},
  }
}

const findManualOverride = (sortRules: SortRule[] = []): string[] | undefined =>
  sortRules.find((rule) => rule.manualOverride)?.manualOverride

function toSort({ key, order }: Pick<SortRule, 'key' | 'order'>): MangoSort[] {
  switch (key) {
    case SortKey.Random:
      return makeRandomSortRules()
    case SortKey.ReadingProgress:
      return [{ 'localOnly.indexFields.readingPosition_scrollDepth': order }]
    case SortKey.WordCount:
      // Reading and listening times sort together.
      return [{ 'localOnly.indexFields.length_in_seconds': order }]
    case SortKey.UpdatedAt:
      return [{ '_meta.lwt': order }]
    case SortKey.Author:
    case SortKey.Category:
    case SortKey.Title:
    case SortKey.LastOpenedAt:
      return [{ [`localOnly.indexFields.${key}`]: order }]
    case SortKey.Published:
      // Only the day is known, and a feed's posts are saved in the order of their times.
      return [
        { [`localOnly.indexFields.${key}`]: order },
        ...toSort({ key: SortKey.SavedAt, order }),
      ]
    case SortKey.LastStatusUpdate:
    case SortKey.SavedAt:
      // The index on the inverted time runs forwards.
      return [{ [`localOnly.indexFields.${key}${order === 'desc' ? '_desc' : ''}`]: 'asc' }]
    default:
      return [{ [key]: order }]
  }
}

function putInOrder<Listed extends Document>(documents: Listed[], ids: string[]): Listed[] {
  const documentsById = new Map(documents.map((document) => [document.id, document]))
  return ids.flatMap((id) => documentsById.get(id) ?? [])
}

/** The list of a library location, the inbox unless another is given. */
export function getLibraryDatabaseQuery({
  filterByDocumentLocation = DocumentLocation.New,
  filterByFeedDocumentLocation,
  sortRules,
  firstOpenedBefore,
  isDigestView = false,
}: {
  filterByDocumentLocation?: DocumentLocation
  filterByFeedDocumentLocation?: FeedDocumentLocation
  sortRules?: SortRule[]
  firstOpenedBefore?: number
  isDigestView?: boolean
}): CompiledQuery {
  const isFeed = filterByDocumentLocation === DocumentLocation.Feed
  return convertQueryToDatabaseQuery({
    query: `triage_status:${filterByDocumentLocation}`,
    sortRules,
    ...(isFeed && { splitBy: SplitByKey.Seen, splitByValue: filterByFeedDocumentLocation }),
    seenStatusChangedAtThreshold: firstOpenedBefore,
    isDigestView,
  })
}

/** For counting a view's documents; the first one is the most recently moved. */
export function getLastUpdatedMangoQueryFromView(
  view: Pick<FilteredView, 'query' | 'splitBy' | 'rssFolderId' | 'sortRules'>,
  documentLocations: string[],
  seenStatusChangedAtThreshold?: number,
): MangoQuery | undefined {
  return convertQueryToDatabaseQuery({
    query: getQueryOfView(view),
    splitBy: view.splitBy,
    splitByValue: view.splitBy && getSplitByDefaultValue(view.splitBy, documentLocations),
    seenStatusChangedAtThreshold,
    sortRules: [
      { id: '1', key: SortKey.LastStatusUpdate, order: 'desc' },
      // An order made by hand, as the digest's, also says which documents belong.
      ...(view.sortRules ?? []).filter((rule) => rule.manualOverride),
    ],
  }).mangoQuery
}

/** The first tab of a split view. */
export function getSplitByDefaultValue(
  splitBy: SplitByKey,
  documentLocations: string[],
): string | null {
  switch (splitBy) {
    case SplitByKey.Seen:
      return 'false'
    case SplitByKey.DocumentLocation:
      return (
        documentLocations.find((location) => location !== DocumentLocation.Feed) ??
        DocumentLocation.Later
      )
    default:
      return null
  }
}
