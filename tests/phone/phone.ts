import { readdirSync, readFileSync } from 'node:fs'
import { createContext, Script } from 'node:vm'
import { type ExpoOptions, makeExpo } from './expoModules'
import { getReactNativeModule } from './reactNativeModules'
import { Screen } from './screen'
import { makeSilentModule } from './silentModule'

const folder = process.env['PHONE_BUNDLE'] ? new URL('file://' + process.env['PHONE_BUNDLE']) : new URL('../../dist/android/_expo/static/js/android/', import.meta.url)
const bundle = new URL(readdirSync(folder)[0]!, folder)

let script: Script | undefined

const ERROR_LEVEL = 3

type Task = { run: (() => unknown) | null }

function schedule(_priority: number, run: () => unknown): Task {
  const task: Task = { run }
  setTimeout(() => {
    const next = task.run?.()
    if (typeof next === 'function') schedule(_priority, next as () => unknown)
  })
  return task
}

const scheduler = {
  unstable_scheduleCallback: schedule,
  unstable_cancelCallback(task: Task) {
    task.run = null
  },
  unstable_shouldYield: () => false,
  unstable_requestPaint() {},
  unstable_now: () => performance.now(),
  unstable_getCurrentPriorityLevel: () => 3,
  unstable_ImmediatePriority: 1,
  unstable_UserBlockingPriority: 2,
  unstable_NormalPriority: 3,
  unstable_LowPriority: 4,
  unstable_IdlePriority: 5,
}

/** Starts the built app on a phone that is all made up, but for the engine's own language. */
export async function startApp(options: ExpoOptions) {
  const screen = new Screen()
  const errors: string[] = []
  const appParts = new Map<string, () => { runApplication(name: string, options: object): void }>()

  const phone: Record<string, unknown> = {
    // Without one of its own, the app logs to the phone.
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
      getRuntimeProperties: () => ({}),
    },
    RN$Bridgeless: true,
    RN$registerCallableModule: appParts.set.bind(appParts),
    __turboModuleProxy: getReactNativeModule,
    nativeModuleProxy: new Proxy({}, { get: (_, name) => getReactNativeModule(String(name)) }),
    nativeFabricUIManager: screen.uiManager,
    RN$LegacyInterop_UIManager_getConstants: () => ({}),
    RN$LegacyInterop_UIManager_getConstantsForViewManager: () => ({}),
    nativeRuntimeScheduler: scheduler,
    expo: await makeExpo(options),
    __workletsModuleProxy: makeSilentModule(),
    __reanimatedModuleProxy: Object.assign(makeSilentModule(), { getSettledUpdates: () => [] }),
    _WORKLET: false,
  }
  phone['global'] = phone
  createContext(phone)
  script ??= new Script(readFileSync(bundle, 'utf8'), { filename: 'app.js' })
  script.runInContext(phone)
  appParts.get('AppRegistry')!().runApplication('main', { rootTag: 1, initialProps: {}, fabric: true })
  return { screen, errors }
}
