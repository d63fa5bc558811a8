/*
 * Tracks whether the scripts of the reading page are loaded, and hands out the loading function
 * too, so that a caller can try again after a failure.
 */
import { useCallback, useEffect, useState } from 'react'
import { makeLogger } from '#/foundations/logger'
import { captureMessage } from '#/platform/crashReporter'
import { loadWebviewScripts } from '#/reading-page/assets'

const logger = makeLogger('App')

/** Loads what every reading page is made of; without it no document can be shown. */
export function usePageAssets() {
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading')
  // Keeps its identity between renders, so the effect below runs it once on mounting and not after
  // each change of state.
  const load = useCallback(async () => {
    setState('loading')
    try {
      await loadWebviewScripts()
      setState('loaded')
    } catch (error) {
      logger.error('Error loading webview scripts', { error: String(error) })
      captureMessage('Error loading webview scripts')
      setState('failed')
    }
  }, [])
  useEffect(() => void load(), [load])
  return { state, load }
}
