import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import type { Fault } from '../../server/faults/testControls'
import { type RunningServer, startServer } from '../../server/startServer'
import { ClientProcess } from './ClientProcess'
import { Ledger } from './ledger'
import type { Death, Library, PlannedOperation, Report, Turn } from './protocol'
import { Random } from './random'

export interface RunOptions {
  /** The bundled client. */
  program: string
  seed: number
  operations: number
  kills: number
  isVerbose?: boolean
}

export interface RunResult {
  operations: number
  kills: number
  faults: number
  /** What is missing or differs, in words. */
  losses: string[]
}

const DOCUMENTS = 60
/** A first download takes several. */
const DOCUMENTS_PER_PAGE = 50
const NEWS_INTERVAL = 1000
/** Statements and writes to files until most operations are done. */
const MOST_STEPS_OF_CHANGE = 60
/** Answers that are late by a minute are still on their way. */
const LEAST_ROUNDS_TO_SETTLE = 4
const MOST_ROUNDS_TO_SETTLE = 12

const OPERATIONS_BY_WEIGHT = Object.entries({
  save: 2,
  tag: 4,
  untag: 1,
  move: 3,
  read: 3,
  highlight: 4,
  note: 3,
  'merge highlights': 1,
  'document note': 1,
  'delete highlight': 1,
  delete: 1,
  'move many': 1,
  'tag many': 1,
  'save view': 1,
  undo: 3,
}).flatMap(([name, weight]) => Array<string>(weight).fill(name))

const STATE = '/ombrel/api/state/'
const FAULTS: Fault[] = [
  { path: STATE, dropConnection: 'before' },
  { path: STATE, dropConnection: 'during' },
  { path: STATE, dropConnection: 'after' },
  { path: STATE, status: 500 },
  { path: `${STATE}update/`, status: 413, moreEventsThan: 1 },
  { path: `${STATE}update/`, dropConnection: 'after' },
]

interface Clock {
  now: number
}

/** A device with its app, which is started again whenever it has died. */
class Client {
  process: ClientProcess | undefined
  stepsOfLastTurn = 200
  stepsSoFar = 0
  isOnline = true

  constructor(
    readonly name: string,
    readonly folder: string,
  ) {}
}

export async function runEndurance(options: RunOptions): Promise<RunResult> {
  const folder = mkdtempSync(join(tmpdir(), 'ombrel-endurance-'))
  const realNow = Date.now
  const { warn } = console
  if (!options.isVerbose) {
    // The server tells of each change that came too late, and there are many.
    console.warn = () => {}
  }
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
    await run.close()
    await server.close()
    rmSync(folder, { recursive: true })
  }
}

class Run {
  private readonly random: Random
  private readonly ledger = new Ledger()
  private readonly losses: string[] = []
  private readonly receivedEventIds = new Set<string>()
  private readonly clients: Client[]
  private spare: ClientProcess
  private operations = 0
  private kills = 0
  private faults = 0

  constructor(
    private readonly server: RunningServer,
    private readonly folder: string,
    private readonly clock: Clock,
    private readonly options: RunOptions,
  ) {
    this.random = new Random(options.seed)
    this.clients = ['phone', 'tablet'].map((name) => this.makeClient(name))
    this.spare = this.prepareProcess()
  }

  async play(): Promise<RunResult> {
    const { operations, kills } = this.options
    for (let nextNews = NEWS_INTERVAL; this.operations < operations || this.kills < kills; ) {
      await this.playRound()
      if (this.operations >= nextNews) {
        console.log(`  ${this.operations} operations, ${this.kills} kills so far`)
        nextNews += NEWS_INTERVAL
      }
    }
    await this.compareAll()
    return {
      operations: this.operations,
      kills: this.kills,
      faults: this.faults,
      losses: this.losses,
    }
  }

  async close(): Promise<void> {
    const processes = [this.spare, ...this.clients.flatMap(({ process }) => process ?? [])]
    await Promise.all(processes.map((process) => process.kill()))
  }

  private makeClient(name: string): Client {
    const folder = join(this.folder, name)
    mkdirSync(folder)
    return new Client(name, folder)
  }

  private prepareProcess(): ClientProcess {
    return new ClientProcess(this.options.program, this.server.address)
  }

  private async playRound(): Promise<void> {
    const { random } = this
    const durationMs = random.pick([200, 1000, 1000, 3000, 12_000])
    const order = random.isTrue(0.5) ? this.clients : this.clients.toReversed()
    for (const client of order) {
      if (random.isTrue(0.15)) {
        client.isOnline = !client.isOnline
      }
      const operations = Array.from({ length: random.below(5) }, () =>
        this.planOperation(durationMs),
      )
      const isKilled = random.isTrue(0.2)
      if (random.isTrue(0.4)) {
        this.server.controls.orderFault({ ...random.pick(FAULTS), skip: random.below(2) })
      }
      await this.live(client, {
        now: this.clock.now,
        durationMs,
        operations,
        network: {
          isOnline: client.isOnline,
          ...(random.isTrue(0.05) && { firstAnswerAfterMs: 60_000 }),
          isFirstPushRepeated: random.isTrue(0.1),
        },
        ...(isKilled && { death: this.planDeath(client, operations) }),
      })
      this.server.controls.clearFaults()
    }
    this.clock.now += durationMs
  }

  private planOperation(durationMs: number): PlannedOperation {
    const { random } = this
    this.operations += 1
    return {
      id: `o${this.operations}`,
      name: random.pick(OPERATIONS_BY_WEIGHT),
      seed: random.below(2 ** 31),
      afterMs: random.below(durationMs),
    }
  }

  /** Half of them while a change is being made, where most can go wrong. */
  private planDeath(client: Client, operations: PlannedOperation[]): Death {
    const { random } = this
    return operations.length > 0 && random.isTrue(0.5)
      ? { ofOperation: random.pick(operations).id, afterSteps: random.below(MOST_STEPS_OF_CHANGE) }
      : { afterSteps: random.below(client.stepsOfLastTurn) }
  }

  private async live(client: Client, turn: Turn): Promise<void> {
    const process = client.process ?? (await this.startProcess(client))
    const stepsBefore = client.stepsSoFar
    const report = await process.ask({ do: 'live', ...turn }, 'turn-over')
    if (report) {
      client.stepsOfLastTurn = Math.max(20, report.steps - stepsBefore)
      client.stepsSoFar = report.steps
    } else {
      const { code, signal } = process.exit
      if (signal !== 'SIGKILL') {
        throw new Error(`The ${client.name} crashed (${code ?? signal}):\n${process.lastWords}`)
      }
      this.kills += 1
      client.process = undefined
    }
    await this.server.controls.finishJobs()
    const { controls } = this.server
    this.faults += controls.requests().filter(({ status }) => status !== 200).length
    for (const { id } of controls.events()) {
      this.receivedEventIds.add(id)
    }
    controls.clearLogs()
  }

  private async startProcess(client: Client): Promise<ClientProcess> {
    const process = this.spare
    this.spare = this.prepareProcess()
    if (!(await process.ready)) {
      throw new Error(`The client could not be loaded:\n${process.lastWords}`)
    }
    process.onReport = (report) => this.note(client, report)
    const { controls, account } = this.server
    process.send({
      do: 'start',
      folder: client.folder,
      sessionId: controls.signIn(account.email),
      seed: this.random.below(2 ** 31),
    })
    client.process = process
    client.stepsSoFar = 0
    return process
  }

  private note(client: Client, report: Report): void {
    if (this.options.isVerbose && report.tell !== 'queued' && report.tell !== 'library') {
      console.log(client.name, JSON.stringify(report))
    }
    switch (report.tell) {
      case 'attempt':
        this.ledger.attempt(report.attempt)
        break
      case 'done':
        this.ledger.done(report.id)
        break
      case 'refused':
        this.ledger.refused(report.id)
        break
      case 'queued':
        this.ledger.queuedEventIds.add(report.eventId)
        break
      case 'fault':
        this.faults += 1
    }
  }

  /** Without any more trouble all must come to hold the same. */
  private async compareAll(): Promise<void> {
    let library = await this.readServerLibrary()
    for (let round = 0; round < MOST_ROUNDS_TO_SETTLE; round++) {
      await this.letAllLive(20_000, true)
      const libraryBefore = library
      library = await this.readServerLibrary()
      if (round >= LEAST_ROUNDS_TO_SETTLE && isDeepStrictEqual(library, libraryBefore)) {
        break
      }
    }
    for (const eventId of this.ledger.queuedEventIds) {
      if (!this.receivedEventIds.has(eventId)) {
        this.losses.push(`The server never received the event ${eventId}`)
      }
    }
    this.losses.push(...this.ledger.findLosses(library))
    await this.compareClients('', library)

    for (const client of this.clients) {
      await client.process?.kill()
      client.process = undefined
    }
    await this.letAllLive(5000, false)
    await this.compareClients(', started again offline,', library)

    this.clients.push(this.makeClient('new device'))
    await this.letAllLive(30_000, true)
    await this.compareClients('', library)
  }

  private async letAllLive(durationMs: number, isOnline: boolean): Promise<void> {
    for (const client of this.clients) {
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
    const { controls, account, address } = this.server
    controls.setPageSize(Number.POSITIVE_INFINITY)
    const response = await fetch(`${address}${STATE}?schemaVersion=10`, {
      headers: { MOBILESESSION: controls.signIn(account.email) },
    })
    controls.setPageSize(DOCUMENTS_PER_PAGE)
    const { meta: _, ...library } = (await response.json()) as Library
    return library
  }

  private async compareClients(when: string, library: Library): Promise<void> {
    for (const client of this.clients) {
      const report = await client.process!.ask({ do: 'show-library' }, 'library')
      const differences = findDifferences(report!.library, library)
      this.losses.push(
        ...differences.map((difference) => `The ${client.name}${when} differs in ${difference}`),
      )
    }
  }
}

function findDifferences(actual: unknown, expected: unknown, path = ''): string[] {
  if (isDeepStrictEqual(actual, expected)) {
    return []
  }
  if (!isRecord(actual) || !isRecord(expected)) {
    return [`${path}: ${shorten(actual)} instead of ${shorten(expected)}`]
  }
  const keys = new Set([...Object.keys(actual), ...Object.keys(expected)])
  return [...keys].flatMap((key) => findDifferences(actual[key], expected[key], `${path}/${key}`))
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null

const shorten = (value: unknown): string => String(JSON.stringify(value)).slice(0, 200)
