import { getHeightOfRevision } from 'rxdb'
import type { Subscription } from 'rxjs'
import { getStorage } from '#/database/live/storedQueries'
import type { RawCollection } from '#/database/rawCollection'
import type { ChangeCheckpoint } from '#/database/storage/storageInstance'
import type { ChangeEvent } from '#/database/writes/changePatches'
import { delay } from '#/foundations/delay'
import type { MangoQuery } from '#/foundations/stateTypes'

/** Changes that come faster than this reach the screen together. */
const JOIN_MS = 15
/** Two frames: rows are drawn, and then ask for what they show beside their text. */
const DRAWING_MS = 32

/** What is known of the answer to a query, and how changes alter it. */
export interface LiveAnswer<Result> {
  /** Whether the change touches the answer at all; most don't. */
  isAffectedBy(event: ChangeEvent): boolean
  /** Alters the answer without asking the storage, as far as that is possible. */
  apply(event: ChangeEvent): void
  isIncomplete(): boolean
  /**
   * Asks the storage for what is missing. `take` gets the changes that the storage's answer holds
   * already and that have not been applied yet.
   */
  load(): Promise<{ changeNumber: number; take(heldChanges: ChangeEvent[]): void }>
  /** The same object as long as nothing changed. */
  read(): Result
}

export interface LiveQueryListener<Result> {
  onResult(result: Result): void
  onError(error: unknown): void
}

const updates = new Set<Promise<void>>()

/** Resolves once everything on the screen has its answer, and drawing that has asked for no more. */
export async function whenQueriesRest(): Promise<void> {
  while (updates.size > 0) {
    await Promise.all(updates)
    await delay(DRAWING_MS)
  }
}

/** A record that comes back is told like a new one, but the queries for deleted records held it. */
function completeRestoration(event: ChangeEvent): ChangeEvent {
  const { documentData, previousDocumentData } = event
  return previousDocumentData || getHeightOfRevision(documentData._rev) === 1
    ? event
    : { ...event, previousDocumentData: { ...documentData, _deleted: true } }
}

/** A query whose answer is kept true while somebody listens. */
export class LiveQuery<Result = unknown, Answer extends LiveAnswer<Result> = LiveAnswer<Result>> {
  constructor(
    readonly collection: RawCollection,
    readonly mangoQuery: MangoQuery,
    readonly makeAnswer: () => Answer,
    /** The answer, where it is known without a question to the storage. */
    readonly peek?: () => Result | undefined,
  ) {}

  /** Gives the first answer as soon as it is known, then one after every change of it. */
  listen(listener: LiveQueryListener<Result>): LiveQueryRun<Result, Answer> {
    return new LiveQueryRun(this.collection, this.makeAnswer(), listener)
  }
}

/**
 * Every change of the collection is applied to the answer in memory; the storage is asked again only
 * where that can't tell the new answer.
 */
export class LiveQueryRun<Result, Answer extends LiveAnswer<Result> = LiveAnswer<Result>> {
  private readonly subscription: Subscription
  private pending: { event: ChangeEvent; changeNumber: number }[] = []
  private timer: ReturnType<typeof setTimeout> | undefined
  private lastUpdateAt = 0
  private lastResult: Result | undefined
  private isOutdated = false
  private updating: Promise<void> | undefined
  isStopped = false

  constructor(
    private readonly rawCollection: RawCollection,
    readonly answer: Answer,
    private readonly listener: LiveQueryListener<Result>,
  ) {
    this.subscription = rawCollection.eventBulks$.subscribe(({ events, checkpoint }) => {
      const affecting = (events as ChangeEvent[])
        .map(completeRestoration)
        .filter((event) => answer.isAffectedBy(event))
      if (affecting.length > 0) {
        const { changeNumber } = checkpoint as unknown as ChangeCheckpoint
        this.pending.push(...affecting.map((event) => ({ event, changeNumber })))
        this.timer ??= this.planUpdate()
      }
    })
    this.update()
  }

  stop(): void {
    this.isStopped = true
    this.subscription.unsubscribe()
    clearTimeout(this.timer)
    this.timer = undefined
  }

  /** After a rest, a change waits only for the writes that were asked for with it. */
  private planUpdate(): ReturnType<typeof setTimeout> {
    const wait = Math.max(0, this.lastUpdateAt + JOIN_MS - performance.now())
    const timer = setTimeout(() => this.update(), wait)
    if (wait === 0) {
      // Most often there are none, and even the shortest timer would take longer.
      void getStorage(this.rawCollection)
        .whenWritten()
        .then(() => {
          if (this.timer === timer) {
            this.update()
          }
        })
    }
    return timer
  }

  /** Also to be called after the answer was asked to hold more; resolves when it does. */
  update(): Promise<void> {
    clearTimeout(this.timer)
    this.timer = undefined
    this.isOutdated = true
    if (!this.updating) {
      const updating = this.run()
      this.updating = updating
      updates.add(updating)
      void updating.then(() => updates.delete(updating))
    }
    return this.updating
  }

  private async run(): Promise<void> {
    while (this.isOutdated && !this.isStopped) {
      this.isOutdated = false
      try {
        await this.bringUpToDate()
        this.announce()
      } catch (error) {
        if (!this.isStopped) {
          this.listener.onError(error)
        }
      }
    }
    this.updating = undefined
  }

  private async bringUpToDate(): Promise<void> {
    const { answer } = this
    do {
      if (answer.isIncomplete()) {
        const { changeNumber, take } = await answer.load()
        const held = this.pending.filter((change) => change.changeNumber <= changeNumber)
        take(held.map(({ event }) => event))
        this.pending = this.pending.slice(held.length)
      }
      for (const { event } of this.pending) {
        answer.apply(event)
      }
      this.pending = []
    } while (answer.isIncomplete() && !this.isStopped)
  }

  private announce(): void {
    this.lastUpdateAt = performance.now()
    const result = this.answer.read()
    if (result !== this.lastResult && !this.isStopped) {
      this.lastResult = result
      this.listener.onResult(result)
    }
  }
}
