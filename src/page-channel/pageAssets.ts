import { useLayoutEffect } from 'react'
import { create } from 'zustand'
import { makeLogger } from '#/foundations/logger'
import { captureMessage } from '#/platform/crashReporter'
import { isBuildGone, restartApp } from '#/platform/reload'
import { loadWebviewScripts } from '#/reading-page/assets'

const logger = makeLogger('pageAssets')

const RETRY_MS = 5000

/** How far it is with what every reading page is made of; without it no document can be shown. */
export const usePageAssetsState = create<'unasked' | 'loading' | 'loaded' | 'failed'>(
  () => 'unasked',
)

async function loadPageAssets(): Promise<void> {
  usePageAssetsState.setState('loading')
  try {
    await loadWebviewScripts()
    usePageAssetsState.setState('loaded')
  } catch (error) {
    logger.error('Error loading webview scripts', { error: String(error) })
    captureMessage('Error loading webview scripts')
    usePageAssetsState.setState('failed')
    loadLater()
  }
}

let timer: ReturnType<typeof setTimeout> | undefined

/** Who next opens a text may be without a connection once more. */
function loadLater(): void {
  clearTimeout(timer)
  timer = setTimeout(() => {
    if (usePageAssetsState.getState() === 'failed') {
      loadWebviewScripts().then(() => usePageAssetsState.setState('loaded'), loadLater)
    }
  }, RETRY_MS)
}

export async function retryPageAssets(): Promise<void> {
  await loadPageAssets()
  if (usePageAssetsState.getState() === 'failed' && (await isBuildGone())) {
    await restartApp()
  }
}

/** Whoever first asks has them loaded; after a failure, whoever next needs them at once. */
export function useArePageAssetsLoaded({ isUrgent = true } = {}): boolean {
  useLayoutEffect(() => {
    const state = usePageAssetsState.getState()
    if (state === 'unasked' || (state === 'failed' && isUrgent)) {
      void loadPageAssets()
    }
  }, [isUrgent])
  return usePageAssetsState((state) => state === 'loaded')
}
