import { once } from 'node:events'
import type { Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { createAdaptorServer } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { compress } from 'hono/compress'
import { cors } from 'hono/cors'
import { HTTPException } from 'hono/http-exception'
import { accountCalls } from './accounts/accountCalls'
import { Accounts } from './accounts/accounts'
import { passwordResetPages } from './accounts/passwordReset'
import { signInPages } from './accounts/signInPages'
import { signUpCall } from './accounts/signUpCall'
import { bookCalls } from './books/bookCalls'
import { contentCalls } from './content/contentCalls'
import { discoveryCalls } from './discovery/discoveryCalls'
import { exportCalls } from './export/exportCalls'
import { RUNNING, removeExports } from './export/orderedExports'
import { testControlCalls } from './faults/testControlCalls'
import { TestControls } from './faults/testControls'
import { feedbackCalls } from './feedback/feedbackCalls'
import { feedCalls } from './feeds/feedCalls'
import { watchFeeds } from './feeds/watchFeeds'
import { FileStore } from './files/fileStore'
import { jobKinds } from './jobs/jobKinds'
import { JobRunner } from './jobs/jobRunner'
import { resumeWork } from './jobs/resumeWork'
import { Library } from './library/library'
import { stateCalls } from './library/stateCalls'
import { listeningCalls } from './listening/listeningCalls'
import { log } from './log'
import { mailPages } from './mail/mailPages'
import { ownPages } from './pages/ownPages'
import { pictureCalls } from './pictures/pictureCalls'
import { lockFolder } from './records/lockFolder'
import { moveToAddress } from './records/moveToAddress'
import { RecordStore } from './records/recordStore'
import { RevisionClock } from './records/revisionClock'
import { fillServer, type LibraryKind, sampleAccounts } from './sample-library/fillServer'
import { sampleWeb } from './sample-library/sampleWeb'
import { savingCalls } from './saving/savingCalls'
import type { RequestEnv, ServerContext } from './serverContext'
import { withdrawBundlesOf } from './sharing/bundles'
import { noteOwner } from './sharing/sharedDocuments'
import { sharingCalls } from './sharing/sharingCalls'
import { uploadCalls } from './uploads/uploadCalls'
import { playerCalls } from './videos/playerCalls'
import { assistantCalls } from './whisperkind/assistantCalls'
import { connectLanguageModel, type LanguageModelSettings } from './whisperkind/languageModel'

export interface ServerOptions {
  /** Holds everything that the server keeps; made when it is missing. */
  dataFolder: string
  /** 0 takes any free port. */
  port?: number
  /** The built app, served from the same address. */
  appFolder?: string
  /** Lets tests in other processes order faults, by calls under `/test-controls/`. */
  testControls?: boolean
  /** Documents in one page of the state. */
  pageSize?: number
  /** What a fresh data folder is filled with: the sample library, nothing, or so many documents. */
  library?: LibraryKind
  /** Ms between the server's own looks at the feeds. Without it, only apps have it look. */
  feedPause?: number
  /** Ms before each further try to get a page whose site gave no answer. Without them, there is only one. */
  retryPauses?: number[]
  /** Ms before those that never came are asked for once more. */
  longPauses?: number[]
  /** Without it, the reading assistant can only quote. */
  assistant?: LanguageModelSettings
}

export interface RunningServer {
  /** Like "http://127.0.0.1:4100". */
  address: string
  /** Signs in to the library that the server was filled with. */
  account: { email: string; password: string }
  controls: TestControls
  close(): Promise<void>
}

export const DEFAULT_PORT = 4100
const DEFAULT_PAGE_SIZE = 1000

/** For one person's eyes: a browser that kept the answers would still have them after a sign-out. */
const PRIVATE_PATHS = [
  '/ombrel/api/*',
  '/ombrel/document_raw_content/*',
  '/auth_is_done',
  '/export.json',
  '/export.zip',
  '/export-files.zip',
  '/mails/',
]

/** Any site could have its own name lead to this machine, and would then count as the app's address. */
const OWN_NAMES = ['127.0.0.1', 'localhost']

/** Rejects with the system's error when the port is in use, or with a `FolderInUseError`. */
export async function startServer(options: ServerOptions): Promise<RunningServer> {
  // The address is part of the sample library, so the port is taken before there is an app.
  let answer: (app: Hono<RequestEnv>) => void
  const whenReady = new Promise<Hono<RequestEnv>>((resolve) => {
    answer = resolve
  })
  const http = createAdaptorServer({
    fetch: async (request, env) => (await whenReady).fetch(request, env),
  }) as Server
  // Apps ask every five seconds, which is just when Node would hang up on them.
  http.keepAliveTimeout = 75_000
  // Only this machine may ask: the server trusts its user with every address it is told to fetch.
  http.listen(options.port ?? DEFAULT_PORT, '127.0.0.1')
  await once(http, 'listening')
  const closeHttp = async () => {
    const closed = once(http, 'close')
    http.close()
    http.closeAllConnections()
    await closed
  }

  let unlockFolder = () => {}
  try {
    unlockFolder = await lockFolder(options.dataFolder)
    const address = `http://127.0.0.1:${(http.address() as AddressInfo).port}`
    const server = makeContext(address, options)
    const closeLibraries = () => {
      for (const accountId of server.accounts.all.keys()) {
        server.libraryOf(accountId).close()
      }
    }
    const fillAfresh = async () => {
      closeLibraries()
      server.store.dropTables(() => true)
      await fillServer(server, options.library ?? 'sample')
      moveToAddress(server)
    }
    // The address is written last, so without one the first start was cut short.
    if (server.store.table('server').has('address')) {
      moveToAddress(server)
    } else {
      await fillAfresh()
    }

    // Those that were shared before this was noted.
    for (const accountId of server.accounts.all.keys()) {
      const documents = server.libraryOf(accountId).liveDocuments()
      server.store.write(noteOwner(server.store, accountId, documents))
    }

    await server.files.removeAll(RUNNING)
    const controls = new TestControls(server, fillAfresh)
    answer!(makeApp(server, controls, options))
    resumeWork(server)
    server.jobs.inBackground(() => removeExports(server))
    const stopWatching = options.feedPause ? watchFeeds(server, options.feedPause) : () => {}
    return {
      address,
      account: sampleAccounts.main,
      get controls() {
        controls.isInUse = true
        return controls
      },
      async close() {
        stopWatching()
        await closeHttp()
        // What takes longer than a moment is taken up again at the next start.
        await Promise.race([server.jobs.finishAll(), setTimeout(1000, undefined, { ref: false })])
        closeLibraries()
        server.store.close()
        unlockFolder()
      },
    }
  } catch (error) {
    unlockFolder()
    await closeHttp()
    throw error
  }
}

function makeContext(address: string, options: ServerOptions): ServerContext {
  const store = new RecordStore(join(options.dataFolder, 'records.jsonl'))
  const clock = new RevisionClock(store.table<number>('server').get('clock') ?? 0, (time) =>
    store.write([['server', 'clock', time]]),
  )
  const libraries = new Map<string, Library>()
  const server: ServerContext = {
    address,
    pageSize: options.pageSize ?? DEFAULT_PAGE_SIZE,
    retryPauses: options.retryPauses ?? [],
    longPauses: options.longPauses ?? [],
    store,
    clock,
    accounts: new Accounts(store),
    files: new FileStore(join(options.dataFolder, 'files')),
    jobs: new JobRunner(() => server, jobKinds),
    languageModel: options.assistant && connectLanguageModel(options.assistant),
    libraryOf(accountId) {
      let library = libraries.get(accountId)
      if (!library) {
        library = new Library(store, clock, accountId)
        libraries.set(accountId, library)
      }
      return library
    },
    async eraseLibrary(accountId) {
      libraries.get(accountId)?.close()
      libraries.delete(accountId)
      withdrawBundlesOf(server, accountId)
      // Writes the file anew, so that nothing of all this is left in it.
      store.dropTables((name) => name.startsWith(`${accountId}/`))
      await server.files.removeAll(accountId)
    },
  }
  return server
}

function makeApp(
  server: ServerContext,
  controls: TestControls,
  options: ServerOptions,
): Hono<RequestEnv> {
  const app = new Hono<RequestEnv>()
  app.use(async (c, next) => {
    if (!OWN_NAMES.includes(new URL(c.req.url).hostname)) {
      return c.json({ error: 'This server answers only to the names of its machine.' }, 421)
    }
    await next()
  })
  // A library is a tenth as long then, which counts on a slow line. Sound and files are packed already.
  app.use('/ombrel/api/*', compress({ contentTypeFilter: /^application\/json/ }))
  app.use(controls.middleware())
  for (const path of PRIVATE_PATHS) {
    app.use(path, async (c, next) => {
      await next()
      // Sound says so itself: a stream that is touched here is made anew, and loses its pace.
      if (!c.res.headers.has('cache-control')) {
        c.header('cache-control', 'no-store')
      }
    })
  }
  const groups = [
    stateCalls,
    contentCalls,
    bookCalls,
    savingCalls,
    uploadCalls,
    feedCalls,
    listeningCalls,
    assistantCalls,
    discoveryCalls,
    exportCalls,
    sharingCalls,
    feedbackCalls,
    pictureCalls,
    sampleWeb,
    accountCalls,
    signInPages,
    signUpCall,
    passwordResetPages,
    mailPages,
    ownPages,
  ]
  for (const makeCalls of groups) {
    app.route('/', makeCalls(server))
  }
  app.route('/', playerCalls(controls))
  if (options.testControls) {
    controls.isInUse = true
    app.route('/', testControlCalls(controls))
  }
  if (options.appFolder) {
    // The page in which documents are read has no origin, so its fonts need leave to be loaded.
    app.use('/fonts/*', cors({ origin: '*' }))
    app.use(
      serveStatic({
        root: options.appFolder,
        onFound(path, c) {
          if (path.endsWith('.html')) {
            // It names the files of its own build, which a new one takes away.
            c.header('cache-control', 'no-cache')
          } else if (path.includes('/_expo/static/') || new URL(c.req.url).search) {
            // Its address changes with its contents. A browser that may keep it also keeps it compiled.
            c.header('cache-control', 'public, max-age=31536000, immutable')
          }
        },
      }),
    )
  }
  app.onError((error, c) => {
    if (error instanceof HTTPException) {
      return error.getResponse()
    }
    // Some addresses let in whoever knows them.
    const path = c.req.path.replace(/[\w-]{20,}/g, '…')
    log.error(`${c.req.method} ${path} failed`, error)
    return c.json({ error: 'Something went wrong on the server.' }, 500)
  })
  return app
}
