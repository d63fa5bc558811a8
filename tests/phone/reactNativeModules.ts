/*
 * Answers requests for native modules by name, with null for Expo's names and otherwise with one
 * object per name, made at the first request and kept in a shared map.
 */
import { safeArea } from './screen'
import { makeSilentModule } from './silentModule'

/**
 * In physical pixels: 1080 / 3 = 360 and 1920 / 3 = 640, the size of the frame in screen.ts.
 * Change both together, or the app hears of two different screens.
 */
const display = { width: 1080, height: 1920, scale: 3, fontScale: 1, densityDpi: 480 }

const modules: Record<string, object> = {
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
  I18nManager: { getConstants: () => ({ isRTL: false, doLeftAndRightSwapInRTL: true }) },
  AppState: { getConstants: () => ({ initialAppState: 'active' }) },
  Appearance: { getColorScheme: () => 'light' },
  IntentAndroid: { getInitialURL: async () => null },
  RNCSafeAreaContext: { getConstants: () => ({ initialWindowMetrics: safeArea }) },
  NativeMicrotasksCxx: { queueMicrotask },
  NativeIdleCallbacksCxx: {
    requestIdleCallback: (work: (deadline: object) => void) =>
      setTimeout(() => work({ didTimeout: false, timeRemaining: () => 10 }), 1),
    cancelIdleCallback: clearTimeout,
  },
}

const started = new Map<string, object>([
  // Knows no flag, so that each has its default.
  ['NativeReactNativeFeatureFlagsCxx', {}],
])

/** The native modules of React Native and of the libraries that are built like its own. */
export function getReactNativeModule(name: string): object | null {
  if (/^(EX|Expo)/.test(name)) return null
  if (!started.has(name)) started.set(name, makeSilentModule(modules[name]))
  return started.get(name)!
}
