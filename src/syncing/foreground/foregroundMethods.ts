/*
 * Builds the two tables of functions that the background and the reading page may call in the
 * foreground. Functions implemented by rooms above start as late-bound holders, which
 * `registerForegroundMethods` fills at start-up; the tables hold those same holders, so they need
 * no rebuilding afterwards. The other entries are imported functions passed on as they are, or
 * thin wrappers that fix an argument or read the store when called.
 */
import { findDocsForParsedDocIds } from '#/database/documentLookups'
import type { PersistentStateLoadingState } from '#/foundations/documents/documentEnums'
import type { Document, DocumentManifest } from '#/foundations/documents/documentTypes'
import { type LateBound, lateBound } from '#/foundations/lateBound'
import { setAreAllDatabaseHooksDisabled } from '#/store/databaseHooksSwitch'
import { fetchRelatedRSS, onRSSFeedsLoaded } from '#/store/lists/relatedFeeds'
import { setProfile } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'
import { isStaffProfile } from '#/store/state/updateState'
import {
  incrementPersistentStateLoadedDocumentCountByN,
  setAreServerUpdatesBeingAppliedToForeground,
  setAreServerUpdatesBeingFetchedByUser,
  setCurrentPersistentStateLoadingState,
  setPersistentStateTotalDocumentsToAddCount,
} from '#/syncing/foreground/loadingState'
import {
  getCurrentPersistentStateWithDocuments,
  onBackgroundStateUpdates,
  onDatabaseSchemaConflict,
  runForegroundStateChecksum,
} from '#/syncing/foreground/persistentState'
import { handleStateUpdateSideEffects } from '#/syncing/foreground/userEvents'
import { background } from '#/syncing/gates/background'

/** A document as the search index takes it: with its content, where that has arrived. */
export type DocumentToIndex = Document & { html_content?: string }

/** What rooms above this one provide at start-up, with `registerForegroundMethods`. */
interface MethodsFromAbove {
  searchInit: () => Promise<void>
  searchUpsertDocuments: (
    documents: DocumentToIndex[],
    documentsToOnlyUpdate?: DocumentToIndex[],
  ) => Promise<void>
  searchDestroy: () => Promise<void>
  loadImagesAsDataUrlsFromManifest: (
    manifest: DocumentManifest,
    imagePaths: string[],
  ) => Promise<Record<string, string> | null>
  rxAlert: (message: string, action: () => unknown) => void
}

/**
 * The mapped type demands a holder for every method of the interface, so a method added there
 * without one here does not compile.
 */
const methodsFromAbove: { [Name in keyof MethodsFromAbove]: LateBound<MethodsFromAbove[Name]> } = {
  searchInit: lateBound('searchInit'),
  searchUpsertDocuments: lateBound('searchUpsertDocuments'),
  searchDestroy: lateBound('searchDestroy'),
  loadImagesAsDataUrlsFromManifest: lateBound('loadImagesAsDataUrlsFromManifest'),
  rxAlert: lateBound('rxAlert'),
}

/**
 * Takes any subset, so several rooms can each register their own; names left out keep what they
 * had.
 */
export function registerForegroundMethods(methods: Partial<MethodsFromAbove>): void {
  for (const [name, method] of Object.entries(methods)) {
    // `Object.entries` loses the link between a name and its method's type, hence the casts.
    // `register` is taken off its holder, so it has to work without `this`.
    const { register } = methodsFromAbove[name as keyof MethodsFromAbove]
    ;(register as (implementation: unknown) => void)(method)
  }
}

/**
 * Reads the store at each call, so a later change is seen. Callers must also cope with undefined.
 */
const getIsChunkingEnabled = (): boolean | undefined =>
  globalState.getState().persistent.isChunkingEnabled

/** What the background may call. */
export const foregroundMethods = {
  ...methodsFromAbove,
  setProfile,
  onBackgroundStateUpdates,
  // Goes one way: no entry in this table passes false.
  disableAllDatabaseHooks: () => setAreAllDatabaseHooksDisabled(true),
  onRSSFeedsLoaded,
  getCurrentPersistentStateWithDocuments,
  runForegroundStateChecksum,
  // Like the wrappers below, it neither awaits nor returns what the setter gives, so the caller's
  // promise does not tell when the store has changed.
  updatePersistentStateLoadingState: async (loadingState: PersistentStateLoadingState) => {
    setCurrentPersistentStateLoadingState(loadingState)
  },
  // The total comes as a string and is handed on unconverted, unlike the number below.
  updatePersistentStateTotalNumberOfDocumentsToLoad: async (count: string) => {
    setPersistentStateTotalDocumentsToAddCount(count)
  },
  // `n` is a step, not a running total: calls with 100, 100 and 50 add 250.
  updatePersistentStateLoadedDocumentCountByN: async (n: number) => {
    incrementPersistentStateLoadedDocumentCountByN(n)
  },
  // A patch clears this flag too, once its document writes are done and before its store write.
  setAreServerChangesBeingAppliedToForeground: async (areBeingApplied: boolean) => {
    setAreServerUpdatesBeingAppliedToForeground(areBeingApplied)
  },
  onConsumeServerToForegroundUpdatesFinished: async () => {
    setAreServerUpdatesBeingFetchedByUser(false)
  },
  onDatabaseSchemaConflict,
  getIsChunkingEnabled,
  /** The phone has no downloads folder to put a debugging file into. */
  downloadFile: async (_fileName: string, _content: string, _mediaType: string) => {},
  findDocsForParsedDocIds,

  // Only in other clients of the same accounts does the other half call these.
  fetchRelatedRSS,
  handleStateUpdateSideEffects,
  // The check needs the whole state, which is supplied here so that the caller passes nothing.
  isStaffProfile: () => isStaffProfile(globalState.getState()),
  loadChunksFromSpineAndManifest: background.loadChunksFromSpineAndManifest,
}
export type ForegroundMethods = typeof foregroundMethods

/** What the reading page may call. It shows outside HTML, so it is given nothing more. */
export const readingPageMethods = {
  getIsChunkingEnabled,
  loadImagesAsDataUrlsFromManifest: methodsFromAbove.loadImagesAsDataUrlsFromManifest,
}
