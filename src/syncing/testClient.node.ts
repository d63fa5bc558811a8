import { vi } from 'vitest'
import type { DocumentToIndex } from '#/syncing/foreground/foregroundMethods'
// Compiles the modules before a test's time runs; each client then gets its own copies quickly.
import '#/syncing/register'

/** What stays on a device while no app runs. */
export type TestDevice = object

const DEVICE_KEY = Symbol.for('ombrel.nodeDevice')

export const makeDevice = (): TestDevice => ({
  databases: new Map(),
  texts: new Map(),
  files: new Map(),
  folders: new Set(),
})

let startCount = 0

/** The database platform allows one database, and one plugin, of a name in each process. */
function actAsAnotherProcess(processNumber: number): void {
  vi.doMock('#/database/storage/sqliteStorage', async (importOriginal) => {
    const original = await importOriginal<typeof import('#/database/storage/sqliteStorage')>()
    const getDatabaseStorage = () =>
      Object.assign(original.getDatabaseStorage(), { name: `sqlite-${processNumber}` })
    return { ...original, getDatabaseStorage }
  })
  vi.doMock('rxdb', async (importOriginal) => {
    const original = await importOriginal<typeof import('rxdb')>()
    const addRxPlugin: typeof original.addRxPlugin = (plugin) =>
      original.addRxPlugin(
        plugin.name.startsWith('ombrel-')
          ? { ...plugin, name: `${plugin.name}-${processNumber}` }
          : plugin,
      )
    return { ...original, addRxPlugin }
  })
}

/**
 * Starts the app's syncing half and store on a device, with modules of its own: several clients, and
 * several runs of one client, live side by side in one test. Its clock stands still between passes.
 */
export async function startClient({
  address,
  device,
  sessionId,
}: {
  address: string
  device: TestDevice
  sessionId: string
}) {
  ;(globalThis as Record<symbol, unknown>)[DEVICE_KEY] = device
  process.env.EXPO_PUBLIC_SERVER_BASE_URL = address
  vi.resetModules()
  actAsAnotherProcess(startCount++)

  const { registerSyncing } = await import('#/syncing/register')
  const { registerStore } = await import('#/store/registerStore')
  const { registerForegroundMethods } = await import('#/syncing/foreground/foregroundMethods')
  const persistentState = await import('#/syncing/foreground/persistentState')
  const upperRoomCalls = await import('#/database/upperRoomCalls')
  const { init } = await import('#/syncing/background/backgroundMethods')
  const { background } = await import('#/syncing/gates/background')
  const { getStateSyncer } = await import('#/syncing/background/currentSyncer')
  const { realSurroundings } = await import('#/syncing/background/stateSyncer/surroundings')
  const { accountWork } = await import('#/foundations/accountWork')
  const { sessionIdStore } = await import('#/foundations/network/sessionIdStore')
  const { NetworkStatus, networkDetector } = await import('#/foundations/network/networkDetector')
  const { database } = await import('#/database/database')
  const { globalState } = await import('#/store/state/globalState')
  const { updateAllStateUsingJsonPatchOperations } = await import(
    '#/syncing/foreground/jsonPatches'
  )
  const { recentUserEventsWithDataUpdates, userEventsState } = await import(
    '#/store/state/recordedEvents'
  )
  const { updateState } = await import('#/store/state/updateState')
  const undo = await import('#/syncing/foreground/undo')
  const { fetchDocumentContent } = await import('#/syncing/foreground/documentContent')
  const { confirmLocalDataCanGo } = await import('#/syncing/foreground/unsentChanges')
  const { leaveMissingLocations, runDocumentLocationsUpdateActions } = await import(
    '#/documents/locations'
  )
  const { addFeed } = await import('#/documents/feeds/feeds')
  const { removeFeeds } = await import('#/documents/bulk/bulkActions')
  const { renameTag } = await import('#/documents/tags/tags')
  const { shownAlerts } = await import('#/platform/alerts/index.node')

  const indexedDocuments: DocumentToIndex[] = []
  registerSyncing()
  registerStore()
  persistentState.fitDocumentsToLocations.register(leaveMissingLocations)
  persistentState.endListeningIfPaused.register(() => {})
  persistentState.listenToDocumentLocationsAndFixClientState.register(() => {})
  upperRoomCalls.populateMetadataSearchMiddleware.register(() => {})
  registerForegroundMethods({
    searchInit: async () => {},
    searchDestroy: async () => {},
    searchUpsertDocuments: async (documents) => void indexedDocuments.push(...documents),
  })
  await sessionIdStore.set(sessionId)
  networkDetector.status = NetworkStatus.Online

  /** The loop waits here between two passes. */
  let endPass = () => {}
  let beginPass = () => {}
  const wait = (ms: number) =>
    ms === 200
      ? new Promise<void>((resolve) => {
          beginPass = resolve
          endPass()
        })
      : realSurroundings.wait(ms)
  const onLoggedOut = vi.fn()
  const surroundings = { ...realSurroundings, wait }
  await init({ onLoggedOut, surroundings })
  const syncer = getStateSyncer()
  // Loads all contents fifteen seconds later, when most tests are over.
  syncer.onPersistentStateLoadedFromServer = undefined

  return {
    addFeed,
    applyPatch: updateAllStateUsingJsonPatchOperations,
    background,
    confirmLocalDataCanGo,
    database,
    fetchDocumentContent,
    indexedDocuments,
    networkDetector,
    onBackgroundStateUpdates: persistentState.onBackgroundStateUpdates,
    onLoggedOut,
    removeFeeds,
    renameTag,
    runDocumentLocationsUpdateActions,
    sessionIdStore,
    shownAlerts,
    surroundings,
    syncer,
    undo,
    updateState,
    get documents() {
      return database.collections.documents
    },
    lastEvent: () => recentUserEventsWithDataUpdates.at(-1)?.id,
    get userEvents() {
      return userEventsState.getState().userEvents
    },
    get state() {
      return globalState.getState()
    },
    get persistent() {
      return globalState.getState().persistent
    },

    /** As after signing in, or after a start with a session. */
    async setUp() {
      const firstPass = new Promise<void>((resolve) => {
        endPass = resolve
      })
      const { persistentState: state } = await background.setUpInitialState()
      await persistentState.initPersistentState(state)
      await firstPass
    },

    /** Lets the loop run, a second apart. Without a poll, the client pulls only when it sees need. */
    async sync(passes = 2, { isPollDue = true } = {}) {
      for (let pass = 0; pass < passes; pass++) {
        vi.setSystemTime(Date.now() + 1001)
        if (isPollDue) {
          syncer.syncServerStateForNext(1)
        }
        await new Promise<void>((resolve) => {
          endPass = resolve
          beginPass()
        })
      }
    },

    /** The device keeps what was written until now. */
    async close() {
      syncer.syncingStopped = true
      beginPass()
      await database.destroyInstance()
      accountWork.end()
    },

    goOffline() {
      networkDetector.status = NetworkStatus.Offline
    },
    goOnline() {
      networkDetector.status = NetworkStatus.Online
    },
  }
}

export type TestClient = Awaited<ReturnType<typeof startClient>>
