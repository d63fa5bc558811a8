/*
 * Turns the build's settings and the device's report into flags that are worked out once, while
 * the module loads, and stay fixed for the run.
 */
import { buildSettings } from '#/foundations/build/buildSettings'
import { platformInfo } from '#/foundations/build/platformInfo'

declare const __DEV__: boolean | undefined
export const isMobile: boolean = true
export const isExtension: boolean = false
export const isDesktopApp: boolean = false
export const isUsingSQLite: boolean = isMobile || isDesktopApp

/**
 * The `typeof` guard matters where no `__DEV__` global exists: reading the bare name there would
 * throw.
 */
export const isDevOrTest: boolean =
  (typeof __DEV__ !== 'undefined' && __DEV__) ||
  buildSettings.isTestRun ||
  (globalThis as { isEndToEndTest?: unknown }).isEndToEndTest === true

/**
 * Works only because the function below is hoisted; as a `const` arrow it would throw here.
 */
export const isDeployPreview: boolean = isPreviewBranch(buildSettings.deployPreviewBranch)

export function isPreviewBranch(branch: string | undefined): boolean {
  return Boolean(branch) && branch !== 'master'
}

export const appCategory: string = isMobile ? 'mobile-app' : isExtension ? 'extension' : 'web-app'
export const channel = 'production'
export const commitId = 'unknown'

export const { appVersion, isBoox, logLevelPreference, systemName, systemVersion } = platformInfo
export const shouldPrintSqlQueryPlans: boolean = buildSettings.shouldPrintSqlQueryPlans

/** True only in the sibling product Harrowin. */
export const isHarrowin = (): boolean => false

/**
 * `||` also replaces an empty name, so `isAndroid` can lowercase it unchecked.
 */
export const os = {
  name: systemName || 'unknown',
  version: systemVersion || 'unknown',
}

export const isAndroid: boolean = os.name.toLowerCase().includes('android')
