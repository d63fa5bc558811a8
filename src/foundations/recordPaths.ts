import { escapePathComponent } from 'fast-json-patch'
import type { JsonPatchOperation } from '#/foundations/stateTypes'

/** The path of a whole document, and its id. */
export const DOCUMENT_PATH = /^\/documents\/([^/]+)$/

/** Of the document that it changes, or a part of. */
export const getDocumentId = ({ path }: JsonPatchOperation): string | undefined =>
  /^\/documents\/([^/]+)/.exec(path)?.[1]

export const getRemovedId = ({ op, path }: JsonPatchOperation): string | undefined =>
  op === 'remove' ? DOCUMENT_PATH.exec(path)?.[1] : undefined

export const getMemberPath = (recordPath: string, key: string): string =>
  `${recordPath}/${escapePathComponent(key)}`
