/** What the run and its clients tell each other. */

/** What happens to the requests of a client that the server knows nothing of. */
export interface Network {
  isOnline: boolean
  /** The answer to the first request arrives only then. */
  firstAnswerAfterMs?: number
  /** The first push reaches the server twice. */
  isFirstPushRepeated?: boolean
}

export interface PlannedOperation {
  /** Unique in the run; also the correlation id of all writes of the operation. */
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
}

/** The client is killed when it has taken so many steps, counted from the start of an operation if one is named. */
export interface Death {
  afterSteps: number
  ofOperation?: string
}

export interface StartOrder {
  folder: string
  sessionId: string
  seed: number
}

export type Order =
  ({ do: 'start' } & StartOrder) | ({ do: 'live' } & Turn) | { do: 'show-library' }

/**
 * Something that the library must hold from now on, as text: "document ID", "tag NAME of ID",
 * "child ID of PARENT" ...
 */
export type Claim = string

/** What an operation is about to do. Whether it did, nobody knows until it is reported as done. */
export interface Attempt {
  id: string
  name: string
  adds: Claim[]
  /** Claims that hold no longer. One that ends with a space stands for all that begin like it. */
  removes: Claim[]
  /** The operation that is taken back. */
  undoes?: string
}

export type Report =
  | { tell: 'ready' }
  | { tell: 'attempt'; attempt: Attempt }
  | { tell: 'done'; id: string }
  /** The operation was refused, as a person would be told. */
  | { tell: 'refused'; id: string; reason: string }
  /** The change waits for the server now, whatever happens to the client. */
  | { tell: 'queued'; eventId: string }
  /** A request went wrong in a way that the server knows nothing of. */
  | { tell: 'fault' }
  | { tell: 'turn-over'; isStarted: boolean; steps: number }
  | { tell: 'library'; library: Library }
  | { tell: 'trouble'; message: string }

/** The synced state, with its documents by id. */
export type Library = Record<string, unknown> & {
  documents: Record<string, Record<string, unknown>>
}
