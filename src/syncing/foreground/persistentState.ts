import { deepClone } from 'fast-json-patch'
import { keyBy } from 'lodash-es'
import { database } from '#/database/database'
import { PersistentStateLoadingState } from '#/foundations/documents/documentEnums'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'
import { lateBound } from '#/foundations/lateBound'
import { makeLogger } from '#/foundations/logger'
import type {
  JsonPatchOperation,
  PersistentState,
  PersistentStateWithDocuments,
  PersistentUpdate,
} from '#/foundations/stateTypes'
import { setActiveSchemaMigration } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'
import { fetchDocumentContent } from '#/syncing/foreground/documentContent'
import { updateAllStateUsingJsonPatchOperations } from '#/syncing/foreground/jsonPatches'
import { background } from '#/syncing/gates/background'

const logger = makeLogger('persistentState')

/** The server has parsed the document anew: the content on the device is out of date. */
const REPARSED_PATH = /^\/documents\/([a-z0-9]+)\/source_specific_data\/reparsed_at$/i

/** A new document, or one that the server has begun to parse. */
const NEW_CONTENT_PATH = /^\/documents\/[^/]+(\/parsed_doc_id)?$/

/** A paused voice would go on at its old place, and take the new one from all devices. Provided by the player. */
export const endListeningIfPaused = lateBound<() => void>('endListeningIfPaused')

/** Watches the locations that the account has in use; provided by the document lists. */
export const listenToDocumentLocationsAndFixClientState = lateBound<() => void>(
  'listenToDocumentLocationsAndFixClientState',
)

/**
 * What other devices did may not fit the library as it is configured by now, nor may the documents that
 * were to follow a switch when the app ended. Gets the locations that the library had before.
 */
export const fitDocumentsToLocations =
  lateBound<(locationsBefore: string[]) => Promise<void>>('fitDocumentsToLocations')

/** Takes the state over that the background has loaded. */
export async function initPersistentState(persistent: PersistentState): Promise<void> {
  listenToDocumentLocationsAndFixClientState()
  await updateState(
    (state) => {
      state.persistent = persistent
      state.persistentStateLoaded = true
      state.persistentStateLoadingState = PersistentStateLoadingState.Done
    },
    {
      eventName: 'persistent-state-initialized',
      shouldNotSendPersistentChangesToServer: true,
      isUndoable: false,
      userInteraction: null,
    },
  )
  fitDocumentsToLocations(persistent.settings.documentLocations).catch((error) => {
    logger.error('The documents did not follow the locations', { error: String(error) })
  })
}

/** Applies what changed on the server. None of it goes back there, and none of it can be undone. */
export async function onBackgroundStateUpdates(updates: PersistentUpdate[]): Promise<void> {
  const operations = updates.flatMap(({ patch }) => patch)
  logger.debug('Applying server changes', { operationCount: operations.length })
  for (const documentId of getIdsOfReparsedDocuments(operations)) {
    fetchDocumentContent([documentId], true).catch((error) => {
      // The old content stays; the document's loading state lets it be asked for again.
      logger.warn('Could not fetch reparsed content', { documentId, error: String(error) })
    })
  }
  const { persistent, tts } = globalState.getState()
  const { documentLocations } = persistent.settings
  await updateAllStateUsingJsonPatchOperations({
    operations,
    canModifyOperations: true,
    eventName: 'background-updates',
    shouldNotSendPersistentChangesToServer: true,
    isUndoable: false,
    userInteraction: null,
  })
  const heardPlace = new RegExp(
    `^/documents/${tts?.playingDocId}/(readingPosition|currentScrollPosition|ttsPosition)`,
  )
  if (operations.some(({ path }) => heardPlace.test(path))) {
    endListeningIfPaused()
  }
  if (operations.some(({ op, path }) => op !== 'remove' && NEW_CONTENT_PATH.test(path))) {
    void background.lookForMissingContents()
  }
  // After a sign-out meanwhile, the defaults would pass for a library that was configured anew.
  if (globalState.getState().persistentStateLoaded) {
    await fitDocumentsToLocations(documentLocations)
  }
}

const getIdsOfReparsedDocuments = (operations: JsonPatchOperation[]): string[] =>
  operations.flatMap(({ op, path }) => {
    const documentId = op === 'add' || op === 'replace' ? REPARSED_PATH.exec(path)?.[1] : undefined
    return documentId ? [documentId] : []
  })

/**
 * A copy of the local state in the form in which the server sends its own, with the given documents
 * or with all of them.
 */
export async function getCurrentPersistentStateWithDocuments(
  ids?: string[],
): Promise<PersistentStateWithDocuments> {
  const persistent = deepClone(globalState.getState().persistent)
  const { documents: collection } = database.collections
  const documents = ids ? await collection.findByIds(ids) : await collection.findAll()
  for (const document of documents) {
    removeNonSyncingProperties(document)
  }
  return { ...persistent, documents: keyBy(documents, 'id') }
}

/** The stored data has another form than this version of the app reads: it is loaded anew. */
export async function onDatabaseSchemaConflict(): Promise<void> {
  await setActiveSchemaMigration(true)
  await background.clearAllLocalData()
}

/** Documents are compared one by one in every pull, so a sum over all of them is not needed. */
export const runForegroundStateChecksum = (_checksum: string): boolean => true
