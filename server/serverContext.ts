import type { HttpBindings } from '@hono/node-server'
import type { Account, Accounts, Session } from './accounts/accounts'
import type { FileStore } from './files/fileStore'
import type { JobRunner } from './jobs/jobRunner'
import type { Library } from './library/library'
import type { RecordStore } from './records/recordStore'
import type { RevisionClock } from './records/revisionClock'
import type { LanguageModel } from './whisperkind/languageModel'

/** What every group of calls works on. */
export interface ServerContext {
  /** Scheme, host and port, without a final slash. */
  address: string
  /** Documents in one page of the state. */
  pageSize: number
  /** Ms before each further try to get a page whose site gave no answer. */
  retryPauses: number[]
  /** Ms before those that never came are asked for once more. */
  longPauses: number[]
  store: RecordStore
  clock: RevisionClock
  accounts: Accounts
  files: FileStore
  jobs: JobRunner
  languageModel?: LanguageModel
  libraryOf(accountId: string): Library
  /** What still works on the library can't write into it any more. */
  eraseLibrary(accountId: string): Promise<void>
}

/** What a request carries on its way: the last three are set by `requireSession`. */
export interface RequestEnv {
  Bindings: HttpBindings
  Variables: { account: Account; session: Session; library: Library }
}
