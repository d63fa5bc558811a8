import type { Account } from '../accounts/accounts'
import type { Job } from '../library/documentTypes'
import { type Library, LibraryClosedError } from '../library/library'
import { log } from '../log'
import type { ServerContext } from '../serverContext'

export interface JobOrder {
  server: ServerContext
  account: Account
  library: Library
  /** As the app wrote them: check before use. */
  arguments: Record<string, unknown>
}

export interface JobKind {
  /** Quick jobs are done before the push that ordered them is answered. */
  isQuick?: boolean
  work(order: JobOrder): void | Promise<void>
}

/** Finished jobs stay for a while, so that a person can look at them in the state. */
const FINISHED_JOBS_KEPT = 30

/** Does the work that apps order by placing a job into their state. */
export class JobRunner {
  private readonly running = new Set<Promise<void>>()
  /** Tests step in here. False: the job is never done. */
  beforeWork?: (type: string) => Promise<boolean>

  constructor(
    private readonly server: () => ServerContext,
    private readonly kinds: Record<string, JobKind>,
  ) {}

  /** @param options.withStarted Also what the end of the last run cut short. */
  async startQueued(accountId: string, { withStarted = false } = {}): Promise<void> {
    const server = this.server()
    const account = server.accounts.all.get(accountId)
    const library = server.libraryOf(accountId)
    const jobs = Object.values(library.state.jobs ?? {}).filter(
      (job) => job?.status === 'queued' || (withStarted && job?.status === 'started'),
    )
    if (!account || jobs.length === 0) {
      return
    }
    setStatus(library, jobs, 'started')
    const quickOnes: Promise<void>[] = []
    for (const job of jobs) {
      const run = this.inBackground(() =>
        this.run(job, { server, account, library, arguments: job.arguments ?? {} }),
      )
      if (Object.hasOwn(this.kinds, job.type) && this.kinds[job.type]!.isQuick) {
        quickOnes.push(run)
      }
    }
    await Promise.all(quickOnes)
  }

  /** Work that no request waits for. */
  inBackground(work: () => Promise<void>): Promise<void> {
    const run = work().catch((error) => {
      // Its library is gone, and with it the reason for the work.
      if (!(error instanceof LibraryClosedError)) {
        log.error('Work in the background failed', error)
      }
    })
    this.running.add(run)
    void run.finally(() => this.running.delete(run))
    return run
  }

  /** Resolves when no job is running, those started meanwhile included. */
  async finishAll(): Promise<void> {
    while (this.running.size > 0) {
      await Promise.all(this.running)
    }
  }

  private async run(job: Job, order: JobOrder): Promise<void> {
    try {
      const kind = Object.hasOwn(this.kinds, job.type) ? this.kinds[job.type] : undefined
      if (!kind) {
        throw new Error('There is no such kind of job.')
      }
      if (this.beforeWork && !(await this.beforeWork(job.type))) {
        return
      }
      await kind.work(order)
      setStatus(order.library, [job], 'success')
    } catch (error) {
      if (error instanceof LibraryClosedError) {
        throw error
      }
      log.error(`The job "${job.type}" failed`, error)
      setStatus(order.library, [job], 'failure')
    }
  }
}

function setStatus(library: Library, jobs: Job[], status: Job['status']): void {
  library.change((draft) => {
    const all = draft.member('jobs') ?? {}
    for (const { id } of jobs) {
      if (all[id]) {
        all[id].status = status
      }
    }
    const finished = Object.keys(all).filter((id) =>
      ['success', 'failure'].includes(all[id]?.status ?? ''),
    )
    for (const id of finished.slice(0, -FINISHED_JOBS_KEPT)) {
      delete all[id]
    }
    draft.putMember('jobs', all)
  })
}
