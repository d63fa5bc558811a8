/*
 * Keeps named maps of strings across restarts by replaying a log. The first request for a store
 * reads the file from start to end and repeats each change in memory; from then on, a change to a
 * store appends a line. The folder has to be set before that first request.
 */
import { appendFileSync, existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { getFolder } from './folder'
import { takeStep } from './steps'

type Entry = [store: string, key: string, text?: string]

class KeptStore extends Map<string, string> {
  constructor(
    private readonly name: string,
    private readonly keep: (entry: Entry) => void,
  ) {
    super()
  }

  override set(key: string, text: string): this {
    // The line goes into the file before the map changes, so memory never shows a text that has
    // not been written.
    this.keep([this.name, key, text])
    return super.set(key, text)
  }

  override delete(key: string): boolean {
    this.keep([this.name, key])
    return super.delete(key)
  }

  override clear(): void {
    // Goes through delete key by key, so that each removal gets its line; otherwise the texts
    // would be back after a restart.
    for (const key of [...this.keys()]) {
      this.delete(key)
    }
  }
}

/** The small texts of a device, in one file to which each change adds a line. */
export class KeptTexts extends Map<string, Map<string, string>> {
  /**
   * While 'loading', get does not start another load, and replayed changes are not appended to the
   * file again.
   */
  private stage: 'closed' | 'loading' | 'open' = 'closed'

  override get(name: string): Map<string, string> {
    this.load()
    let store = super.get(name)
    if (!store) {
      store = new KeptStore(name, (entry) => this.keep(entry))
      super.set(name, store)
    }
    return store
  }

  /** Stores are made by `get`. */
  override set(): this {
    return this
  }

  private get path(): string {
    return join(getFolder(), 'texts')
  }

  private load(): void {
    if (this.stage !== 'closed') {
      return
    }
    this.stage = 'loading'
    const lines = existsSync(this.path) ? readFileSync(this.path, 'utf8').split('\n') : []
    // Each line ends with a line break, so the last piece of the split is no entry: 'a\nb\n' gives
    // 'a', 'b' and an empty piece.
    for (const line of lines.slice(0, -1)) {
      const [name, key, text] = JSON.parse(line) as Entry
      const store = this.get(name)
      // An entry of two members is a removal. The check is for undefined, so an empty text is
      // still stored.
      text === undefined ? store.delete(key) : store.set(key, text)
    }
    this.stage = 'open'
  }

  private keep(entry: Entry): void {
    if (this.stage === 'open') {
      takeStep()
      appendFileSync(this.path, `${JSON.stringify(entry)}\n`)
    }
  }
}
