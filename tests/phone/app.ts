/*
 * Runs the built bundle in a fresh engine and lets a test act as the phone's system towards it.
 * `startApp` builds the run, the screen, the UI thread and the native modules, hands them to the
 * bundle as globals, runs it and then draws. System events go in through `emit`, while errors come
 * out through `device.onError`.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { Script } from 'node:vm'
import type { Device } from './device'
import { type Globals, Run, startEngine } from './engine'
import { Gestures } from './gestures'
import { makeExpo } from './modules/expoModules'
import { makeReactNativeModules } from './modules/reactNativeModules'
import { makeScheduler } from './scheduler'
import { Screen } from './screen'
import { startUiThread } from './uiThread'
import type { WebViews } from './webView'

const appFolder =
  process.env['ANDROID_APP_FOLDER'] ??
  fileURLToPath(new URL('../../.build/test/android', import.meta.url))
const codeFolder = join(appFolder, '_expo/static/js/android')
/**
 * Takes the first entry of the folder, so the build has to leave its bundle first there. A missing
 * or empty folder throws on import, before a test begins.
 */
export const bundlePath = join(codeFolder, readdirSync(codeFolder)[0]!)

/**
 * Compiled once for each import of this module; every `startApp` runs the same script in a new
 * context.
 */
const bundle = new Script(readFileSync(bundlePath, 'utf8'), { filename: 'app.js' })

const ERROR_LEVEL = 3

export type App = ReturnType<typeof startApp>

/** Runs the built app once. `reload` is how it asks to be started anew. */
export function startApp(device: Device, webViews: WebViews, reload: () => void) {
  const run = new Run(device.onError)
  const screen = new Screen(run, webViews)
  // `engine` is passed as a function because it is declared further down: reading it here would
  // throw.
  const uiThread = startUiThread(run, screen, () => engine)
  const emit = (eventName: string, event?: unknown) =>
    run.call(() => engine['__rctDeviceEventEmitter'].emit(eventName, event))
  const gestures = new Gestures({ toWorklets: uiThread.sendEvent, toApp: emit })
  const getModule = makeReactNativeModules(device, { run, gestures, emit })
  const expo = makeExpo(device, run, reload)
  // The bundle fills this while it runs, through `RN$registerCallableModule`, so `draw` finds
  // `AppRegistry` only afterwards.
  const appParts = new Map<string, () => Globals>()

  const globals: Globals = {
    // The app brings its own, which logs to the phone.
    console: undefined,
    // Levels below 3 are dropped; a message of level 3 or more counts as an error of the app.
    nativeLoggingHook(message: string, level: number) {
      if (level >= ERROR_LEVEL) run.call(() => device.onError(message))
    },
    setTimeout: run.startTimer,
    clearTimeout: run.clearTimer,
    setInterval: run.startInterval,
    clearInterval,
    setImmediate: run.soon,
    clearImmediate,
    queueMicrotask,
    requestAnimationFrame: run.nextFrame,
    cancelAnimationFrame: run.clearTimer,
    performance: { now: () => performance.now(), mark() {}, measure() {} },
    btoa,
    atob,
    TextEncoder,
    HermesInternal: {
      hasPromise: () => true,
      // Here a rejection that nobody handles reaches the test runner, and fails the test.
      enablePromiseRejectionTracker() {},
    },
    RN$Bridgeless: true,
    RN$registerCallableModule: appParts.set.bind(appParts),
    RN$LegacyInterop_UIManager_getConstants: () => ({}),
    RN$LegacyInterop_UIManager_getConstantsForViewManager: () => ({}),
    __turboModuleProxy: getModule,
    nativeModuleProxy: new Proxy({}, { get: (_, name) => getModule(String(name)) }),
    nativeFabricUIManager: screen.uiManager,
    nativeRuntimeScheduler: makeScheduler(run),
    expo,
    __workletsModuleProxy: uiThread.workletsModule,
    __reanimatedModuleProxy: uiThread.reanimatedModule,
  }
  const engine = startEngine(globals)
  bundle.runInContext(globals)
  let rootTag = 1
  const draw = () =>
    appParts.get('AppRegistry')!()['runApplication']('main', {
      rootTag,
      initialProps: {},
      fabric: true,
    })
  draw()

  return {
    screen,
    gestures,
    emit,
    expoModules: expo.modules,
    // The event goes out before `run.leave()`, and `comeBack` resumes the run before its own
    // event, so neither is emitted while the run is away.
    leave() {
      emit('appStateDidChange', { app_state: 'background' })
      run.leave()
    },
    comeBack() {
      run.comeBack()
      emit('appStateDidChange', { app_state: 'active' })
    },
    // Ends only the drawn surface. The engine and its state stay, which is what lets `beginScreen`
    // draw again without running the bundle anew.
    endScreen() {
      emit('appStateDidChange', { app_state: 'background' })
      run.call(() => engine['RN$stopSurface'](rootTag))
    },
    /** The system tells at once that the app is in front, before anything is drawn. */
    beginScreen() {
      // Raised before `draw` reads it: 1, then 11, then 21. `endScreen` stops whichever tag is
      // current.
      rootTag += 10
      run.call(draw)
      emit('appStateDidChange', { app_state: 'active' })
    },
    stop() {
      run.end()
      webViews.show([], screen)
    },
  }
}
