import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import type { MiddlewareHandler } from 'hono'
import type { Account } from '../accounts/accounts'
import { buildDigest } from '../digest/buildDigest'
import type { UserEvent } from '../library/applyUserEvents'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { newDocument } from '../library/newDocument'
import { type PatchOperation, parsePointer, patchJson } from '../library/patchJson'
import { rawFileName } from '../pdfs/rawFile'
import { contentIdOf, idOf } from '../sample-library/sampleShelf'
import type { RequestEnv, ServerContext } from '../serverContext'

/** One thing to go wrong. Without `status`, `body` or `change` the true answer is sent. */
export interface Fault {
  /** Any, when left out. */
  method?: string
  /** Beginning of the address after the host, the query included. */
  path: string
  /** Only requests whose address holds this text too. */
  containing?: string
  /** Requests to let through first. */
  skip?: number
  /** 1 when left out; "always" until the faults are cleared. */
  times?: number | 'always'
  /** Only pushes with more events than this. */
  moreEventsThan?: number
  /** Only requests with a longer body than this. */
  moreBytesThan?: number
  delayMs?: number
  status?: number
  headers?: Record<string, string>
  /** A text is sent as it is, anything else as JSON. */
  body?: unknown
  /** Changes to the JSON of the true answer. */
  change?: PatchOperation[]
  /** "after": the work is done, but the app never hears of it; "during": it hears half the answer. */
  dropConnection?: 'before' | 'during' | 'after'
}

/** What happens to the next job of a kind. */
export interface JobFault {
  type: string
  delayMs?: number
  /** Otherwise the job is done after the delay. */
  outcome?: 'failure' | 'never'
}

export interface LoggedRequest {
  method: string
  /** With the query. */
  path: string
  /** 0 when the connection was dropped. */
  status: number
}

const LOG_LENGTH = 5000

/** What tests order and look at. */
export class TestControls {
  /** Otherwise nothing is logged: what people do would pile up in memory. */
  isInUse = false
  /** What the stand-in for the video site's player reports in place of playing. */
  videoErrorCode?: number
  private faults: Fault[] = []
  private jobFaults: JobFault[] = []
  private requestLog: LoggedRequest[] = []
  private eventLog: UserEvent[] = []
  private acceptedEventLog: UserEvent[] = []

  constructor(
    private readonly server: ServerContext,
    private readonly startAfresh: () => Promise<void>,
  ) {}

  orderFault(fault: Fault): void {
    this.faults.push({ ...fault })
  }

  orderJobFault(fault: JobFault): void {
    this.jobFaults.push(fault)
    this.server.jobs.beforeWork = (type) => this.meetJobFault(type)
  }

  clearFaults(): void {
    this.faults = []
    this.jobFaults = []
    this.videoErrorCode = undefined
  }

  requests(): LoggedRequest[] {
    return this.requestLog
  }

  /** What apps pushed, events that came twice included. */
  events(): UserEvent[] {
    return this.eventLog
  }

  /** Of these, the ones that no fault kept from the library. */
  acceptedEvents(): UserEvent[] {
    return this.acceptedEventLog
  }

  clearLogs(): void {
    this.acceptedEventLog = []
    this.requestLog = []
    this.eventLog = []
  }

  /** The session id that signing in with the account gives. */
  signIn(email: string): string {
    return this.server.accounts.startSession({ accountId: this.accountOf(email).id })
  }

  /** Everything as on the first start. Signed-in apps are signed out. */
  async reset(): Promise<void> {
    this.clearFaults()
    this.clearLogs()
    await this.startAfresh()
  }

  async finishJobs(): Promise<void> {
    await this.server.jobs.finishAll()
  }

  setPageSize(size: number): void {
    this.server.pageSize = size
  }

  /** As another device of the account would change it; a document is deleted by `deleted_at`. */
  changeDocument(email: string, id: string, changes: Partial<Document>): void {
    this.libraryOf(email).change((draft) => {
      draft.putDocument({ ...(draft.document(id) as Document), ...changes, id })
    })
  }

  /** Whatever the bytes are, and without a text version. Gives the document's id. */
  async addPdf(email: string, title: string, bytes: Buffer): Promise<string> {
    const library = this.libraryOf(email)
    const [id, contentId] = [idOf(title), contentIdOf(title)]
    await this.server.files.write(library.accountId, rawFileName(contentId), bytes)
    library.change((draft) => {
      draft.putContent({ id: contentId, status: 'success', html: '' })
      draft.putDocument(
        newDocument({
          id,
          category: 'pdf',
          triage_status: 'new',
          title,
          parsed_doc_id: Number(contentId),
        }),
      )
    })
    return id
  }

  changeState(email: string, changes: Record<string, unknown>): void {
    this.libraryOf(email).change((draft) => {
      for (const [name, value] of Object.entries(changes)) {
        draft.putMember(name, value)
      }
    })
  }

  /** As at the end of its day, whatever the clock says. */
  renewDigest(email: string): void {
    buildDigest(this.libraryOf(email))
  }

  readDocument(email: string, id: string): Document | undefined {
    return this.libraryOf(email).documents.get(id)?.value
  }

  readState(email: string): Record<string, unknown> {
    return this.libraryOf(email).state
  }

  /** Stands before all calls. */
  middleware(): MiddlewareHandler<RequestEnv> {
    return async (c, next) => {
      if (!this.isInUse) {
        return next()
      }
      const url = new URL(c.req.url)
      const request: LoggedRequest = {
        method: c.req.method,
        path: url.pathname + url.search,
        status: 0,
      }
      this.requestLog.push(request)
      this.requestLog.splice(0, this.requestLog.length - LOG_LENGTH)
      const events = await this.logEvents(c.req.path, () => c.req.raw.clone().json())

      const fault = this.takeFault(request, {
        events: events.length,
        bytes: Number(c.req.header('content-length') ?? 0),
      })
      if (fault?.delayMs) {
        await new Promise((resolve) => setTimeout(resolve, fault.delayMs))
      }
      if (fault?.dropConnection === 'before') {
        c.env.incoming.socket.destroy()
        return RESPONSE_ALREADY_SENT
      }
      if (fault && (fault.status !== undefined || fault.body !== undefined)) {
        request.status = fault.status ?? 200
        const isText = typeof fault.body === 'string'
        // Written past the framework, which refuses statuses outside 200 to 599.
        c.env.outgoing.writeHead(request.status, {
          'content-type': isText ? 'text/plain' : 'application/json',
          'access-control-allow-origin': c.req.header('origin') ?? '*',
          'access-control-allow-credentials': 'true',
          ...fault.headers,
        })
        c.env.outgoing.end(isText ? fault.body : JSON.stringify(fault.body ?? {}))
        return RESPONSE_ALREADY_SENT
      }

      await next()
      if (c.res.ok) {
        this.acceptedEventLog = [...this.acceptedEventLog, ...events].slice(-LOG_LENGTH)
      }
      if (fault?.dropConnection === 'after') {
        c.env.incoming.socket.destroy()
        return RESPONSE_ALREADY_SENT
      }
      if (fault?.dropConnection === 'during') {
        const answer = Buffer.from(await c.res.arrayBuffer())
        const { incoming, outgoing } = c.env
        outgoing.writeHead(c.res.status, {
          'content-type': 'application/json',
          'content-length': answer.length,
          'access-control-allow-origin': c.req.header('origin') ?? '*',
          'access-control-allow-credentials': 'true',
        })
        outgoing.write(answer.subarray(0, answer.length / 2), () => incoming.socket.destroy())
        // The framework takes the old answer's headers over unless that is taken away first.
        c.res = undefined
        c.res = RESPONSE_ALREADY_SENT
        return
      }
      request.status = c.res.status
      if (fault?.change) {
        const answer = await c.res.json()
        for (const operation of fault.change) {
          patchJson(answer, parsePointer(operation.path), operation)
        }
        c.res = new Response(JSON.stringify(answer), c.res)
      }
      for (const [name, value] of Object.entries(fault?.headers ?? {})) {
        c.res.headers.set(name, value)
      }
    }
  }

  private async meetJobFault(type: string): Promise<boolean> {
    const index = this.jobFaults.findIndex((fault) => fault.type === type)
    const [fault] = index < 0 ? [] : this.jobFaults.splice(index, 1)
    if (fault?.delayMs) {
      await new Promise((resolve) => setTimeout(resolve, fault.delayMs))
    }
    if (fault?.outcome === 'failure') {
      throw new Error('A test ordered this failure.')
    }
    return fault?.outcome !== 'never'
  }

  private async logEvents(path: string, readBody: () => Promise<unknown>): Promise<UserEvent[]> {
    if (path !== '/ombrel/api/state/update/') {
      return []
    }
    const body = (await readBody().catch(() => undefined)) as { events?: UserEvent[] } | undefined
    const events = Array.isArray(body?.events) ? body.events : []
    this.eventLog.push(...events)
    this.eventLog.splice(0, this.eventLog.length - LOG_LENGTH)
    return events
  }

  private takeFault(
    { method, path }: LoggedRequest,
    size: { events: number; bytes: number },
  ): Fault | undefined {
    const fault = this.faults.find(
      (candidate) =>
        (candidate.method ?? method) === method &&
        path.startsWith(candidate.path) &&
        path.includes(candidate.containing ?? '') &&
        size.events > (candidate.moreEventsThan ?? -1) &&
        size.bytes > (candidate.moreBytesThan ?? -1),
    )
    if (!fault) {
      return undefined
    }
    if (fault.skip) {
      fault.skip -= 1
      return undefined
    }
    if (fault.times !== 'always') {
      fault.times = (fault.times ?? 1) - 1
      if (fault.times <= 0) {
        this.faults.splice(this.faults.indexOf(fault), 1)
      }
    }
    return fault
  }

  private libraryOf(email: string): Library {
    return this.server.libraryOf(this.accountOf(email).id)
  }

  private accountOf(email: string): Account {
    const account = this.server.accounts.findByEmail(email)
    if (!account) {
      throw new Error(`Nobody has the address ${email}`)
    }
    return account
  }
}
