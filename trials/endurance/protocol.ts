/** What the run and its clients tell each other. */
import type { ReadingPosition, TtsPosition } from '../../src/foundations/documents/documentTypes'
import type { PersistentState } from '../../src/foundations/stateTypes'

/** What happens to the requests of a client that the server knows nothing of. */
export interface Network {
  isOnline: boolean
  /** The answer to the first push or pull arrives only then. */
  firstAnswerAfterMs?: number
}

export interface PlannedOperation {
  /** Unique in the run; all events of the operation carry it. */
  id: string
  name: string
  seed: number
  /** Counted from the start of the turn. */
  afterMs: number
}

/** A stretch of a client's life. A client that is not running is started first. */
export interface Turn {
  now: number
  durationMs: number
  network: Network
  operations: PlannedOperation[]
  death?: Death
  /** How far the device's clock is behind the true time. */
  clockLagMs: number
}

/** The client is killed when it has taken so many steps, counted from the start of an operation if one is named. */
export interface Death {
  afterSteps: number
  ofOperation?: string
}

export interface StartOrder {
  folder: string
  sessionId: string
}

export type Order =
  ({ do: 'start' } & StartOrder) | ({ do: 'live' } & Turn) | { do: 'show-library' }

/** Something that can be true of a library, as text: "document ID", "tag ID NAME" ... */
export type Claim = string

/** What an operation is about to do. Whether it did, nobody knows until it is reported as done. */
export interface Attempt {
  id: string
  name: string
  /** Not true on the client yet, and to be true from now on. */
  adds: Claim[]
  /** True on the client, and to be true no longer. */
  removes: Claim[]
  /** The first words of claims that it overwrites, whether or not the client knows of them; "*" is any. */
  mayRemove: string[]
  /** What it may put in place, or back though the client may still hold it as it begins; "*" as above. */
  mayAdd?: Claim[]
  /** What it adds may go when somebody takes this away, be it earlier or later. */
  hangsOn?: Claim
  /** A highlight that takes up more text or gets a note: it may come back where another device has deleted it. */
  extends?: Claim
  /** It changes a whole list or undoes something, and leaves alone what another device has changed meanwhile. */
  givesWay?: boolean
  /** A document that is taken out of the Trash. */
  restores?: Claim
}

export type Report =
  | { tell: 'ready' }
  /** `at` is the true time, however wrong the clock of the device is. */
  | { tell: 'attempt'; attempt: Attempt; at: number }
  | { tell: 'done'; id: string }
  /** The operation was refused, as a person would be told. */
  | { tell: 'refused'; id: string; reason: string }
  | { tell: 'made'; eventId: string; operationId?: string }
  /** The change waits for the server now, whatever happens to the client. */
  | { tell: 'queued'; eventId: string }
  | { tell: 'late-answer' }
  | { tell: 'turn-over'; isStarted: boolean; steps: number }
  | { tell: 'library'; library: Library }
  | { tell: 'trouble'; message: string }

/** The synced state, with its documents by id. */
export type Library = Pick<
  PersistentState,
  'settings' | 'filteredViews' | 'rssFeeds' | 'rssFoldersAndItems' | 'home' | 'dailyDigestProgress'
> & { documents: Record<string, LibraryDocument> }

export interface LibraryDocument {
  category: string
  triage_status?: string
  saved_from_feed_at?: number
  children?: string[]
  tags?: object
  notes?: string
  content?: string
  parent?: string
  readingPosition?: ReadingPosition | null
  currentScrollPosition?: ReadingPosition | null
  ttsPosition?: TtsPosition
  source_specific_data?: { [name: string]: unknown }
}
