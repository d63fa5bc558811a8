/** A short text that is on the device as soon as `write` returns, even if the app ends right then. */
export interface PartingNote {
  read(): string | null
  /** Null removes it. */
  write(text: string | null): void
}

/** Notes of different names share nothing. */
export type PartingNotes = (name: string) => PartingNote
