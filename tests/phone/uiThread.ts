/*
 * Runs a second JavaScript engine beside the app's and carries values and calls between them.
 * Whatever crosses is packed into a token that stands for a closure, and the closure builds the
 * value for the engine that unpacks it. The app calls in through workletsModule, worklets call
 * back through _scheduleRemoteFunctionOnJS, and sendEvent reaches the handlers registered through
 * reanimatedModule. Property changes made by worklets end up in the Screen. The library's unpacker
 * scripts must have run in the new engine before a worklet can be unpacked there.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { runInContext } from 'node:vm'
import { type Globals, type Run, startEngine } from './engine'
import { makeSilentModule } from './modules/silentModule'
import { frame, type Screen, type View } from './screen'

/** Makes a value anew in one of the two engines. */
type Unpack = (engine: Globals) => unknown
type Work = (...values: unknown[]) => unknown

const UI_ENGINE_KIND = 2

/** The scripts that the library's native side runs in a new engine. */
function readUnpackers(): string[] {
  const library = createRequire(import.meta.url).resolve('react-native-worklets/package.json')
  const folder = join(dirname(library), 'Common/cpp/worklets/Resources')
  // Each script sits in a C++ raw string, and the pattern cuts out what lies between its
  // delimiters. If a file has no such string, the start fails here with a TypeError.
  return ['Value', 'Synchronizable', 'CustomSerializable', 'ShareableHost', 'ShareableGuest'].map(
    (kind) =>
      /DELIMITER__\((.*)\)DELIMITER__/s.exec(
        readFileSync(join(folder, `${kind}Unpacker.cpp`), 'utf8'),
      )![1]!,
  )
}

/**
 * The second engine, in which animations and gestures run. As on a phone it shares nothing with the
 * app's: values cross as copies, worklets as their text, other functions as references.
 */
export function startUiThread(run: Run, screen: Screen, getApp: () => Globals) {
  // A packed object carries no content itself. It is looked up by identity, so a copy of it can't
  // be unpacked.
  const unpackers = new WeakMap<object, Unpack>()
  const pack = (unpack: Unpack): object => {
    const packed = { __serializableRef: true }
    unpackers.set(packed, unpack)
    return packed
  }
  // Only undefined may come unpacked. Any other value that pack didn't make throws here.
  const unpack = (packed: unknown, engine: Globals) =>
    packed === undefined ? undefined : unpackers.get(packed as object)!(engine)
  // Builds the value at most once per engine, so that unpacking again gives the same object.
  // Asking has() rather than looking at the value keeps a result of undefined from being built
  // again.
  const once = (make: Unpack): Unpack => {
    const made = new Map<Globals, unknown>()
    return (engine) => (made.has(engine) ? made : made.set(engine, make(engine))).get(engine)
  }
  const keptIf = (isKept: boolean, make: Unpack) => pack(isKept ? once(make) : make)

  const asItIs = (value?: unknown) => pack(() => value)
  // Built with the engine's own Array, since each engine has its own built-ins and an array of the
  // other would fail instanceof there.
  const list = (items: unknown[], engine: Globals) =>
    engine['Array'].from(items, (item: unknown) => unpack(item, engine))
  const record = (fields: object, engine: Globals) =>
    engine['Object'].fromEntries(
      Object.entries(fields).map(([name, field]) => [name, unpack(field, engine)]),
    )
  const packArray = (items: unknown[], isKept = false) =>
    keptIf(isKept, (engine) => list(items, engine))
  const packObject = (fields: object, isKept = false) =>
    keptIf(isKept, (engine) => record(fields, engine))
  // The engine's unpacker turns the fields into a function, once per engine, so a worklet keeps
  // its identity there.
  const packCode = (fields: object) =>
    pack(once((engine) => engine['__valueUnpacker'](record(fields, engine))))

  // The app gets the function itself back, while the UI engine gets a reference that carries the
  // packed object, with which it can ask the app for a call.
  function packFunction(work: Work): object {
    const packed: object = pack((engine) =>
      engine === ui ? ui['__valueUnpacker'](packed, 'RemoteFunction', work.name) : work,
    )
    return packed
  }

  /** A reference to what both engines share; each hangs its own methods on it. */
  const refer = (packed: object) => pack(unpackers.get(packed)!)
  // Keyed by the closure, not by the packed object: refer() makes a new packed object around the
  // same closure, and both must find the same cell.
  const cells = new WeakMap<Unpack, object>()
  const cellOf = (packed: object) => unpackers.get(packed)!

  const runOnUi = (worklet: object) => (unpack(worklet, ui) as Work)()
  const scheduleOnUi = (worklet: object) => void run.soon(() => runOnUi(worklet))

  // Made once for each engine. The two differ only in the engine for which values read and answers
  // are unpacked.
  const makeWorkletsModule = (getEngine: () => Globals) => {
    const read = (packed: object) => unpack(cells.get(cellOf(packed)), getEngine())
    // The worklet must return a packed value or undefined, as unpack throws on anything else.
    const runAndAnswer = (worklet: object) => unpack(runOnUi(worklet), getEngine())
    return {
      createSerializable: asItIs,
      createSerializableString: asItIs,
      createSerializableNumber: asItIs,
      createSerializableBoolean: asItIs,
      createSerializableBigInt: asItIs,
      createSerializableUndefined: asItIs,
      createSerializableNull: () => asItIs(null),
      createSerializableHostObject: asItIs,
      createSerializableArray: packArray,
      createSerializableObject: packObject,
      createSerializableWorklet: packCode,
      createSerializableInitializer: packCode,
      createSerializableFunction: packFunction,
      createSerializableSet: (items: unknown[]) =>
        pack((engine) => new engine['Set'](list(items, engine))),
      createSerializableMap: (keys: unknown[], values: unknown[]) =>
        pack((engine) => new engine['Map'](keys.map((key, at) => list([key, values[at]], engine)))),
      createShareable(hostId: number, initial: object, _isEager: boolean, ...decorators: object[]) {
        const [ofHost, ofGuest] = decorators
        // The host lives in the UI engine alone and is built when first unpacked there, whatever
        // the eager flag says.
        const getHost = once(() =>
          ui['__shareableHostUnpacker'](unpack(initial, ui), unpack(ofHost, ui)),
        )
        const packed: object = pack((engine) =>
          engine === ui
            ? getHost(ui)
            : engine['__shareableGuestUnpacker'](hostId, refer(packed), unpack(ofGuest, engine)),
        )
        return packed
      },
      createSynchronizable(initial: object) {
        // Each unpacking makes a new wrapper, but all of them lead to the one cell set below,
        // which holds the value still packed.
        const packed: object = pack((engine) => engine['__synchronizableUnpacker'](refer(packed)))
        cells.set(cellOf(packed), initial)
        return packed
      },
      synchronizableGetDirty: read,
      synchronizableGetBlocking: read,
      synchronizableSetBlocking: (packed: object, value: object) =>
        void cells.set(cellOf(packed), value),
      // Both engines share one thread, so no other code can step in between a read and a write.
      synchronizableLock() {},
      synchronizableUnlock() {},
      scheduleOnUI: scheduleOnUi,
      scheduleOnRuntimeWithId: (_id: number, worklet: object) => scheduleOnUi(worklet),
      runOnUISync: runAndAnswer,
      runOnRuntimeSyncWithId: (_id: number, worklet: object) => runAndAnswer(worklet),
      reportFatalErrorOnJS: (message: string) => run.onError(message),
      getStaticFeatureFlag: () => false,
      setDynamicFeatureFlag() {},
    }
  }

  // The engine is passed as a function because `ui` gets its value only further down.
  const context = {
    __RUNTIME_KIND: UI_ENGINE_KIND,
    __DEV__: false,
    _WORKLET: true,
    _IS_FABRIC: true,
    __workletsModuleProxy: makeWorkletsModule(() => ui),
    performance: { now: () => performance.now() },
    requestAnimationFrame: run.nextFrame,
    _toString: String,
    _createSerializable: (value: unknown) =>
      typeof value === 'object' && value ? packObject(value) : asItIs(value),
    _createSerializableString: asItIs,
    _createSerializableNumber: asItIs,
    _createSerializableBoolean: asItIs,
    _createSerializableUndefined: asItIs,
    _createSerializableNull: () => asItIs(null),
    _createSerializableHostObject: asItIs,
    _createSerializableArray: packArray,
    _createSerializableSynchronizable: refer,
    _scheduleRemoteFunctionOnJS: (work: object, values?: object) =>
      void run.soon(() => {
        // The app's engine is fetched when the call runs, not when it is asked for, and the
        // arguments are unpacked there.
        const app = getApp()
        ;(unpack(work, app) as Work)(...((values ? unpack(values, app) : []) as unknown[]))
      }),
    _getAnimationTimestamp: () => performance.now(),
    _updateProps(changes: { shadowNodeWrapper: View; updates: object }[]) {
      for (const { shadowNodeWrapper, updates } of changes)
        screen.animate(shadowNodeWrapper, updates)
    },
    _measure: () => ({ ...frame, pageX: 0, pageY: 0 }),
    _dispatchCommand() {},
    _setGestureState() {},
  }
  const ui = startEngine(context)
  // Runs in the same context, so the unpackers become globals that the closures above look up by
  // name.
  for (const script of readUnpackers()) runInContext(script, context)

  const handlers = new Map<number, { handler: object; eventName: string; viewTag: number }>()
  let lastHandlerId = 0

  return {
    workletsModule: makeWorkletsModule(getApp),
    // Its other members are about layout, which there is none of here.
    reanimatedModule: makeSilentModule({
      getStaticFeatureFlag: () => false,
      getSettledUpdates: () => [],
      registerEventHandler(handler: object, eventName: string, viewTag: number) {
        handlers.set(++lastHandlerId, { handler, eventName, viewTag })
        return lastHandlerId
      },
      unregisterEventHandler: (id: number) => void handlers.delete(id),
    }),
    /** Hands an event of a view to the worklets that wait for it. */
    sendEvent(viewTag: number, eventName: string, event: object) {
      // Goes over a copy, as a handler may register others while it runs, and those would
      // otherwise get this event too.
      for (const waiting of [...handlers.values()]) {
        if (waiting.viewTag !== viewTag || waiting.eventName !== eventName) continue
        // Parsed by the UI engine, so the event is made of its own objects, and each handler gets
        // a separate copy.
        const copy = ui['JSON'].parse(JSON.stringify({ ...event, eventName }))
        run.call(() => (unpack(waiting.handler, ui) as Work)(performance.now(), copy))
      }
    },
  }
}
