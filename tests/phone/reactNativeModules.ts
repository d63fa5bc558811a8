import { safeArea } from './screen'
import { makeSilentModule } from './silentModule'

const display = { width: 1080, height: 1920, scale: 3, fontScale: 1, densityDpi: 480 }
const answerNo = (answer: (isOn: boolean) => void) => answer(false)

const modules: Record<string, unknown> = {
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
  SourceCode: { getConstants: () => ({ scriptURL: 'file:///app.js' }) },
  AppState: {
    getConstants: () => ({ initialAppState: 'active' }),
    getCurrentAppState() {},
    addListener() {},
    removeListeners() {},
  },
  Appearance: {
    getColorScheme: () => 'light',
    setColorScheme() {},
    addListener() {},
    removeListeners() {},
  },
  IntentAndroid: { getInitialURL: async () => null, canOpenURL: async () => true },
  AccessibilityInfo: {
    isReduceMotionEnabled: answerNo,
    isTouchExplorationEnabled: answerNo,
    isAccessibilityServiceEnabled: answerNo,
    isInvertColorsEnabled: answerNo,
    isGrayscaleEnabled: answerNo,
    isHighTextContrastEnabled: answerNo,
  },
  RNCSafeAreaContext: { getConstants: () => ({ initialWindowMetrics: safeArea }) },
  NativeMicrotasksCxx: { queueMicrotask },
  NativeReactNativeFeatureFlagsCxx: {},
  NativeIdleCallbacksCxx: {
    requestIdleCallback: (work: (deadline: object) => void) =>
      setTimeout(() => work({ didTimeout: false, timeRemaining: () => 10 }), 1),
    cancelIdleCallback: clearTimeout,
  },
}

/** The native modules of React Native and of the libraries that are built like its own. */
export function getReactNativeModule(name: string): unknown {
  if (/^(EX|Expo)/.test(name)) return null
  if (!(name in modules)) modules[name] = makeSilentModule()
  return modules[name]
}
