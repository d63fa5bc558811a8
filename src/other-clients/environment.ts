/*
 * Works out once, as the module loads, which browser, system and device the code runs on, and
 * offers the result as constants. Gaps in the parsed user agent are filled with a fallback text,
 * so readers need no checks for undefined. Orientation is the exception and is measured at each
 * call.
 */
import { Dimensions } from 'react-native'
import { UAParser } from 'ua-parser-js'
import { buildSettings } from '#/foundations/build/buildSettings'
import {
  isAndroid,
  isDevOrTest,
  isExtension,
  isMobile,
  os,
} from '#/foundations/build/environmentFlags'

/** In which program and on what device the code runs, for code that several programs share. */

export const isInReadingWebView: boolean = buildSettings.isReadingPage

/**
 * Defined by exclusion: whatever is neither the extension nor a mobile app counts as the web app.
 */
export const isWebApp: boolean = !isExtension && !isMobile

export const isDocumentShareApp: boolean = false

export const isTest: boolean = isDevOrTest

export const isStoreDevToolsEnabled: boolean = false

export const LANDSCAPE = 'landscape'

export const PORTRAIT = 'portrait'

export function getOrientation(): typeof LANDSCAPE | typeof PORTRAIT {
  // Measured anew each time, because the window can turn or be resized. Equal sides count as
  // portrait.
  const { width, height } = Dimensions.get('window')
  return width > height ? LANDSCAPE : PORTRAIT
}

/**
 * A platform may have no navigator, or one without a user agent; the parser then gets an empty
 * text.
 */
const agent = new UAParser(globalThis.navigator?.userAgent ?? '').getResult()

/**
 * The engine's fallback begins with a capital letter and the others do not, which matters to code
 * that compares with them.
 */
export const browserInfo = {
  engine: agent.engine.name || 'Unknown',
  name: agent.browser.name || 'unknown',
  version: agent.browser.version || 'unknown',
}

export const device = {
  model: agent.device.model || 'unknown',
  type: agent.device.type || 'unknown',
  vendor: agent.device.vendor || 'unknown',
}

/**
 * Uses a function declared further down, which works because function declarations are hoisted.
 * The device constant is not, so it has to stay above this line.
 */
export const isIOS: boolean = isIOSDevice(os.name, device)

export const isAndroidOrIOS: boolean = isAndroid || isIOS

export function isIOSDevice(
  osName: string,
  { type, vendor }: { type: string; vendor: string },
): boolean {
  // Either sign is enough: "ios" anywhere in the system name, or a phone or tablet made by Apple.
  // A desktop computer of that maker has neither.
  return (
    osName.toLowerCase().includes('ios') ||
    ((type === 'mobile' || type === 'tablet') && vendor.toLowerCase() === 'apple')
  )
}

/** One line for problem reports and feedback. */
export function getPlatformInfo(): string {
  return `${browserInfo.name} ${browserInfo.version} on ${os.name} ${os.version} (device: ${device.type} ${device.model} ${device.vendor})`
}

export const narrowScreenWidth = 1080

/**
 * The limit itself is not narrow: 1079 gives true, 1080 gives false.
 */
export const isNarrowScreenSize = (width: number): boolean => width < narrowScreenWidth
