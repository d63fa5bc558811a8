import { isEqual, isPlainObject, random, shuffle, sortBy } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import { isFirstClassDocument } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import type { MangoQuery, MangoSelector, MangoSort } from '#/foundations/stateTypes'

type SelectorPart = MangoSelector | false | null | undefined

const combine = (
  operator: '$and' | '$or',
  parts: SelectorPart[],
  arrange = (members: MangoSelector[]) => members,
): MangoSelector => {
  const present = parts.filter((part): part is MangoSelector => Boolean(part))
  if (present.length === 1) {
    return present[0]!
  }
  const members = present.flatMap((part) => {
    const isOnlyList = operator in part && Object.keys(part).length === 1
    return isOnlyList ? (part[operator] as MangoSelector[]) : [part]
  })
  return { [operator]: arrange(members) }
}

const hasOperator = (selector: MangoSelector): boolean =>
  Object.keys(selector).some((key) => key.startsWith('$'))

/** Conditions on fields first, the fewer the earlier; lists of conditions last. */
const simplestFirst = (members: MangoSelector[]): MangoSelector[] =>
  sortBy(members, [hasOperator, (member) => (hasOperator(member) ? 0 : Object.keys(member).length)])

/** Join selectors, leaving out what is empty and lifting lists of the same kind. */
export const mangoSelectorCombinators = {
  $and: (parts: SelectorPart[] = []): MangoSelector => combine('$and', parts),
  $or: (parts: SelectorPart[] = []): MangoSelector => combine('$or', parts, simplestFirst),
}
const { $and, $or } = mangoSelectorCombinators

/** Every saved item has a location; highlights and notes have none. */
export const isFirstClassDocumentQuery: MangoSelector = {
  'localOnly.indexFields.triage_status_exists': 1,
}

export const isDocumentThatCanBeSharedQuery: MangoSelector = $or(
  [
    Category.Article,
    Category.Email,
    Category.PDF,
    Category.RSS,
    Category.Tweet,
    Category.Video,
  ].map((category) => ({ category })),
)

export const documentHasHighlightsQuery: MangoSelector = {
  'localOnly.indexFields.hasHighlights': 1,
}
export const documentDoesntHaveHighlightsQuery: MangoSelector = {
  'localOnly.indexFields.hasHighlights': 0,
}

export const documentHasTagsQuery: MangoSelector = { tags: { $exists: true, $ne: {} } }
export const documentDoesntHaveTagsQuery: MangoSelector = $or([
  { tags: { $exists: false } },
  { tags: { $eq: {} } },
])

/** The document's own note, not those of its highlights. */
export const documentHasNotesQuery: MangoSelector = { notes: { $exists: true, $ne: '' } }
export const documentDoesntHaveNotesQuery: MangoSelector = $or([
  { notes: { $exists: false } },
  { notes: { $eq: '' } },
])

export const documentHasAnnotationsQuery: MangoSelector = $or([
  documentHasHighlightsQuery,
  documentHasTagsQuery,
  documentHasNotesQuery,
])
export const documentDoesntHaveAnnotationsQuery: MangoSelector = $and([
  documentDoesntHaveHighlightsQuery,
  documentDoesntHaveTagsQuery,
  documentDoesntHaveNotesQuery,
])

const OPPOSITES: Record<string, string> = {
  $eq: '$ne',
  $ne: '$eq',
  $in: '$nin',
  $nin: '$in',
  $gt: '$lte',
  $lte: '$gt',
  $lt: '$gte',
  $gte: '$lt',
}

/** A missing field is neither above nor below a value, neither in a list nor outside it. */
const OPERATORS_WITHOUT_MISSING = ['$in', '$nin', '$gt', '$gte', '$lt', '$lte', '$regex']

/** Computed for every document. */
const isIndexField = (field: string): boolean => field.startsWith('localOnly.')

/** Selects what the selector doesn't, with operators that the storage runs as SQL. */
export function negateQuery(selector: MangoSelector | undefined): MangoSelector {
  const negated = Object.entries(selector ?? {}).map(([key, value]) => {
    if (key === '$or' || key === '$and') {
      const members = (value as MangoSelector[])
        .filter((member) => !isEqual(member, isFirstClassDocumentQuery))
        .map(negateQuery)
      return { [key === '$or' ? '$and' : '$or']: members }
    }
    return negateField(key, value)
  })
  return negated.length > 1 ? { $or: negated } : (negated[0] ?? {})
}

function negateField(field: string, condition: unknown): MangoSelector {
  if (!isPlainObject(condition)) {
    return { [field]: { $ne: condition } }
  }
  const operators = condition as Record<string, unknown>
  const isMissingLeftOut =
    !isIndexField(field) && OPERATORS_WITHOUT_MISSING.some((operator) => operator in operators)
  const negated = [
    ...(isMissingLeftOut ? [{ [field]: { $eq: null } }] : []),
    ...negateOperators(field, operators),
  ]
  return negated.length === 1 ? negated[0]! : { $or: negated }
}

function negateOperators(field: string, operators: Record<string, unknown>): MangoSelector[] {
  if ('$regex' in operators) {
    return [{ [field]: { $not: operators } }]
  }
  return Object.entries(operators).map(([operator, operand]) => {
    if (operator === '$not') {
      return { [field]: operand }
    }
    if (operator === '$exists') {
      return { [field]: { $exists: !operand } }
    }
    const opposite = OPPOSITES[operator]
    return { [field]: opposite ? { [opposite]: operand } : { $not: { [operator]: operand } } }
  })
}

/** Whether deleted documents may be among what it selects. */
export const selectsDeleted = ({ _deleted, $and = [], $or = [] }: MangoSelector): boolean =>
  [true, { $eq: true }, { $ne: false }].some((condition) => isEqual(condition, _deleted)) ||
  [...$and, ...$or].some(selectsDeleted)

/**
 * The query of a list's tab of seen or of unseen documents. It hangs on the moment when the list was opened, so it
 * never comes back.
 */
export const isSplitBySeen = ({ selector }: MangoQuery): boolean =>
  /showInUnseenAfter|showInSeenAfter/.test(JSON.stringify(selector))

/** Matches the text as it is, in any case, anywhere in a field. */
export const makeRegexSelector = (text: string): { $regex: string; $options: string } => ({
  $regex: text.replace(/[-/\\^$*+?.()|[\]{}]/g, '\\$&'),
  $options: 'i',
})

/** The documents that have the tag (1) or lack it (0). */
export const makeDocsWithTagNameQuery = (
  tagName: string,
  exists: 0 | 1 = 1,
): { selector: MangoSelector } => ({
  // In quotes, so that a name with dots or blanks is one step of the path.
  selector: { [`tags."${tagName.trim().toLowerCase()}"`]: { $exists: exists } },
})

/** Another order at each call, made of numbers that every document holds. */
export const makeRandomSortRules = (): MangoSort[] =>
  shuffle(['randomNumber1', 'randomNumber2', 'randomNumber3', 'randomNumber4']).map((field) => ({
    [`localOnly.indexFields.${field}`]: random(0, 1) === 0 ? 'asc' : 'desc',
  }))

export const excludeDocsWithAnnotations = (query: MangoQuery): MangoQuery => ({
  ...query,
  selector: $and([query.selector, documentDoesntHaveAnnotationsQuery]),
})

/** Several documents share an id when the same content was saved more than once. */
export function groupDocumentsByParsedDocId(documents: Document[]): Record<string, Document[]> {
  const groups: Record<string, Document[]> = {}
  for (const document of documents) {
    const id = Number(document.parsed_doc_id)
    if (isFirstClassDocument(document) && id) {
      ;(groups[id] ??= []).push(document)
    }
  }
  return groups
}
