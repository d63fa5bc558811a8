/*
 * Gives tests a real server and clients that speak to it over HTTP. A client signs in through the
 * server's controls, without a password, and sends its session with its calls. Changes go out as
 * patches by `push` and are read back by `pull`. `runJob` joins the two, since a job is ordered by
 * a patch and its outcome is part of the state.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { ulid } from 'ulid'
import { afterAll, beforeAll } from 'vitest'
import type { Document, State } from './library/documentTypes'
import type { PatchOperation } from './library/patchJson'
import { type RunningServer, type ServerOptions, startServer } from './startServer'

/**
 * The last page has no `pagination_next_start_id`, which is how `pull` knows where to stop.
 */
export type StateAnswer = State & {
  documents: Record<string, Document>
  meta: { time_of_last_fetch: number; pagination_next_start_id?: string }
}

/** A server for the tests of one file, on a free port and with a data folder of its own. */
export function provideTestServer(options: Partial<ServerOptions> = {}): {
  server: RunningServer
  restart(): Promise<void>
} {
  const folder = mkdtempSync(join(tmpdir(), 'ombrel-server-'))
  // The options come last, so a test can replace any of these defaults. The folder is the same at
  // each start, which lets a restarted server find its earlier records.
  const start = () => startServer({ port: 0, dataFolder: folder, library: 'empty', ...options })
  // Tests must keep this object and not a copy of `server`, which is empty before the first start
  // and replaced by `restart`.
  const test = {
    server: undefined as unknown as RunningServer,
    async restart() {
      // The folder is locked while a server runs, so the old one has to close before the new one
      // starts. The port may differ afterwards, and clients made earlier still hold the old
      // server.
      await test.server.close()
      test.server = await start()
    },
  }
  beforeAll(async () => {
    test.server = await start()
  })
  afterAll(async () => {
    // Closed first, as a running server may still write to the folder.
    await test.server.close()
    rmSync(folder, { recursive: true })
  })
  return test
}

/** Speaks to the server as a signed-in app does. */
export class TestClient {
  private readonly sessionId: string

  constructor(
    private readonly server: RunningServer,
    email = server.account.email,
  ) {
    this.sessionId = server.controls.signIn(email)
  }

  /**
   * Takes a full address as it is and puts the server's own before a path. Headers have to be a
   * plain object, since a `Headers` instance would spread to nothing.
   */
  fetch(path: string, init: RequestInit = {}): Promise<Response> {
    return fetch(path.startsWith('http') ? path : this.server.address + path, {
      ...init,
      headers: { mobilesession: this.sessionId, ...init.headers },
    })
  }

  /**
   * Throws on a failed answer, unlike `fetch` and `post`, which leave the status to the caller.
   */
  async get<T>(path: string): Promise<T> {
    const response = await this.fetch(path)
    if (!response.ok) {
      throw new Error(`${path}: ${response.status}`)
    }
    return (await response.json()) as T
  }

  post(path: string, body: unknown): Promise<Response> {
    return this.fetch(path, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: typeof body === 'string' ? body : JSON.stringify(body),
    })
  }

  /** In the three steps that an app takes. */
  async upload(name: string, bytes: Uint8Array): Promise<Response> {
    const { url, file_id } = await this.get<{ url: string; file_id: string }>(
      `/ombrel/api/sign_s3?file_name=${encodeURIComponent(name)}`,
    )
    // The address is complete and is called without the session.
    await fetch(url, { method: 'PUT', body: Buffer.from(bytes) })
    return this.post('/ombrel/upload_files/', { ombrel_file_id: file_id, file_name: name })
  }

  /** The whole state, or what changed since a time, with the documents of all pages. */
  async pull(changedAfter?: number): Promise<StateAnswer> {
    const query = new URLSearchParams({ schemaVersion: '10', isChunkingSupported: 'true' })
    if (changedAfter !== undefined) {
      query.set('filter[updated_at][gt]', String(changedAfter))
    }
    const first = await this.get<StateAnswer>(`/ombrel/api/state/?${query}`)
    // The query keeps its other parameters, so a limit in time holds for later pages too. Only
    // documents are merged; the rest comes from the first page.
    for (let next = first.meta.pagination_next_start_id; next; ) {
      query.set('pagination_start_id', next)
      const page = await this.get<StateAnswer>(`/ombrel/api/state/?${query}`)
      Object.assign(first.documents, page.documents)
      next = page.meta.pagination_next_start_id
    }
    return first
  }

  /**
   * Each argument becomes an event of its own, all sent in one request.
   */
  push(...patches: PatchOperation[][]): Promise<Response> {
    return this.post('/ombrel/api/state/update/', {
      events: patches.map((forwardPatch) => ({
        id: ulid(),
        name: 'test',
        dataUpdates: { forwardPatch },
      })),
      schemaVersion: 10,
    })
  }

  /** Orders a job and waits until it is done. */
  async runJob(type: string, args: Record<string, unknown> = {}): Promise<void> {
    const id = ulid().toLowerCase()
    const job = { id, created: Date.now(), status: 'queued', type, arguments: args, resultData: {} }
    await this.push([{ op: 'add', path: `/jobs/${id}`, value: job }])
    await this.server.controls.finishJobs()
    const { jobs } = await this.pull()
    // A job that is missing from the state fails here too, as "undefined".
    if (jobs?.[id]?.status !== 'success') {
      throw new Error(`The job "${type}" ended as ${jobs?.[id]?.status}`)
    }
  }
}
