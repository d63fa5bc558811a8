import { escapePathComponent } from 'fast-json-patch'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation } from '#/foundations/stateTypes'

/** The path of a whole document, and its id. */
export const DOCUMENT_PATH = /^\/documents\/([^/]+)$/

/** Of the document that it changes, or a part of. */
export const getDocumentId = ({ path }: JsonPatchOperation): string | undefined =>
  /^\/documents\/([^/]+)/.exec(path)?.[1]

export const getRemovedId = ({ op, path }: JsonPatchOperation): string | undefined =>
  op === 'remove' ? DOCUMENT_PATH.exec(path)?.[1] : undefined

/** The documents that the patch adds whole, by their ids: for a reverse patch, what had been deleted. */
export const getAddedDocuments = (patch: JsonPatchOperation[]): Map<string, Document> =>
  new Map(
    patch.flatMap(({ op, path, value }) => {
      const id = op === 'add' && DOCUMENT_PATH.exec(path)?.[1]
      return id ? [[id, value as Document] as const] : []
    }),
  )

export const getMemberPath = (recordPath: string, key: string): string =>
  `${recordPath}/${escapePathComponent(key)}`
