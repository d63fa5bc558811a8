import { buildSettings } from '#/foundations/build/buildSettings'
import { makeSqliteModule } from './modules/sqlite'

export type Device = Awaited<ReturnType<typeof makeDevice>>

/** All of the phone that outlasts a run of the app. Native modules work on it, tests look at it. */
export async function makeDevice(
  serverAddress: string,
  { brand, isRTL }: { brand: string; isRTL: boolean },
) {
  const errors: string[] = []
  const onError = (error: unknown) => void errors.push((error as Error)?.stack ?? String(error))
  /** The local server stands in for the one of releases, and for the video site. */
  const route = (address: string) =>
    address
      .replace(buildSettings.productionServerOrigin, serverAddress)
      .replace(buildSettings.videoPlayerOrigin, serverAddress)
  return {
    /** What the app has reported or thrown, on either thread or in a web view. */
    errors,
    /** Those that a test causes on purpose, and that the app may report. */
    expectedErrors: undefined as RegExp | undefined,
    onError,
    /** Answers that broke off, and why: an app may report no more than that one can't be read. */
    brokenAnswers: [] as string[],
    brand,
    /** Whether its language is one that is written from right to left. */
    isRTL,
    route,
    async fetch(address: string, options: RequestInit): Promise<Response> {
      if (!/^https?:/.test(address)) throw new Error(`No web address: ${address.slice(0, 40)}`)
      // By itself, "fetch failed" says nothing.
      return fetch(route(address), options).catch((error) => {
        throw error.cause ?? error
      })
    },
    /** What the phone keeps behind its lock. */
    secrets: new Map<string, string>(),
    /** By their addresses. */
    files: new Map<string, Buffer>(),
    sqlite: await makeSqliteModule(onError),
    /** What the person picks when the app asks for files next. */
    filesToPick: [] as { name: string; mimeType: string; content: Buffer }[],
    /** The pictures that were saved to Photos. */
    photos: [] as Buffer[],
    /** The files that were handed to other apps. */
    shared: [] as { uri: string; content: Buffer; mimeType?: string }[],
    clipboard: {} as { text?: string; picture?: Buffer },
    /** What the app asked of the system and of other apps, in order: whom, and for what. */
    asked: [] as [whom: string, what?: string][],
    /** The system's alerts, until somebody answers them. */
    alerts: [] as { title: string; press: Record<string, () => void> }[],
    /** The service of `react-native-track-player`, which goes on playing while the app reloads itself. */
    player: {
      track: undefined as object | undefined,
      state: 'none',
      duration: 0,
      rate: 1,
      clock: { position: 0, at: 0 },
      /** Whether other apps' sounds make way for it, and calls pause it. */
      hasFocus: false,
      /** Whether it keeps the phone from going to sleep. */
      isWakeful: false,
    },
    /** The last one, until the app has seen to it. */
    tappedNotification: null as object | null,
    mayAddPhotos: true,
    /** With which the app was last brought to a new screen. */
    startLink: null as string | null,
    /** Whether newer code of the app lies on the update server. */
    hasUpdate: false,
  }
}
