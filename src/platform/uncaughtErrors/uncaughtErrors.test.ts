import { afterEach, expect, test, vi } from 'vitest'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('on a phone, errors and rejections are told, and a fatal error still ends the app', async () => {
  vi.useFakeTimers()
  const heard: unknown[] = []
  // Plays the engine's usual handler until setGlobalHandler replaces it; for a fatal error it
  // notes 'the end'.
  let handle = (_error: unknown, isFatal: boolean) => void heard.push(isFatal && 'the end')
  let reject = (_id: number, _reason: unknown) => {}
  vi.stubGlobal('ErrorUtils', {
    getGlobalHandler: () => handle,
    setGlobalHandler(handler: typeof handle) {
      handle = handler
    },
  })
  vi.stubGlobal('HermesInternal', {
    enablePromiseRejectionTracker({ onUnhandled }: { onUnhandled: typeof reject }) {
      reject = onUnhandled
    },
  })
  // By its whole name: tests would get the browser's form.
  const phoneForm = await vi.importActual<typeof import('./index')>('./index.ts')
  phoneForm.listenForUncaughtErrors((error) => heard.push(error))

  reject(1, 'rejected')
  handle('thrown', true)
  // The usual handler has not run yet: for a fatal error it waits 1000 ms on the faked clock.
  expect(heard).toEqual(['rejected', 'thrown'])
  vi.runAllTimers()
  expect(heard.at(-1)).toBe('the end')
})
