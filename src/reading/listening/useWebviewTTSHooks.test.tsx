// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import type { Document } from '#/foundations/documents/documentTypes'
import { ttsController } from '#/listening/player/ttsController'
import { registerListening } from '#/listening/registerListening'
import { useWebviewTTSHooks } from '#/reading/listening/useWebviewTTSHooks'
import { startTestPage } from '#/reading/page/testPage'
import { globalState } from '#/store/state/globalState'

// The hook awaits this setup before it plays; here it resolves at once, without a real player.
vi.mock('#/listening/player/trackPlayer', () => ({ init: async () => {} }))
// It draws on a canvas as soon as it is loaded.
vi.mock('lottie-web/build/player/lottie_light', () => ({ default: {} }))

test('the voice also begins when the app is put away before the page has found the first word', async () => {
  await startTestLibrary()
  registerListening()
  // Records the call and resolves without making a sound.
  const play = vi.spyOn(ttsController, 'playFromElement').mockResolvedValue()
  const page = startTestPage({})
  // With no mail data the hook takes the document for one in its text view.
  const doc = { id: 'doc', category: 'article' } as Document
  // Set before the hook is rendered, so its listeners are registered with the app already in the
  // background. The event must still get through, which is what evenWhenInactive is for.
  globalState.setState({ mobileAppState: 'background' })
  const { unmount } = renderHook(() => useWebviewTTSHooks({ doc, areHooksReady: true }))
  onTestFinished(unmount)
  const element = { chunkId: 'one', elementIndex: -1, position: 7 }
  await page.tell('play-tts-from-element', element)
  // The call comes after an awaited setup, so it may not have happened yet when tell resolves.
  await waitFor(() => expect(play).toHaveBeenCalledWith('doc', element))
})
