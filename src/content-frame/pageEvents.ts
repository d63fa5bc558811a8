import { EventEmitter2 } from 'eventemitter2'

interface InPageEvents {
  /** Not `isNew`: it was given again, and the page was left as it is. */
  'chunk-content-loaded': { chunkId: string; container: HTMLElement; isNew: boolean }
  'chunk-content-unloaded': { chunkId: string; container: HTMLElement }
  /** The chunk arrived, but there is nothing in it to show. */
  'chunk-content-empty': { chunkId: string }
  /** The chunk was given back, and is asked for before it has left. */
  'chunk-wanted-again': { chunkId: string }
  /** It is the one on the screen now. */
  'chunk-shown': { container: HTMLElement }
  /** The text has been scrolled, turned or laid out anew. */
  'screen-changed': undefined
  'chunk-images-loaded': undefined
  'chunked-content-initialized': undefined
  /** In pages: another one is on the screen, or about to be. */
  'page-turned': undefined
  /** The document stands where it opens. */
  'document-placed': undefined
  'content-frame:highlights-removed': undefined
  /** A link was given the focus. */
  'refocus-content-focus-indicator': undefined
  'summary-container-toggled': undefined
}

interface PageEventEmitter {
  emit<Name extends keyof InPageEvents>(
    name: Name,
    ...payload: InPageEvents[Name] extends undefined ? [] : [InPageEvents[Name]]
  ): void
  on<Name extends keyof InPageEvents>(
    name: Name,
    listener: (payload: InPageEvents[Name]) => void,
  ): void
  off<Name extends keyof InPageEvents>(
    name: Name,
    listener: (payload: InPageEvents[Name]) => void,
  ): void
}

/** Tells the parts of the page of one another; nothing of it leaves the page. */
export const pageEventEmitter: PageEventEmitter = new EventEmitter2({
  maxListeners: 999,
  ignoreErrors: true,
})
