/*
 * Runs the app's data and syncing layers on a simulated device, one turn of virtual time after
 * another. A turn sets clock, network and point of death, starts the app if needed, schedules the
 * planned operations and then lets the clock run. Each operation first reports what it is about to
 * change, then acts, while wrappers around the sync queue report the events that result. Reports
 * go out as things happen, so that they tell how far the app came if the process dies midway.
 */
import { AsyncLocalStorage } from 'node:async_hooks'
import { database } from '#/database/database'
import { convertHtmlToText } from '#/documents/highlights/convertHtmlToText'
import { stopTextToSpeech } from '#/documents/reading/stopTextToSpeech'
import { registerDocuments } from '#/documents/registerDocuments'
import { getDocuments } from '#/documents/stateGetters'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import { shownAlerts } from '#/platform/alerts/index.node'
import { registerStore } from '#/store/registerStore'
import { initClientData, type SavedClientState } from '#/store/state/clientData'
import { globalState } from '#/store/state/globalState'
import { init as startBackground } from '#/syncing/background/backgroundMethods'
import { getStateSyncer } from '#/syncing/background/currentSyncer'
import { registerForegroundMethods } from '#/syncing/foreground/foregroundMethods'
import {
  initPersistentState,
  listenToDocumentLocationsAndFixClientState,
} from '#/syncing/foreground/persistentState'
import { background } from '#/syncing/gates/background'
import { registerSyncing } from '#/syncing/register'
import { setNetwork } from './device/network'
import { reportNetwork } from './device/networkMonitor'
import { countSteps, dieAfter } from './device/steps'
import { listClaims } from './listClaims'
import { operations } from './operations/operations'
import type { Attempt, Claim, Library, PlannedOperation, Report, Turn } from './protocol'
import { Random } from './random'
import { virtualTime } from './virtualTime'

const POLLS_AFTER_START = 15

/** The operation that is being done, for events that don't name it. */
const acting = new AsyncLocalStorage<{ id?: string }>()

/** The app as it starts on a device, its screens excepted. */
export class App {
  sessionId = ''
  private isStarted = false
  private start: Promise<void> | undefined
  private readonly attempts = new Map<string, Attempt>()

  constructor(private readonly report: (message: Report) => void) {}

  async live({
    now,
    durationMs,
    network,
    operations: planned,
    death,
    clockLagMs,
  }: Turn): Promise<void> {
    virtualTime.clockLagMs = clockLagMs
    // The clock never goes back: if it already stands at 5,000 and the turn begins at 4,800, it
    // stays at 5,000.
    virtualTime.now = Math.max(virtualTime.now, now)
    // A death tied to an operation is not armed yet; that happens just before the operation acts,
    // so its steps are counted from there.
    dieAfter(death?.ofOperation ? undefined : death?.afterSteps)
    setNetwork(network, () => this.report({ tell: 'late-answer' }))
    reportNetwork(network.isOnline)
    // Not awaited, because the clock has to run on meanwhile. A start may outlast the turn; the
    // promise is kept, so the next turn does not begin a second one.
    this.start ??= this.startUp().catch((error) => {
      // A person would try again; here the next turn does.
      this.start = undefined
      this.report({ tell: 'trouble', message: `No start: ${error.message}` })
    })
    if (this.isStarted) {
      void background.pollLatestState(1)
    }
    for (const operation of planned) {
      // Scheduled on the virtual clock, so the delay passes only as that clock is moved on, not in
      // real time.
      virtualTime.setTimeout(() => {
        void this.operate(operation, () => {
          if (death?.ofOperation === operation.id) {
            dieAfter(death.afterSteps)
          }
        })
      }, operation.afterMs)
    }
    await virtualTime.runUntil(now + durationMs)
    // Emptying the shared list in place makes sure that an alert is not reported again in the next
    // turn.
    for (const { title, message } of shownAlerts.splice(0)) {
      this.report({ tell: 'trouble', message: `${title}: ${message}` })
    }
    this.report({ tell: 'turn-over', isStarted: this.isStarted, steps: countSteps() })
  }

  /**
   * The flag is set only after the last step. A failure on the way leaves it false, and the next
   * turn goes through the whole sequence again.
   */
  private async startUp(): Promise<void> {
    registerSyncing()
    registerStore()
    registerDocuments()
    registerForegroundMethods({
      searchInit: async () => {},
      searchUpsertDocuments: async () => {},
      searchDestroy: async () => {},
    })
    listenToDocumentLocationsAndFixClientState.register(() => {})
    stopTextToSpeech.register(() => {})
    // Drops the tags and keeps what stands between them: '<p>One <b>two</b></p>' becomes 'One
    // two'.
    convertHtmlToText.register(async (html) => html.replace(/<[^>]+>/g, ''))

    await sessionIdStore.set(this.sessionId)
    await startBackground({
      onLoggedOut: () => this.report({ tell: 'trouble', message: 'Signed out' }),
    })
    // Comes before the state is loaded, so that changes queued during loading are reported too;
    // they carry no operation, as none runs until the start is complete.
    this.followQueue()
    await initClientData((await background.getCacheItem('clientData')) as SavedClientState | null)
    const { persistentState } = await background.setUpInitialState()
    await initPersistentState(persistentState)
    this.isStarted = true
    void background.pollLatestState(POLLS_AFTER_START)
  }

  private followQueue(): void {
    const { pusher } = getStateSyncer()
    // The original methods are bound first, because the wrappers take their places on the same
    // object. The pusher has to exist by now, and wrapping it twice would report each event twice.
    const queue = pusher.queueStateUpdateFromForeground.bind(pusher)
    pusher.queueStateUpdateFromForeground = (event) => {
      // A kill may leave the event behind without another word.
      this.report({ tell: 'made', eventId: event.id, operationId: acting.getStore()?.id })
      return queue(event)
    }
    const count = pusher.countQueued.bind(pusher)
    pusher.countQueued = (event) => {
      // Counts first, so that 'queued' is said only when the original method has returned without
      // an error.
      count(event)
      this.report({ tell: 'queued', eventId: event.id })
    }
  }

  private async operate(
    { id, name, seed }: PlannedOperation,
    beforeAct: () => void,
  ): Promise<void> {
    // What falls due before the start is complete is dropped, not put off. The operation draws
    // from its own seed, so its random numbers don't depend on how many others have drawn before
    // it.
    const operation =
      this.isStarted && (await operations[name]!(new Random(seed), id, this.attempts))
    if (!operation) {
      return
    }
    const { adds = [], removes = [], mayRemove = [], act, ...ties } = operation
    // Claims that the act would not change are left out: adding a tag that is already there, or
    // removing one that is not, proves nothing about this operation.
    const held = await readClaimsAbout([...adds, ...removes])
    const attempt = {
      id,
      name,
      adds: adds.filter((claim) => !held.has(claim)),
      removes: removes.filter((claim) => held.has(claim)),
      mayRemove,
      ...ties,
    }
    // Noted and reported before the act, so that a death in the middle of it still leaves word of
    // what was tried. The death is armed after this, so reading the claims uses up none of its
    // steps.
    this.attempts.set(id, attempt)
    this.report({ tell: 'attempt', attempt, at: virtualTime.now })
    beforeAct()
    // An object and not a bare id, because asynchronous work begun by the act goes on seeing the
    // same store. Emptying it at the end keeps later events from being put down to this operation.
    const acted: { id?: string } = { id }
    try {
      await acting.run(acted, () => act({ userInteraction: id, correlationId: id }))
      this.report({ tell: 'done', id })
    } catch (error) {
      this.report({ tell: 'refused', id, reason: (error as Error).stack ?? String(error) })
    } finally {
      // Timers that it has started go on.
      acted.id = undefined
    }
  }

  async readLibrary(): Promise<Library> {
    let documents: Library['documents'] = {}
    // The read is begun but not awaited until the clock has moved on by a second: if it depends on
    // a virtual timer, awaiting it first would never end.
    const reading = database.collections.documents.findAll().then((found) => {
      documents = Object.fromEntries(
        found.map((document) => [document.id, removeNonSyncingProperties(document)]),
      ) as unknown as Library['documents']
    })
    await virtualTime.runUntil(virtualTime.now + 1000)
    await reading
    return { ...globalState.getState().persistent, documents }
  }
}

/** What is true on this device of the documents and views that the claims name. */
async function readClaimsAbout(claims: Claim[]): Promise<Set<Claim>> {
  // The second word of a claim is the id it is about: 'tag d1 river' gives d1. Children and their
  // children are fetched as well, since some claims hold through a document's highlights and the
  // notes on them.
  const named = await getDocuments([...new Set(claims.map((claim) => claim.split(' ')[1]!))])
  const children = await getDocuments(named.flatMap(({ children }) => children ?? []))
  const notes = await getDocuments(children.flatMap(({ children }) => children ?? []))
  const documents = Object.fromEntries([...named, ...children, ...notes].map((it) => [it.id, it]))
  return listClaims({ ...globalState.getState().persistent, documents })
}
