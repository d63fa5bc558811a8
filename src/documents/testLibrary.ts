/*
 * Lets tests run document operations against the app's database and store while nothing leaves the
 * process. startTestLibrary joins the hooks of the store and the database to the foreground
 * syncing functions, puts recorders in the place of toasts and the background, then empties the
 * documents and the global state. Events reach sentEvents by two ways, the database's own hook and
 * the background gate. The returned arrays are the ones the recorders push to, so a test can keep
 * reading them as they grow.
 */
import { database } from '#/database/database'
import {
  handleStateUpdateSideEffects as databaseSideEffects,
  onUserEventQueued,
} from '#/database/upperRoomCalls'
import { stopTextToSpeech } from '#/documents/reading/stopTextToSpeech'
import type { Document } from '#/foundations/documents/documentTypes'
import { backgroundGate } from '#/foundations/portalGate'
import type { JsonPatchOperation, PersistentState, UserEvent } from '#/foundations/stateTypes'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import {
  queueUpdateFromForeground as storeQueue,
  handleStateSideEffectsAndCreateUserEvent as storeSideEffects,
  undoDocumentAction as undoButton,
} from '#/store/syncingCalls'
import { type SimpleToast, toastRef } from '#/store/toasts'
import { undoDocumentAction } from '#/syncing/foreground/undo'
import {
  handleStateSideEffectsAndCreateUserEvent,
  handleStateUpdateSideEffects,
  queueUpdateFromForeground,
} from '#/syncing/foreground/userEvents'

/** For tests: database and store in memory, and a background that only writes down what it is asked. */
export interface TestLibrary {
  /** What would go to the server, oldest first. */
  sentEvents: UserEvent[]
  /** Texts of the toasts shown so far. */
  toasts: string[]
  /** Names and arguments of the other background methods called. */
  backgroundCalls: [name: string, ...args: unknown[]][]
  addDocuments(...docs: (Partial<Document> & { id: string })[]): Promise<void>
  getDocument(id: string): Promise<Document | null>
  setPersistentState(persistent: Partial<PersistentState>): void
  /** Resolves when what the button undoes is undone. */
  pressToastButton(): Promise<void>
  /** Tells the app that the server has taken everything sent so far. */
  acceptSentEvents(): Promise<void>
  /** The changes of one kind of record that went to the server, as "op path". */
  changesSentTo(type: string): string[]
}

export async function startTestLibrary(): Promise<TestLibrary> {
  storeSideEffects.register(handleStateSideEffectsAndCreateUserEvent)
  storeQueue.register(queueUpdateFromForeground)
  databaseSideEffects.register(handleStateUpdateSideEffects)
  // pressToastButton ignores what onPress returns and awaits this promise instead, so the undo has
  // to begin within the onPress call itself.
  let undoing: Promise<void> | undefined
  undoButton.register((...args) => {
    undoing = undoDocumentAction(...args)
    return undoing
  })
  stopTextToSpeech.register(() => {})

  const sentEvents: UserEvent[] = []
  const toasts: string[] = []
  const backgroundCalls: TestLibrary['backgroundCalls'] = []
  let lastToast: SimpleToast | undefined
  toastRef.current = {
    show: (content) => {
      // The whole toast is kept for its onPress, while the list gets only the title.
      lastToast = content as SimpleToast
      toasts.push(lastToast.title)
      return () => {}
    },
    hide: () => {},
  }
  // The name is fixed first and the arguments come with the call: writeDown('pollLatestState')
  // called with 1 records ['pollLatestState', 1]. It resolves to an empty object.
  const writeDown =
    (name: string) =>
    async (...args: unknown[]) => {
      backgroundCalls.push([name, ...args])
      return {}
    }
  // The clone keeps the event as it was when queued, whatever later happens to the object.
  const writeDownEvent = (event: UserEvent) => void sentEvents.push(structuredClone(event))
  onUserEventQueued.register(writeDownEvent)
  backgroundGate.serve({
    queueStateUpdateFromForeground: async (event: UserEvent) => writeDownEvent(event),
    // Answers at once and leaves no entry in backgroundCalls.
    areKeptChangesBack: async () => true,
    pollLatestState: writeDown('pollLatestState'),
    pushAllQueuedUpdates: writeDown('pushAllQueuedUpdates'),
    uploadInstapaperCSV: writeDown('uploadInstapaperCSV'),
  })
  await database.initialize()
  // The database object is shared by the whole module graph, so documents of an earlier call would
  // otherwise still be there.
  await database.collections.documents.deleteAll({
    eventName: 'test-started',
    dangerouslySkipSideEffects: true,
  })
  await database.collections.documents.clearDeleted()
  resetGlobalState()

  return {
    sentEvents,
    toasts,
    backgroundCalls,
    addDocuments: async (...docs) => {
      // The defaults stand before the spread, so fields of the given document win. A document with
      // a parent gets no default triage_status. No user event is made, which keeps sentEvents for
      // the writes under test.
      await database.collections.documents.bulkUpsert(
        docs.map((doc) => ({
          category: 'article',
          saved_at: 1,
          last_status_update: 1,
          ...(!doc.parent && { triage_status: 'new' as const }),
          children: [],
          ...doc,
        })),
        { eventName: 'test-documents-added', shouldCreateUserEvent: false },
      )
    },
    getDocument: (id) => database.collections.documents.findOne(id),
    // The merge is shallow: a nested object that is given replaces the old one whole.
    setPersistentState: (persistent) =>
      globalState.setState({
        persistent: { ...globalState.getState().persistent, ...persistent },
      }),
    pressToastButton: async () => {
      lastToast?.onPress?.()
      await undoing
    },
    // Sends the ids of the whole list each time, including those accepted before.
    acceptSentEvents: () =>
      backgroundGate.emit(
        'backgroundToServerUpdatesConsumed',
        sentEvents.map(({ id }) => id),
      ),
    // Paths are compared by prefix, so 'documents' takes a replace at /documents/a/title and gives
    // "replace /documents/a/title". Events without dataUpdates add nothing.
    changesSentTo: (type) =>
      sentEvents
        .flatMap(({ dataUpdates }): JsonPatchOperation[] => dataUpdates?.forwardPatch ?? [])
        .filter(({ path }) => path.startsWith(`/${type}`))
        .map(({ op, path }) => `${op} ${path}`),
  }
}
