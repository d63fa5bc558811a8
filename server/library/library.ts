import type { Account } from '../accounts/accounts'
import type { JsonPieces } from '../records/longJson'
import type { Change, RecordStore } from '../records/recordStore'
import type { RevisionClock } from '../records/revisionClock'
import { noteOwner } from '../sharing/sharedDocuments'
import type { Chunk, Content, Document, State } from './documentTypes'

/** A record with the time of its last change, which is the server's own. */
export interface Revised<T> {
  value: T
  updatedAt: number
}

/** The library was emptied, or the server is ending, while something still worked on it. */
export class LibraryClosedError extends Error {}

export const EventOutcome = {
  Applied: 1,
  /** What it was made for had changed. */
  PassedOver: 2,
} as const
export type EventOutcome = (typeof EventOutcome)[keyof typeof EventOutcome]

/** Everything that one account keeps: documents, state, contents, and the events already applied. */
export class Library {
  isClosed = false
  /** How many rounds of reading its pages are under way. */
  readingRounds = 0
  private sorted: { documents?: ReadonlyMap<string, unknown>; ids: string[] } = { ids: [] }

  constructor(
    private readonly store: RecordStore,
    private readonly clock: RevisionClock,
    readonly accountId: string,
  ) {}

  /** Deleted ones included, with `deleted_at` set. */
  get documents(): ReadonlyMap<string, Revised<Document>> {
    return this.store.table(this.tableName('documents'))
  }

  get contents(): ReadonlyMap<string, Revised<Content>> {
    return this.store.table(this.tableName('contents'))
  }

  get chunks(): ReadonlyMap<string, Chunk> {
    return this.store.table(this.tableName('chunks'))
  }

  get state(): State {
    return Object.fromEntries(this.store.table(this.tableName('state'))) as State
  }

  /** In which its pages are asked for, also when no device waits for them any more. */
  get languages(): string | undefined {
    return this.store.table<Account>('accounts').get(this.accountId)?.languages
  }

  document(id: string): Document | undefined {
    const document = this.anyDocument(id)
    return document?.deleted_at === undefined ? document : undefined
  }

  liveDocuments(): Document[] {
    return this.allDocuments().filter((document) => document.deleted_at === undefined)
  }

  /** Also a deleted one: it may come back from the Trash. */
  anyDocument(id: string): Document | undefined {
    return this.documents.get(id)?.value
  }

  allDocuments(): Document[] {
    return [...this.documents.values()].map(({ value }) => value)
  }

  documentIdsInOrder(): string[] {
    const { documents } = this
    // Single documents are never dropped, so a new one shows in the size.
    if (this.sorted.documents !== documents || this.sorted.ids.length !== documents.size) {
      this.sorted = { documents, ids: [...documents.keys()].sort() }
    }
    return this.sorted.ids
  }

  /** What apps have sent, and what became of it. */
  get events(): ReadonlyMap<string, EventOutcome> {
    return this.store.table(this.tableName('events'))
  }

  /**
   * When the posts were published that looks at feeds have found, by feed and each of a post's keys; by feed
   * alone, the oldest of the first look.
   */
  get seenPosts(): ReadonlyMap<string, number> {
    return this.store.table(this.tableName('seenPosts'))
  }

  /** When subscriptions ended, which is also when their unsaved posts were deleted. */
  get endedFeeds(): ReadonlyMap<string, number> {
    return this.store.table(this.tableName('endedFeeds'))
  }

  /** What the contents held before their pages grew, newest first. Devices may know only these yet. */
  get earlierTexts(): ReadonlyMap<string, string[]> {
    return this.store.table(this.tableName('earlierTexts'))
  }

  /** Marks of what lists have brought, by the link that they give: people may have changed or deleted it since. */
  get broughtByLists(): ReadonlyMap<string, string[]> {
    return this.store.table(this.tableName('broughtByLists'))
  }

  /** Ids of the documents whose automatic prompts have yet to end, in their order. */
  get awaitingPrompts(): ReadonlyMap<string, true> {
    return this.store.table(this.tableName('awaitingPrompts'))
  }

  /** Ids of posts in the library whose pages have yet to be read. */
  get awaitingArticles(): ReadonlyMap<string, true> {
    return this.store.table(this.tableName('awaitingArticles'))
  }

  /** Changes the library in one step: when `edit` or the writing fails, nothing has changed. */
  change<T>(edit: (draft: LibraryDraft) => T): T {
    if (this.isClosed) {
      throw new LibraryClosedError()
    }
    const draft = new LibraryDraft(this)
    const result = edit(draft)
    const updatedAt = this.clock.stamp()
    this.store.write([
      ...[...draft.state].map(([key, value]) => this.record('state', key, value)),
      ...[...draft.documents].map(([key, value]) =>
        this.record('documents', key, { value, updatedAt }),
      ),
      ...noteOwner(this.store, this.accountId, [...draft.documents.values()]),
      ...[...draft.contents].map(([key, value]): Change => {
        const record = this.record('contents', key, { value, updatedAt })
        const json = draft.jsonOfContents.get(value)
        return json ? [...record, ['{"value":', ...json, `,"updatedAt":${updatedAt}}`]] : record
      }),
      ...[...draft.chunks].map(([key, value]) => this.record('chunks', key, value)),
      ...[...draft.events].map(([key, value]) => this.record('events', key, value)),
      ...[...draft.seenPosts].map(([key, value]) => this.record('seenPosts', key, value)),
      ...[...draft.endedFeeds].map(([key, value]) => this.record('endedFeeds', key, value)),
      ...[...draft.earlierTexts].map(([key, value]) => this.record('earlierTexts', key, value)),
      ...[...draft.broughtByLists].map(([key, value]) => this.record('broughtByLists', key, value)),
      ...this.recordWaiting('awaitingPrompts', draft.awaitingPrompts),
      ...this.recordWaiting('awaitingArticles', draft.awaitingArticles),
    ])
    return result
  }

  /** From now on nothing is written through this object. */
  close(): void {
    this.isClosed = true
  }

  private record(table: string, key: string, value: unknown): [string, string, unknown] {
    return [this.tableName(table), key, value]
  }

  private recordWaiting(name: string, changed: Map<string, boolean>): Change[] {
    const table = this.tableName(name)
    return [...changed].map(([key, isWaiting]) => (isWaiting ? [table, key, true] : [table, key]))
  }

  private tableName(table: string): string {
    return `${this.accountId}/${table}`
  }
}

/** Copies to change; what was taken or put is stored when the edit ends. */
export class LibraryDraft {
  readonly state = new Map<string, unknown>()
  readonly documents = new Map<string, Document>()
  readonly contents = new Map<string, Content>()
  readonly jsonOfContents = new Map<Content, JsonPieces | undefined>()
  readonly chunks = new Map<string, Chunk>()
  readonly events = new Map<string, EventOutcome>()
  readonly seenPosts = new Map<string, number>()
  readonly endedFeeds = new Map<string, number>()
  readonly earlierTexts = new Map<string, string[]>()
  readonly broughtByLists = new Map<string, string[]>()
  readonly awaitingPrompts = new Map<string, boolean>()
  readonly awaitingArticles = new Map<string, boolean>()

  constructor(private readonly library: Library) {}

  /** To look at, not to change. */
  readDocument(id: string): Document | undefined {
    return this.documents.get(id) ?? this.library.anyDocument(id)
  }

  /** Also deleted ones, and those that somebody has saved. To look at, not to change. */
  readPosts(feedId: string): Document[] {
    const ids = new Set([...this.library.documents.keys(), ...this.documents.keys()])
    return [...ids]
      .map((id) => this.readDocument(id)!)
      .filter(({ source_specific_data }) => source_specific_data?.rss_feed === feedId)
  }

  /** The text as it is now, then what it was before. */
  readTexts(contentId: string): string[] {
    const content = this.contents.get(contentId) ?? this.library.contents.get(contentId)?.value
    const earlier = this.earlierTexts.get(contentId) ?? this.library.earlierTexts.get(contentId)
    return [content?.html ?? '', ...(earlier ?? [])]
  }

  /** When the subscription last ended. */
  readEndOfFeed(feedId: string): number | undefined {
    return this.endedFeeds.get(feedId) ?? this.library.endedFeeds.get(feedId)
  }

  /** A deleted document too. */
  document(id: string): Document | undefined {
    const taken = this.documents.get(id)
    if (taken) {
      return taken
    }
    const stored = this.library.documents.get(id)
    if (!stored) {
      return undefined
    }
    const copy = structuredClone(stored.value)
    this.documents.set(id, copy)
    return copy
  }

  putDocument(document: Document): void {
    this.documents.set(document.id, document)
  }

  /** @param json Of a long one, written beforehand. */
  putContent(content: Content, json?: JsonPieces): void {
    this.jsonOfContents.set(content, json)
    this.contents.set(content.id, content)
  }

  putChunk(chunk: Chunk): void {
    this.chunks.set(chunk.id, chunk)
  }

  /** A copy of one top-level member of the state. */
  member<K extends keyof State & string>(name: K): State[K] | undefined {
    if (!this.state.has(name)) {
      this.state.set(name, structuredClone(this.library.state[name]))
    }
    return this.state.get(name) as State[K] | undefined
  }

  putMember<K extends keyof State & string>(name: K, value: State[K] | undefined): void {
    this.state.set(name, value)
  }
}
