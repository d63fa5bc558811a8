import type { Device } from '../device'
import type { Run } from '../engine'
import type { Gestures } from '../gestures'
import { safeArea } from '../screen'
import { findModule } from './findModule'
import { makeSilentModule } from './silentModule'
import { makeTrackPlayer } from './trackPlayer'

interface RunningApp {
  run: Run
  gestures: Gestures
  /** Sends a module's event to the app. */
  emit(eventName: string, event?: unknown): void
}

/** Of an alert's buttons, by the names that the module gives them. */
const BUTTONS = { buttonPositive: -1, buttonNegative: -2, buttonNeutral: -3 }

const makeAlerts = (device: Device, run: Run) => ({
  getConstants: () => ({ buttonClicked: 'clicked', dismissed: 'dismissed', ...BUTTONS }),
  showAlert(
    { title, ...texts }: Record<string, string>,
    _onError: unknown,
    onAction: (action: string, button: number) => void,
  ) {
    const press = Object.entries(BUTTONS).flatMap(([name, button]) =>
      texts[name] ? [[texts[name], () => run.call(() => onAction('clicked', button))]] : [],
    )
    device.alerts.push({ title: title!, press: Object.fromEntries(press) })
  },
})

const display = { width: 1080, height: 1920, scale: 3, fontScale: 1, densityDpi: 480 }

/** What a module needs whose events the app listens to. */
export const withEvents = { addListener() {}, removeListeners() {} }

/** A new module of React Native's kind gets a row here. */
const makeModules = (
  device: Device,
  { run, gestures, emit }: RunningApp,
): Record<string, object> => ({
  PlatformConstants: {
    getConstants: () => ({
      Version: 34,
      Release: '14',
      uiMode: 'normal',
      reactNativeVersion: { major: 0, minor: 85, patch: 0 },
    }),
  },
  DeviceInfo: {
    getConstants: () => ({
      Dimensions: { windowPhysicalPixels: display, screenPhysicalPixels: display },
    }),
  },
  I18nManager: {
    getConstants: () => ({ isRTL: device.isRTL, doLeftAndRightSwapInRTL: true }),
  },
  AppState: {
    ...withEvents,
    getConstants: () => ({ initialAppState: 'active' }),
    getCurrentAppState() {},
  },
  Appearance: { ...withEvents, setColorScheme() {}, getColorScheme: () => 'light' },
  IntentAndroid: {
    ...withEvents,
    getInitialURL: async () => device.startLink,
    canOpenURL: async () => true,
    openURL: async (url: string) => void device.asked.push(['another app', url]),
    openSettings: async () => void device.asked.push(['settings']),
  },
  ShareModule: {
    async share({ message }: { message: string }) {
      device.asked.push(['share sheet', message])
      return { action: 'sharedAction' }
    },
  },
  DialogManagerAndroid: makeAlerts(device, run),
  RNCSafeAreaContext: { getConstants: () => ({ initialWindowMetrics: safeArea }) },
  NativeMicrotasksCxx: { queueMicrotask },
  NativeIdleCallbacksCxx: {
    requestIdleCallback: (work: (deadline: object) => void) =>
      run.later(() => work({ didTimeout: false, timeRemaining: () => 10 }), 1),
    cancelIdleCallback: clearTimeout,
  },
  // Knows no flag, so that each has its default.
  NativeReactNativeFeatureFlagsCxx: {},
  ExceptionsManager: { reportException: ({ message }: Error) => device.onError(message) },
  TrackPlayer: makeTrackPlayer(device, run, emit),
  RNGestureHandlerModule: gestures.module,
  ImageLoader: {
    getSize: async () => ({ width: 800, height: 600 }),
    prefetchImage: async () => true,
  },
  // Every animation of React Native's own is at its end a frame later.
  NativeAnimatedModule: makeSilentModule({
    startAnimatingNode: (
      _id: number,
      _node: number,
      { toValue }: { toValue?: number },
      onEnd: (result: object) => void,
    ) => run.nextFrame(() => onEnd({ finished: true, value: toValue })),
  }),
})

const SILENT = {
  'BlobModule FileReaderModule': 'set up at the start; files are sent and read without them',
  'WorkletsModule ReanimatedModule': 'they only install what the UI thread has installed',
  'NativeDOMCxx RNSModule': 'nothing is laid out or drawn',
  'StatusBarManager SoundManager FrameRateLogger': 'nobody looks or listens',
  'DeviceEventManager KeyboardObserver': 'tests send their events',
  RNCWebViewModule: 'its web views go on loading whatever the app answers',
  SourceCode: "tells where the app's pictures lie, which are not drawn",
}

/** Expo's modules are asked for here too when Expo has none of that name. The others are of iPhones, of old versions, or optional. */
const ABSENT =
  /^(EX|Expo|NativeUnimoduleProxy$|NativePerformanceCxx$|LinkingManager$|ActionSheetManager$|RNEdgeToEdge$)/

/** The native modules of React Native and of the libraries that are built like its own. */
export function makeReactNativeModules(device: Device, app: RunningApp) {
  const madeUp = makeModules(device, app)
  const lists = { madeUp, silent: SILENT, absent: ABSENT, file: 'reactNativeModules.ts' }
  const find = findModule(lists, device.onError)
  return (name: string): object | null => find(name) ?? null
}
