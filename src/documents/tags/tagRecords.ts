import { isObject } from 'lodash-es'
import type { Document, DocumentTag, DocumentTags } from '#/foundations/documents/documentTypes'
import {
  areTagNamesEqual,
  cleanAndValidateTagName,
  cleanUpTagName,
  cleanUpTagNames,
} from '#/foundations/documents/tagNames'

/** A document's tags by key: the clean name in lower case, so names that differ in case share one. */

type Tags = DocumentTags | null | undefined

/** The items of a list, the members of a record, or the value alone. */
export function asArray<T>(value: readonly T[] | Record<string, T> | T): T[] {
  return isObject(value) ? Object.values(value) : [value as T]
}

/** Case counts. */
export const hasTag = (tags: Tags, name: string): boolean =>
  asArray<DocumentTag>(tags ?? {}).some((tag) => areTagNamesEqual(tag.name, name))

export const hasAnyTag = (tags: Tags, names: string[]): boolean =>
  names.some((name) => hasTag(tags, name))

export function keepTagNamesThatExist(
  tags: Tags,
  names: string[],
  mode: 'case-sensitive' | 'case-insensitive' = 'case-sensitive',
): string[] {
  const normalise = (name: string) =>
    mode === 'case-sensitive' ? cleanUpTagName(name) : cleanUpTagName(name).toLowerCase()
  const existingNames = new Set(asArray<DocumentTag>(tags ?? {}).map(({ name }) => normalise(name)))
  return [...new Set(cleanUpTagNames(names))].filter((name) => existingNames.has(normalise(name)))
}

/** A tag whose name differs only in case is replaced by the new form. */
export function addTagToDocObject(
  doc: Document,
  name: string,
  type: DocumentTag['type'] = 'manual',
): void {
  const { cleanTagName, validationError } = cleanAndValidateTagName(name)
  if (validationError) {
    throw validationError
  }
  doc.tags ??= {}
  if (!hasTag(doc.tags, cleanTagName)) {
    doc.tags[cleanTagName.toLowerCase()] = { created: Date.now(), name: cleanTagName, type }
  }
}

export function removeTagFromDocObject(doc: Document, name: string): void {
  if (keepTagNamesThatExist(doc.tags, [name], 'case-insensitive').length > 0) {
    delete doc.tags?.[cleanUpTagName(name).toLowerCase()]
  }
}
