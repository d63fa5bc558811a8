import { UAParser } from 'ua-parser-js'
import { isAndroid, os } from '#/foundations/build/environmentFlags'

/** Apart from the other flags: to look through all the devices takes longer than a start should. */

const agent = new UAParser(globalThis.navigator?.userAgent ?? '').getResult()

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

export const isIOS: boolean = isIOSDevice(os.name, device)
export const isAndroidOrIOS: boolean = isAndroid || isIOS

export function isIOSDevice(
  osName: string,
  { type, vendor }: { type: string; vendor: string },
): boolean {
  return (
    osName.toLowerCase().includes('ios') ||
    ((type === 'mobile' || type === 'tablet') && vendor.toLowerCase() === 'apple')
  )
}

/** One line for problem reports and feedback. */
export function getPlatformInfo(): string {
  return `${browserInfo.name} ${browserInfo.version} on ${os.name} ${os.version} (device: ${device.type} ${device.model} ${device.vendor})`
}
