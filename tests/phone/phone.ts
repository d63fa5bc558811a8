import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { createContext, Script } from 'node:vm'
import { type ExpoOptions, makeExpo } from './expoModules'
import { getReactNativeModule } from './reactNativeModules'
import { scheduler } from './scheduler'
import { Screen } from './screen'
import { makeSilentModule } from './silentModule'

const appFolder =
  process.env['ANDROID_APP_FOLDER'] ??
  fileURLToPath(new URL('../../.build/test/android', import.meta.url))
const codeFolder = join(appFolder, '_expo/static/js/android')
export const bundlePath = join(codeFolder, readdirSync(codeFolder)[0]!)

const bundle = new Script(readFileSync(bundlePath, 'utf8'), { filename: 'app.js' })

/** What this engine may have and the phone's doesn't. */
const missing = [
  ...['DisplayNames', 'ListFormat', 'Locale', 'PluralRules', 'RelativeTimeFormat', 'Segmenter'].map(
    (name) => `Intl.${name}`,
  ),
  'Array.fromAsync',
  'Iterator',
  'Map.groupBy',
  'Object.groupBy',
  'Promise.withResolvers',
  'WebAssembly',
]
const removeMissing = new Script(missing.map((name) => `delete ${name}`).join('\n'))

const ERROR_LEVEL = 3

interface AppRegistry {
  runApplication(name: string, options: object): void
}

export interface App {
  screen: Screen
  /** What the app has reported so far, and what went wrong in its web views. */
  errors: string[]
}

/** Starts the built app on a phone of which only the screen, the files and the network are there. */
export async function startApp(options: ExpoOptions): Promise<App> {
  const errors: string[] = []
  const screen = new Screen((error) => errors.push(String(error)))
  const appParts = new Map<string, () => AppRegistry>()

  const phone: Record<string, unknown> = {
    // The app brings its own, which logs to the phone.
    console: undefined,
    nativeLoggingHook(message: string, level: number) {
      if (level >= ERROR_LEVEL) errors.push(message)
    },
    setTimeout,
    clearTimeout,
    setInterval,
    clearInterval,
    setImmediate,
    clearImmediate,
    queueMicrotask,
    requestAnimationFrame: (draw: (time: number) => void) =>
      setTimeout(() => draw(performance.now()), 16),
    cancelAnimationFrame: clearTimeout,
    performance: { now: () => performance.now(), mark() {}, measure() {} },
    btoa,
    atob,
    TextEncoder,
    HermesInternal: {
      hasPromise: () => true,
      enablePromiseRejectionTracker() {},
    },
    RN$Bridgeless: true,
    RN$registerCallableModule: appParts.set.bind(appParts),
    RN$LegacyInterop_UIManager_getConstants: () => ({}),
    RN$LegacyInterop_UIManager_getConstantsForViewManager: () => ({}),
    __turboModuleProxy: getReactNativeModule,
    nativeModuleProxy: new Proxy({}, { get: (_, name) => getReactNativeModule(String(name)) }),
    nativeFabricUIManager: screen.uiManager,
    nativeRuntimeScheduler: scheduler,
    expo: await makeExpo(options),
    __workletsModuleProxy: makeSilentModule(),
    __reanimatedModuleProxy: Object.assign(makeSilentModule(), { getSettledUpdates: () => [] }),
  }
  phone['global'] = phone
  createContext(phone)
  removeMissing.runInContext(phone)
  bundle.runInContext(phone)
  appParts.get('AppRegistry')!().runApplication('main', {
    rootTag: 1,
    initialProps: {},
    fabric: true,
  })
  return { screen, errors }
}
