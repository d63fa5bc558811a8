import {
  applyPatch,
  applyOperation as applyPatchOperation,
  deepClone,
  type Operation,
} from 'fast-json-patch'
import type { DatabaseUpdateOptions } from '#/database/collection'
import { database } from '#/database/database'
import { batchifyDatabaseUpdate } from '#/database/writes/batchedUpdates'
import type { Document } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import type { JsonPatchOperation, StateUpdateOptions } from '#/foundations/stateTypes'
import type { GlobalState } from '#/store/state/stateTree'
import { updateState } from '#/store/state/updateState'
import { setAreServerUpdatesBeingAppliedToForeground } from '#/syncing/foreground/loadingState'

const logger = makeLogger('jsonPatches')

type GroupedOperation = JsonPatchOperation & { pathSegments: string[] }

/** The persistent state lives in two places: documents in the database, the rest in the store. */
export function groupPatchOperationsByStorage({
  operations,
}: {
  operations: JsonPatchOperation[]
}): {
  operationsForDatabase: GroupedOperation[]
  operationsForGlobalState: GroupedOperation[]
} {
  const grouped = operations.map((operation) => ({
    ...operation,
    pathSegments: operation.path.split('/').filter(Boolean),
  }))
  const isForDatabase = ({ pathSegments }: GroupedOperation) => pathSegments[0] === 'documents'
  return {
    operationsForDatabase: grouped.filter(isForDatabase),
    operationsForGlobalState: grouped.filter((operation) => !isForDatabase(operation)),
  }
}

/**
 * Applies a patch of the persistent state as ordinary writes with the given options.
 * `canModifyOperations` false keeps the operations and their values as they are, for callers that
 * hold on to them.
 */
export async function updateAllStateUsingJsonPatchOperations({
  operations,
  canModifyOperations,
  extraStateChanger,
  batchSize,
  ...options
}: {
  operations: JsonPatchOperation[]
  canModifyOperations: boolean
  /** How many documents are written at a time. */
  batchSize?: number
  /** A further change of the store, made in the same write as the patch. */
  extraStateChanger?: (state: GlobalState) => void
} & StateUpdateOptions): Promise<void> {
  const { operationsForDatabase, operationsForGlobalState } = groupPatchOperationsByStorage({
    operations,
  })
  if (operationsForDatabase.length > 0) {
    await updateDocumentsInDatabaseUsingJsonPatchOperations({
      operations: operationsForDatabase,
      canModifyOperations,
      batchSize,
      ...options,
    })
  }
  await setAreServerUpdatesBeingAppliedToForeground(false)

  if (operationsForGlobalState.length > 0 || extraStateChanger) {
    await updateState((state) => {
      const patch = canModifyOperations
        ? operationsForGlobalState
        : deepClone(operationsForGlobalState)
      applyPatch(state.persistent, patch)
      extraStateChanger?.(state)
    }, options)
  }
}

/** Reads and writes each document at most once, however many operations concern it. */
export async function updateDocumentsInDatabaseUsingJsonPatchOperations({
  operations,
  canModifyOperations,
  batchSize,
  ...options
}: {
  operations: GroupedOperation[]
  canModifyOperations: boolean
  batchSize?: number
} & DatabaseUpdateOptions): Promise<void> {
  const partialUpdates = new Map<string, GroupedOperation[]>()
  const documentsToUpsert: Document[] = []
  const idsToDelete: string[] = []

  for (const [id, documentOperations] of groupByDocumentId(operations)) {
    // Whatever came before the last write of the whole document is overwritten by it.
    const lastWholeIndex = documentOperations.findLastIndex(isWholeDocumentWrite)
    const [wholeWrite, ...rest] = documentOperations.slice(Math.max(lastWholeIndex, 0))
    if (lastWholeIndex < 0) {
      partialUpdates.set(id, documentOperations)
    } else if (wholeWrite!.op === 'remove') {
      idsToDelete.push(id)
    } else {
      const value = canModifyOperations ? wholeWrite!.value : deepClone(wholeWrite!.value)
      documentsToUpsert.push(applyToDocument(id, value, rest, canModifyOperations))
    }
  }

  const { documents } = database.collections
  const collectionName = 'documents'
  if (partialUpdates.size > 0) {
    logger.debug('Updating documents', { count: partialUpdates.size })
    await batchifyDatabaseUpdate({
      args: [
        [...partialUpdates.keys()],
        (storedDocuments: Document[]) =>
          storedDocuments.map((document) => {
            const documentOperations = partialUpdates.get(document.id)
            if (!documentOperations) {
              throw new Error('Document found in database does not exist in operations?!')
            }
            return applyToDocument(document.id, document, documentOperations, canModifyOperations)
          }),
        { ...options, shouldWarnIfAnyMissing: true },
      ],
      batchSize,
      collectionName,
      func: documents.findByIdsAndBulkUpsert,
    })
  }
  if (documentsToUpsert.length > 0) {
    logger.debug('Upserting documents', { count: documentsToUpsert.length })
    await batchifyDatabaseUpdate({
      args: [documentsToUpsert, options],
      batchSize,
      collectionName,
      func: documents.bulkUpsert,
    })
  }
  if (idsToDelete.length > 0) {
    logger.debug('Deleting documents', { count: idsToDelete.length })
    await batchifyDatabaseUpdate({
      args: [idsToDelete, options],
      batchSize,
      collectionName,
      func: documents.deleteByIds,
    })
  }
}

function groupByDocumentId(operations: GroupedOperation[]): Map<string, GroupedOperation[]> {
  const operationsById = new Map<string, GroupedOperation[]>()
  for (const operation of operations) {
    const id = operation.pathSegments[1]!
    const documentOperations = operationsById.get(id)
    if (documentOperations) {
      documentOperations.push(operation)
    } else {
      operationsById.set(id, [operation])
    }
  }
  return operationsById
}

const isWholeDocumentWrite = ({ op, pathSegments }: GroupedOperation): boolean =>
  op !== 'test' && pathSegments.length === 2

/** Our patches neither move nor copy, so an operation is its `op`, its `path` and its `value`. */
function applyToDocument(
  id: string,
  document: Document,
  operations: GroupedOperation[],
  canModifyOperations: boolean,
): Document {
  for (const { op, path, value } of operations) {
    if (op === 'test') {
      // A comparison that only the server makes, against the value that it holds.
      continue
    }
    applyPatchOperation(document, {
      op,
      path: path.slice(`/documents/${id}`.length),
      value: canModifyOperations ? value : deepClone(value),
    } as Operation)
  }
  return document
}
