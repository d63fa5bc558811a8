/*
 * Plays a seeded trial of a server and several client processes, and gathers in words what got
 * lost on the way. In a round the clients take their turns one after another, with planned
 * operations and perhaps a fault, a lost connection or a kill. Their reports and the events that
 * the server has accepted feed a ledger. Now and then, and at the end, the clients live on without
 * trouble until the server's library rests, and then the ledger and the clients are held against
 * it. Plans, faults and kills are drawn from one generator, so an added or moved draw changes what
 * follows for a given seed.
 */
import { createHash } from 'node:crypto'
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { uniqBy } from 'lodash-es'
import type { Fault } from '../../server/faults/testControls'
import type { UserEvent } from '../../server/library/applyUserEvents'
import { type RunningServer, startServer } from '../../server/startServer'
import { ClientProcess } from './ClientProcess'
import { findMalformed } from './findMalformed'
import { Ledger } from './ledger'
import { listClaims } from './listClaims'
import type { Death, Library, PlannedOperation, Report, Turn } from './protocol'
import { Random } from './random'
import { WEIGHTS } from './weights'

export interface RunOptions {
  /** The bundled client. */
  program: string
  seed: number
  /**
   * A lower bound: rounds go on until so many operations are done and so many kills have happened.
   */
  operations: number
  kills: number
  /**
   * More than NAMES has entries makes no further clients.
   */
  devices: number
  /** Only these kinds of operations. */
  only?: string[]
  isVerbose?: boolean
}

export interface RunResult {
  /** Those that a client reported as made. */
  operations: Tally
  /**
   * May exceed the number asked for, because the kills still to come are counted once a round and
   * not anew for each client.
   */
  kills: number
  /** Those that a request really met. */
  faults: Tally
  /** The same for each run of a seed. */
  fingerprint: string
  /** What is missing or differs, in words. */
  losses: string[]
}

const DAY_MS = 86_400_000
const ABSENCE_MS = 21 * DAY_MS
const NAMES = ['phone', 'tablet', 'browser']
const DOCUMENTS = 60
/** A first download takes several. */
const DOCUMENTS_PER_PAGE = 50
const CLOCK_LAG_MS = 120_000
/** A later deletion would hide a loss, so the ledger is looked at on the way too. */
const OPERATIONS_PER_AUDIT = 500
/** About so many of a client's are done before its next turn. */
const OPERATIONS_PER_TURN = 1.8
/** Statements and writes to files until most operations are done. */
const MOST_STEPS_OF_CHANGE = 60
/** Answers that are late by a minute are still on their way. */
const LEAST_ROUNDS_TO_SETTLE = 4
/**
 * With audit's 20 s a round this gives up waiting after 240 s of the run's time and compares what
 * is there.
 */
const MOST_ROUNDS_TO_SETTLE = 12

const STATE = '/ombrel/api/state/'
const PUSH = `${STATE}update/`
/**
 * Entries with the same name share one count in the tally. An entry that is listed for both paths
 * is drawn as often for each of them.
 */
const FAULTS: [name: string, Fault][] = [
  ['no connection', { path: STATE, dropConnection: 'before' }],
  ['half an answer', { path: STATE, dropConnection: 'during' }],
  ['no answer', { path: STATE, dropConnection: 'after' }],
  ['no answer', { path: PUSH, dropConnection: 'after' }],
  ['500', { path: STATE, status: 500 }],
  ['500', { path: PUSH, status: 500 }],
  ['413', { path: PUSH, status: 413 }],
  ['413', { path: PUSH, status: 413, moreEventsThan: 1 }],
]
/** One of so many latest events is delivered again. */
const REPEATABLE_EVENTS = 30
/** An operation may meet a document that has just gone, but not every time. */
const MOST_REFUSALS_IN_A_ROW = 5

type Event = UserEvent & { correlationId: string; userInteraction?: { name: string } }

/** How often each of a kind has happened. */
export type Tally = Record<string, number>

export const sum = (tally: Tally): number => Object.values(tally).reduce((a, b) => a + b, 0)

/**
 * Gives the new count, so that a caller can compare it with a limit at once.
 */
function count(tally: Tally, name: string): number {
  tally[name] = (tally[name] ?? 0) + 1
  return tally[name]
}

/**
 * An object and not a bare number, so that the replaced Date.now and the Run see the same time as
 * soon as it is moved.
 */
interface Clock {
  now: number
}

/** A device with its app, which is started again whenever it has died. */
class Client {
  /**
   * Undefined before the first turn and after a death; `live` then starts one.
   */
  process: ClientProcess | undefined
  /**
   * A first guess for planDeath, until a turn that was survived gives a measured number.
   */
  stepsOfLastTurn = 200
  /**
   * As the process itself counts them, from its start, so a new process begins at 0 again.
   */
  stepsSoFar = 0
  isOnline = true
  /** It has no connection until then. */
  awayUntil = 0
  clockLagMs = 0

  constructor(
    readonly name: string,
    readonly folder: string,
  ) {}
}

/**
 * Replaces Date.now and, unless verbose, console.warn for the whole process, so two runs must not
 * overlap in one process.
 */
export async function runEndurance(options: RunOptions): Promise<RunResult> {
  const folder = mkdtempSync(join(tmpdir(), 'ombrel-endurance-'))
  const realNow = Date.now
  const { warn } = console
  if (!options.isVerbose) {
    // The server tells of each change that came too late, and there are many.
    console.warn = () => {}
  }
  // The same moment at which VirtualTime begins.
  const clock: Clock = { now: Date.UTC(2024, 0, 1) }
  // The server lives in the same time as its clients.
  Date.now = () => clock.now
  const server = await startServer({
    port: 0,
    dataFolder: join(folder, 'server'),
    library: { documents: DOCUMENTS },
    pageSize: DOCUMENTS_PER_PAGE,
  })
  const run = new Run(server, folder, clock, options)
  try {
    return await run.play()
  } finally {
    Date.now = realNow
    console.warn = warn
    // The clients go before the server that they talk to, and the folder goes last, since the
    // server and the clients have their folders in it.
    await run.close()
    await server.close()
    rmSync(folder, { recursive: true })
  }
}

class Run {
  private readonly random: Random
  private readonly ledger = new Ledger()
  private losses: string[] = []
  private readonly fingerprint = createHash('sha256')
  private readonly plan: string[]
  /**
   * Nothing is taken out of it, because planOperation makes the next id from its size.
   */
  private readonly namesOfOperations = new Map<string, string>()
  /** By event. */
  private readonly operationIds = new Map<string, string>()
  private readonly operations: Tally = {}
  private readonly refusalsInARow: Tally = {}
  private readonly faults: Tally = {}
  private latestEvents: Event[] = []
  /** By the run itself, since the server's log was read. */
  private readonly deliveredAgain = new Set<string>()
  private readonly clients: Client[]
  /** The run's own, to look at the server. */
  private readonly sessionId: string
  /**
   * Loads ahead of need; startProcess hands it to a client and prepares the next one.
   */
  private spare: ClientProcess
  private kills = 0

  constructor(
    private readonly server: RunningServer,
    private readonly folder: string,
    private readonly clock: Clock,
    private readonly options: RunOptions,
  ) {
    // Must come before prepareProcess, which draws the seed of the spare process from it.
    this.random = new Random(options.seed)
    this.sessionId = server.controls.signIn(server.account.email)
    this.clients = NAMES.slice(0, options.devices).map((name) => this.makeClient(name))
    // Each name stands in the plan as often as its weight says, so a plain pick is a weighted one:
    // weights of 3 and 1 give four entries and chances of 3/4 and 1/4.
    this.plan = Object.entries(WEIGHTS)
      .filter(([name]) => options.only?.includes(name) ?? true)
      .flatMap(([name, weight]) => Array<string>(weight).fill(name))
    this.spare = this.prepareProcess()
  }

  async play(): Promise<RunResult> {
    const { operations, kills } = this.options
    this.renewDigest()
    this.ledger.begin(await this.readServerLibrary())
    // The next audit is counted from the planned number and not from the one reached: after an
    // audit at 503 operations the next is due at 1000, not at 1003.
    for (
      let nextAudit = OPERATIONS_PER_AUDIT;
      sum(this.operations) < operations || this.kills < kills;
    ) {
      await this.playRound()
      if (sum(this.operations) >= nextAudit) {
        const known = this.losses.length
        await this.audit()
        console.log(
          `  ${sum(this.operations)} operations, ${this.kills} kills, ${this.losses.length} losses so far`,
        )
        for (const loss of this.losses.slice(known)) {
          console.log(`    ${loss}`)
        }
        // Only after the audit, since it removes a state that the ledger must first be compared
        // with.
        await this.forgetListening()
        nextAudit += OPERATIONS_PER_AUDIT
      }
    }
    await this.compareAll()
    // The digest is taken after compareAll, whose turns still add to the fingerprint; a hash takes
    // no update once it is digested.
    return {
      operations: this.operations,
      kills: this.kills,
      faults: this.faults,
      fingerprint: this.fingerprint.digest('hex').slice(0, 8),
      losses: this.losses,
    }
  }

  async close(): Promise<void> {
    const processes = [this.spare, ...this.clients.flatMap(({ process }) => process ?? [])]
    await Promise.all(processes.map((process) => process.kill()))
  }

  private makeClient(name: string): Client {
    // The folder belongs to the device and not to its process, so a client that is started again
    // after a death gets the same one. A name must be new within the run, since mkdirSync throws
    // if the folder exists.
    const folder = join(this.folder, name)
    mkdirSync(folder)
    return new Client(name, folder)
  }

  private prepareProcess(): ClientProcess {
    return new ClientProcess(this.options.program, this.server.address, this.random.below(2 ** 31))
  }

  private async playRound(): Promise<void> {
    const { random } = this
    // Not every planned death finds its client still at work, so what is left to do decides.
    const killsToCome = Math.max(0, this.options.kills - this.kills)
    // At least 1, because the chance of a kill is divided by it even when enough operations are
    // done and only kills are still to come.
    const operationsToCome = Math.max(1, this.options.operations - sum(this.operations))
    const durationMs = random.pick([200, 1000, 1000, 3000, 12_000])
    const order = random.isTrue(0.5) ? this.clients : this.clients.toReversed()
    if (random.isTrue(0.005)) {
      random.pick(order).awayUntil = this.clock.now + ABSENCE_MS
      count(this.faults, 'offline for weeks')
    }
    for (const client of order) {
      if (random.isTrue(0.15)) {
        client.isOnline = !client.isOnline
      }
      if (random.isTrue(0.03)) {
        client.clockLagMs = client.clockLagMs ? 0 : CLOCK_LAG_MS
        this.ledger.clockSet(client.name)
        this.log(client.name, { clockLagMs: client.clockLagMs })
        count(this.faults, client.clockLagMs ? 'clock set back' : 'clock set right')
      }
      const operations = Array.from({ length: random.below(5) }, () =>
        this.planOperation(durationMs),
      )
      // With 2 kills and 100 operations to come the chance is 1.8 * 2 / 100 = 0.036 for a turn.
      // With 1 and 1 it is above 1, so a death is certain to be planned; with no kills to come it
      // is 0.
      const isKilled = random.isTrue((OPERATIONS_PER_TURN * killsToCome) / operationsToCome)
      const [faultName, fault] = random.isTrue(0.4) ? random.pick(FAULTS) : []
      if (fault) {
        this.server.controls.orderFault({ ...fault, skip: random.below(2) })
      }
      const hasMetFault = await this.live(client, {
        now: this.clock.now,
        durationMs,
        operations,
        network: {
          isOnline: client.isOnline && client.awayUntil < this.clock.now,
          ...(random.isTrue(0.05) && { firstAnswerAfterMs: 60_000 }),
        },
        ...(isKilled && { death: this.planDeath(client, operations) }),
      })
      // A fault that this client didn't meet would otherwise hit the next client or the run's own
      // requests, which throw on a failed answer.
      this.server.controls.clearFaults()
      if (faultName && hasMetFault) {
        count(this.faults, faultName)
      }
      if (this.latestEvents.length > 0 && random.isTrue(0.1)) {
        await this.deliverAgain(random.pick(this.latestEvents))
      }
    }
    // Moves once for the whole round, so the clients' turns cover the same stretch of time though
    // they are played one after another.
    this.clock.now += durationMs
    const isAnyAway = order.some(({ awayUntil }) => awayUntil > this.clock.now)
    if (isAnyAway) {
      // A day is skipped in each round while someone is away, so an absence of 21 days is over
      // after at most 21 rounds.
      this.clock.now += DAY_MS
    }
    if (isAnyAway || random.isTrue(0.05)) {
      this.renewDigest()
    }
  }

  private renewDigest(): void {
    this.server.controls.renewDigest(this.server.account.email)
    this.ledger.forget('digest')
  }

  /** As a request does that was held up on its way, long after the client has sent it anew. */
  private async deliverAgain(event: Event): Promise<void> {
    const before = await this.readServerLibrary()
    // Noted before the request, so that the next `live` can tell this event in the server's log
    // from those that clients sent.
    this.deliveredAgain.add(event.id)
    await this.askServer(PUSH, { events: [event], schemaVersion: 10 })
    for (const difference of findDifferences(await this.readServerLibrary(), before)) {
      this.losses.push(`"${event.name}", delivered again, changed ${difference}`)
    }
    count(this.faults, 'event delivered twice')
  }

  private planOperation(durationMs: number): PlannedOperation {
    const { random } = this
    const id = `o${this.namesOfOperations.size + 1}`
    const name = random.pick(this.plan)
    this.namesOfOperations.set(id, name)
    return {
      id,
      name,
      seed: random.below(2 ** 31),
      afterMs: random.below(durationMs),
    }
  }

  /** Half of them while a change is being made, where most can go wrong. */
  private planDeath(client: Client, operations: PlannedOperation[]): Death {
    const { random } = this
    // The second kind is drawn from the length of the last turn. A turn that turns out shorter may
    // end before its death comes, and the client then lives on.
    return operations.length > 0 && random.isTrue(0.5)
      ? { ofOperation: random.pick(operations).id, afterSteps: random.below(MOST_STEPS_OF_CHANGE) }
      : { afterSteps: random.below(client.stepsOfLastTurn) }
  }

  /** Tells whether a push or a pull went wrong. */
  private async live(client: Client, turn: Omit<Turn, 'clockLagMs'>): Promise<boolean> {
    const process = client.process ?? (await this.startProcess(client))
    // Read after startProcess, which sets it to 0 for a new process.
    const stepsBefore = client.stepsSoFar
    const report = await process.ask(
      { do: 'live', ...turn, clockLagMs: client.clockLagMs },
      'turn-over',
    )
    if (report) {
      // If the process stood at 340 steps and now tells 520, the turn took 180. The floor of 20
      // keeps the range that planDeath draws from above zero.
      client.stepsOfLastTurn = Math.max(20, report.steps - stepsBefore)
      client.stepsSoFar = report.steps
    } else {
      const { code, signal } = process.exit
      // A planned death ends in SIGKILL. Any other end is a crash of the client itself and stops
      // the run with its last words.
      if (signal !== 'SIGKILL') {
        throw new Error(`The ${client.name} crashed (${code ?? signal}):\n${process.lastWords}`)
      }
      this.kills += 1
      this.ledger.died(client.name)
      client.process = undefined
    }
    await this.server.controls.finishJobs()
    const { controls } = this.server
    // `delete` tells whether the id was there and takes it out in the same step, so one delivery
    // by the run hides one entry of the log, and a later one from a client counts again.
    const events = (controls.acceptedEvents() as Event[]).filter(
      ({ id }) => !this.deliveredAgain.delete(id),
    )
    for (const { id, name, correlationId, userInteraction, dataUpdates } of events) {
      const interaction = userInteraction?.name ?? ''
      // The first that is known wins: the interaction's name, the correlation id, then what the
      // client told with "made". An event that no operation explains goes under its own name, and
      // the check below then has the ledger follow its places as well.
      const operationId =
        [interaction, correlationId].find((it) => this.namesOfOperations.has(it)) ??
        this.operationIds.get(id) ??
        name
      const patch = dataUpdates?.forwardPatch ?? []
      this.ledger.accepted(id, operationId, patch)
      this.ledger.follow(patch)
      if (!this.namesOfOperations.has(operationId)) {
        this.ledger.followPlaces(patch)
      }
      this.log('server', { operationId, name, patch })
    }
    this.latestEvents = [...this.latestEvents, ...events].slice(-REPEATABLE_EVENTS)
    // Taken before the logs are cleared; they are cleared so that the next turn isn't blamed for
    // the faults of this one.
    const requests = controls.requests()
    controls.clearLogs()
    return requests.some(({ path, status }) => path.startsWith(STATE) && status !== 200)
  }

  private async startProcess(client: Client): Promise<ClientProcess> {
    const process = this.spare
    this.spare = this.prepareProcess()
    if (!(await process.ready)) {
      throw new Error(`The client could not be loaded:\n${process.lastWords}`)
    }
    // Set before "start" is sent, so that what the client tells while starting is heard.
    process.onReport = (report) => this.note(client, report)
    const { controls, account } = this.server
    process.send({
      do: 'start',
      folder: client.folder,
      sessionId: controls.signIn(account.email),
    })
    client.process = process
    client.stepsSoFar = 0
    return process
  }

  private log(who: string, what: object): void {
    if (this.options.isVerbose) {
      console.log(who, JSON.stringify(what))
    }
  }

  private note(client: Client, report: Report): void {
    if (!['made', 'queued', 'library'].includes(report.tell)) {
      this.log(client.name, report)
    }
    switch (report.tell) {
      case 'attempt':
        this.ledger.attempt(report.attempt, client.name, report.at)
        break
      case 'done':
        this.ledger.done(report.id)
        count(this.operations, this.namesOfOperations.get(report.id)!)
        // One success ends the row, so only refusals without a success in between add up.
        delete this.refusalsInARow[this.namesOfOperations.get(report.id)!]
        break
      case 'refused': {
        const name = this.namesOfOperations.get(report.id)!
        // Equal and not "at least": the fifth refusal in a row is told as a loss, the sixth isn't
        // told again.
        if (count(this.refusalsInARow, name) === MOST_REFUSALS_IN_A_ROW) {
          this.losses.push(`"${name}" fails again and again: ${report.reason}`)
        }
        break
      }
      case 'queued':
        this.ledger.queued(report.eventId)
        break
      case 'made':
        if (report.operationId) {
          this.operationIds.set(report.eventId, report.operationId)
        }
        break
      case 'late-answer':
        count(this.faults, 'answer after a minute')
        break
      case 'turn-over':
        // The number of steps depends on all that the client did, so a run that strays from an
        // earlier one of the same seed shows in the fingerprint.
        this.fingerprint.update(`${client.name} ${report.steps}`)
    }
  }

  /** Without any more trouble all must come to hold the same. */
  private async audit(): Promise<Library> {
    let library = await this.readServerLibrary()
    for (let round = 0; round < MOST_ROUNDS_TO_SETTLE; round++) {
      await this.letAllLive(20_000, true)
      const libraryBefore = library
      library = await this.readServerLibrary()
      // `round` starts at 0, so at least five rounds of 20 s pass before a resting library is
      // believed. These 100 s outlast the 60 s that a late answer takes.
      if (round >= LEAST_ROUNDS_TO_SETTLE && isDeepStrictEqual(library, libraryBefore)) {
        break
      }
    }
    // Sorted, so that the order in which the claims are listed doesn't matter.
    this.fingerprint.update([...listClaims(library)].sort().join())
    this.losses.push(...this.ledger.findLosses(library), ...findMalformed(library))
    await this.compareClients('', library)
    // What led to a loss grows longer.
    this.losses = uniqBy(this.losses, (loss) => loss.split('\n')[0])
    return library
  }

  /** People listen for the first time only once, and so it is made to come again. */
  private async forgetListening(): Promise<void> {
    const { controls, account } = this.server
    const { tts_v2: _, ...settings } = controls.readState(account.email)[
      'settings'
    ] as Library['settings']
    controls.changeState(account.email, { settings })
    // Without this the ledger would take the removal for a loss.
    this.ledger.forget('listening')
    await this.letAllLive(20_000, true)
  }

  /** Also after a start without a connection, and on a device that is new. */
  private async compareAll(): Promise<void> {
    const library = await this.audit()
    for (const client of this.clients) {
      // Killed here and not by a planned death, so it counts neither as one of the run's kills nor
      // as a death in the ledger.
      await client.process?.kill()
      client.process = undefined
    }
    // Without a connection a client can show only what it has kept in its folder.
    await this.letAllLive(5000, false)
    await this.compareClients(', started again offline,', library)

    // Starts with an empty folder, so what it shows must have come from the server. From here on
    // it is one of the clients and is compared along with the others.
    this.clients.push(this.makeClient('new device'))
    await this.letAllLive(30_000, true)
    await this.compareClients('', library)
  }

  private async letAllLive(durationMs: number, isOnline: boolean): Promise<void> {
    for (const client of this.clients) {
      // The connection is as the caller says: a client's own isOnline and awayUntil are passed
      // over, so even one that is away for weeks takes part in an audit.
      await this.live(client, {
        now: this.clock.now,
        durationMs,
        operations: [],
        network: { isOnline },
      })
    }
    this.clock.now += durationMs
  }

  private async readServerLibrary(): Promise<Library> {
    const { controls } = this.server
    // The whole library must come in one answer. The usual page size is set again afterwards,
    // since clients are to load in pages.
    controls.setPageSize(Number.POSITIVE_INFINITY)
    const { meta: _, ...library } = (await this.askServer(
      `${STATE}?schemaVersion=10`,
    )) as Library & { meta: unknown }
    controls.setPageSize(DOCUMENTS_PER_PAGE)
    return library
  }

  private async askServer(path: string, body?: object): Promise<unknown> {
    const response = await fetch(this.server.address + path, {
      headers: { MOBILESESSION: this.sessionId },
      ...(body && { method: 'POST', body: JSON.stringify(body) }),
    })
    if (!response.ok) {
      throw new Error(`The server answers ${path} with ${response.status}`)
    }
    return response.json()
  }

  private async compareClients(when: string, library: Library): Promise<void> {
    for (const client of this.clients) {
      // Needs a running process for each client, which letAllLive has seen to just before.
      const report = await client.process!.ask({ do: 'show-library' }, 'library')
      const differences = findDifferences(report!.library, library)
      this.losses.push(
        ...differences.map((difference) => `The ${client.name}${when} differs in ${difference}`),
      )
    }
  }
}

/**
 * Goes down to the places that differ and names them by path: { a: { b: 1 } } against { a: { b: 2
 * } } gives "/a/b: 1 instead of 2". Lists are walked by index, so an entry put in at the front
 * shows as a difference at each place whose value has shifted. Missing and empty count as equal.
 */
function findDifferences(actual: unknown, expected: unknown, path = ''): string[] {
  if (isDeepStrictEqual(noneIfEmpty(actual), noneIfEmpty(expected))) {
    return []
  }
  if (!isRecord(actual) || !isRecord(expected)) {
    return [`${path}: ${shorten(actual)} instead of ${shorten(expected)}`]
  }
  // Keys of both sides, so that what is missing on either one is found.
  const keys = new Set([...Object.keys(actual), ...Object.keys(expected)])
  return [...keys].flatMap((key) => findDifferences(actual[key], expected[key], `${path}/${key}`))
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null

/** Who takes back the first tag of a document leaves it an empty list. */
const noneIfEmpty = (value: unknown): unknown =>
  isRecord(value) && Object.keys(value).length === 0 ? undefined : value

/**
 * JSON.stringify gives undefined for undefined, which String turns into a word that can be cut and
 * shown.
 */
const shorten = (value: unknown): string => String(JSON.stringify(value)).slice(0, 200)
