import { buildSettings } from '#/foundations/build/buildSettings'
import { showAlert } from '#/platform/alerts'
import { openAddress } from '#/platform/links'

const getParts = (version: string): number[] =>
  version
    .replaceAll('-', '.')
    .split('.')
    .map((part) => Number.parseInt(part, 10))

/** Versions that are written differently can't be compared; the installed one then counts as old. */
export function isVersionSupported(version: string, minimalVersion: string): boolean {
  const parts = getParts(version)
  const minimalParts = getParts(minimalVersion)
  if (parts.length !== minimalParts.length) {
    return false
  }
  const differing = parts.findIndex((part, i) => part < minimalParts[i]! || part > minimalParts[i]!)
  return differing === -1 || parts[differing]! > minimalParts[differing]!
}

let hasChecked = false

/** Tells once in a run that the installed version is too old. */
export function checkIfCurrentVersionIsSupported(minimalVersion: string): void {
  if (hasChecked) {
    return
  }
  hasChecked = true
  if (!isVersionSupported(buildSettings.appVersion, minimalVersion)) {
    showAlert(
      'New version available!',
      'This version of the app is old enough to have degraded functionality and poor performance. Please update to the latest version to ensure everything works smoothly for you.',
      [{ text: 'Update', onPress: () => void openAddress(buildSettings.storePageUrl) }],
    )
  }
}
