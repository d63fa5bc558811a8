import { documentFields } from '#/database/schemas/documentsSchema'
import type { FieldSchema } from '#/database/schemas/schemaFields'
import type { Document } from '#/foundations/documents/documentTypes'

type IsFit = (value: unknown) => boolean

const isText: IsFit = (value) => typeof value === 'string'
const isNoObject: IsFit = (value) => typeof value !== 'object'
const IS_FIT: Partial<Record<string, IsFit>> = {
  string: isText,
  array: Array.isArray,
  object: (value) => typeof value === 'object' && !Array.isArray(value),
}

/** A text in place of a number harms no screen. */
const getChecks = (fields: Record<string, FieldSchema>): Map<string, IsFit> =>
  new Map(
    Object.entries(fields).map(([key, { type }]) => [key, IS_FIT[[type].flat()[0]!] ?? isNoObject]),
  )

const checks = getChecks(documentFields)
const overrideChecks = getChecks(documentFields.overrides.properties!)

function keep(record: object = {}, isKept: (value: unknown, key: string) => boolean): void {
  const fields = record as Record<string, unknown>
  for (const key in fields) {
    if (!isKept(fields[key], key)) {
      delete fields[key]
    }
  }
}

/**
 * Other clients may have stored what no screen can show, such as an object as title, and one such document
 * would end the whole app. Changes the document in place, and is quick: all that is read passes through here.
 */
export function leaveOutMisfits(document: Partial<Document>): void {
  keep(document, (value, key) => value === null || checks.get(key)?.(value) !== false)
  keep(
    document.overrides,
    (value, key) => value !== null && overrideChecks.get(key)?.(value) !== false,
  )
  // With that key, a copy would inherit the tag's fields as tags.
  keep(document.tags, (tag, key) => typeof tag === 'object' && tag !== null && key !== '__proto__')
  for (const key in document.tags) {
    const tag = document.tags[key]!
    if (!isText(tag.name)) {
      tag.name = key
    }
  }
}
