import { get } from 'lodash-es'
import { clone } from 'rxdb'
import type { RawCollection, StoredDocument } from '#/database/rawCollection'
import { BOOLEAN_MARKER, type FieldSchema } from '#/database/schemas/schemaFields'
import type { MangoQuery, MangoSelector } from '#/foundations/stateTypes'

const LOGICAL_OPERATORS = ['$and', '$or', '$nor']

const isPrimitive = (value: unknown) =>
  value === null || (typeof value !== 'object' && typeof value !== 'function')

function isSimpleOperand(value: unknown): boolean {
  return (
    isPrimitive(value) ||
    Object.entries(value as object).every(
      ([key, part]) => !LOGICAL_OPERATORS.includes(key) && isSimpleOperand(part),
    )
  )
}

const hasRepeats = (values: unknown[]) => new Set(values).size !== values.length

/** The same condition in a flatter form, which the storage answers with its indexes. */
export function simplifyQuerySelectorOperand(selector: MangoSelector): MangoSelector {
  const logicalKeys = Object.keys(selector).filter((key) => LOGICAL_OPERATORS.includes(key))
  const fields = Object.fromEntries(
    Object.entries(selector).filter(([key]) => !LOGICAL_OPERATORS.includes(key)),
  )
  if (logicalKeys.length === 0) {
    return Object.fromEntries(
      Object.entries(fields).map(([key, value]) => [key, unwrapSingleChoice(value)]),
    )
  }
  if (logicalKeys.length > 1) {
    return selector
  }
  if (logicalKeys[0] === '$and') {
    return mergeConditions(fields, selector.$and) ?? selector
  }
  if (logicalKeys[0] === '$or') {
    return mergeAlternatives(fields, selector.$or) ?? selector
  }
  return selector
}

function unwrapSingleChoice(value: unknown): unknown {
  const choices = (value as { $in?: unknown[] } | null)?.$in
  const isSingleChoice =
    Array.isArray(choices) && choices.length === 1 && Object.keys(value as object).length === 1
  return isSingleChoice && isPrimitive(choices[0]) && choices[0] !== null ? choices[0] : value
}

function mergeConditions(
  fields: MangoSelector,
  conditions: MangoSelector[],
): MangoSelector | undefined {
  const isMergeable = conditions.every((condition) => {
    const values = Object.values(condition)
    return values.length === 0 || (values.length === 1 && isSimpleOperand(values[0]))
  })
  if (!isMergeable) {
    return undefined
  }
  const simplified = conditions.map(simplifyQuerySelectorOperand)
  // A field that stands twice means both conditions, and one object can hold only one of them.
  const keys = [fields, ...simplified].flatMap(Object.keys)
  return simplified.every(isSimpleOperand) && !hasRepeats(keys)
    ? Object.assign({}, fields, ...simplified)
    : undefined
}

function mergeAlternatives(
  fields: MangoSelector,
  alternatives: MangoSelector[],
): MangoSelector | undefined {
  const simplified = alternatives.map(simplifyQuerySelectorOperand)
  const field = Object.keys(simplified[0] ?? {})[0]
  const isOneField =
    field !== undefined &&
    !(field in fields) &&
    simplified.every(
      (alternative) =>
        Object.keys(alternative).length === 1 &&
        field in alternative &&
        isPrimitive(alternative[field]) &&
        // A missing field is no member of any list.
        alternative[field] !== null,
    )
  return isOneField
    ? { ...fields, [field]: { $in: simplified.map((alternative) => alternative[field]) } }
    : undefined
}

/** The key sequence of every leaf value; positions in lists are numbers. */
export function generateLeafNodePaths(
  value: unknown,
  path: (string | number)[] = [],
): (string | number)[][] {
  if (isPrimitive(value)) {
    return [path]
  }
  return Array.isArray(value)
    ? value.flatMap((item, index) => generateLeafNodePaths(item, [...path, index]))
    : Object.entries(value as object).flatMap(([key, item]) =>
        generateLeafNodePaths(item, [...path, key]),
      )
}

export interface SchemaPath {
  path: string
  keys: string[]
}

const schemaPathsByKey = new Map<string, SchemaPath[]>()

/** The dotted paths of all field schemas, at any depth, that the matcher accepts. */
export function lookUpSchemaSubObjectPaths({
  data,
  matcher,
  memoizeKey,
}: {
  data: Record<string, FieldSchema>
  matcher: (schema: FieldSchema) => boolean
  memoizeKey: string
}): SchemaPath[] {
  const known = schemaPathsByKey.get(memoizeKey)
  if (known) {
    return known
  }
  const lookUp = (fields: Record<string, FieldSchema>, parentKeys: string[]): SchemaPath[] =>
    Object.entries(fields).flatMap(([name, schema]) => {
      const keys = [...parentKeys, name]
      return [
        ...(matcher(schema) ? [{ path: keys.join('.'), keys }] : []),
        ...lookUp(schema.properties ?? {}, keys),
      ]
    })
  const paths = lookUp(data, [])
  schemaPathsByKey.set(memoizeKey, paths)
  return paths
}

/** The paths whose booleans are stored as 0 and 1. */
export const getBooleanPaths = (rawCollection: RawCollection): SchemaPath[] =>
  lookUpSchemaSubObjectPaths({
    data: rawCollection.schema.jsonSchema.properties as Record<string, FieldSchema>,
    matcher: (schema) => Boolean(schema[BOOLEAN_MARKER]),
    memoizeKey: `${rawCollection.name}-${BOOLEAN_MARKER}`,
  })

export function convertBooleansToBooleanIntegers(
  rawCollection: RawCollection,
  query: Partial<MangoQuery>,
): void {
  if (!query.selector) {
    return
  }
  const booleanPaths = getBooleanPaths(rawCollection)
  for (const keys of generateLeafNodePaths(query.selector)) {
    const parent = keys.length > 1 ? get(query.selector, keys.slice(0, -1)) : query.selector
    const value = parent[keys.at(-1)!]
    if (typeof value === 'boolean') {
      const field = keys.filter((key) => typeof key === 'string' && !key.startsWith('$')).join('.')
      if (booleanPaths.some(({ path }) => field === path || field.startsWith(`${path}.`))) {
        parent[keys.at(-1)!] = value ? 1 : 0
      }
    }
  }
}

/** The query as the storage wants it; the one given stays as it is. */
export function optimizeMangoQuery(rawCollection: RawCollection, query: MangoQuery): MangoQuery
export function optimizeMangoQuery(
  rawCollection: RawCollection,
  query: MangoQuery | null | undefined,
): MangoQuery | undefined
export function optimizeMangoQuery(
  rawCollection: RawCollection,
  query: MangoQuery | null | undefined,
): MangoQuery | undefined {
  if (!query) {
    return undefined
  }
  const copy = clone(query)
  if (copy.selector) {
    copy.selector = simplifyQuerySelectorOperand(copy.selector)
  }
  convertBooleansToBooleanIntegers(rawCollection, copy)
  return copy
}

type Fields = Record<string, unknown>

/**
 * Changes the values at the paths whose booleans are stored as numbers; missing ones stay missing.
 * Only the record itself is changed: what it holds on the way to such a value is replaced by a copy.
 */
export function mapBooleanValues(
  rawCollection: RawCollection,
  record: Fields,
  convert: (value: unknown) => unknown,
): void {
  const copies: unknown[] = []
  for (const { keys } of getBooleanPaths(rawCollection)) {
    const last = keys.length - 1
    let parent: Fields | undefined = record
    for (let depth = 0; parent && depth < last; depth++) {
      const key = keys[depth]!
      if (parent[key] && !copies.includes(parent[key])) {
        parent[key] = { ...(parent[key] as Fields) }
        copies.push(parent[key])
      }
      parent = parent[key] as Fields | undefined
    }
    const name = keys[last]!
    if (parent?.[name] !== undefined) {
      parent[name] = convert(parent[name])
    }
  }
}

const toBoolean = (value: unknown) => (value === 1 || value === 0 ? value === 1 : value)

export const convertBooleanIntegersToBooleans = (
  rawCollection: RawCollection,
  record: Fields,
): void => mapBooleanValues(rawCollection, record, toBoolean)

/** Leaves the keys out of a flat copy: a record that keys were deleted from is slow ever after. */
export const removeStorageMetaPropertiesFromDocumentData = ({
  _deleted,
  _attachments,
  _rev,
  _meta,
  ...fields
}: Fields): Fields => fields

/** The app's plain record, for those who only look at it: it shares what its fields hold with `data`. */
export function convertStoredDocumentDataToJson<T>(rawCollection: RawCollection, data: Fields): T {
  const record = removeStorageMetaPropertiesFromDocumentData(data)
  convertBooleanIntegersToBooleans(rawCollection, record)
  return record as T
}

/** The app's plain record of a stored one: a copy of its own, with real booleans. */
export const convertStoredDocumentToJson = <T>(
  rawCollection: RawCollection,
  storedDocument: StoredDocument,
): T => convertStoredDocumentDataToJson<T>(rawCollection, clone(storedDocument))

export const convertStoredDocumentsToJson = <T>(
  rawCollection: RawCollection,
  storedDocuments: readonly StoredDocument[],
): T[] => storedDocuments.map((stored) => convertStoredDocumentToJson<T>(rawCollection, stored))

export const getPrimaryKeyFromDatabaseEntry = (
  entry: object,
  rawCollection: RawCollection,
): string => get(entry, rawCollection.schema.primaryPath as string)

/** An id that stands more than once counts where it stands last; items without a place come last. */
export function sortDatabaseItemsByIdList<T extends object>({
  ids,
  items,
  rawCollection,
}: {
  ids: readonly string[]
  items: readonly T[]
  rawCollection: RawCollection
}): T[] {
  const places = new Map(ids.map((id, index) => [id, index]))
  const placeOf = (item: T) =>
    places.get(getPrimaryKeyFromDatabaseEntry(item, rawCollection)) ?? ids.length
  return [...items].sort((a, b) => placeOf(a) - placeOf(b))
}
