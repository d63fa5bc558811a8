// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { shownAlerts } from '#/platform/alerts/index.node'
import { openInAppBrowser } from '#/platform/inAppBrowser'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import { type SimpleToast, toastRef } from '#/store/toasts'
import { copyTextToClipboard } from '#/ui/copyTextToClipboard'
import { openUrl } from '#/ui/openUrl'

// With `spy: true` the module keeps its real behaviour and its calls are recorded, so a test can
// count them without replacing what they do.
vi.mock('#/platform/inAppBrowser', { spy: true })

const toasts: string[] = []
const writeText = vi.fn<(text: string) => Promise<void>>()

beforeEach(() => {
  toasts.length = 0
  shownAlerts.length = 0
  // The reset drops the rejection that the last test sets; after it, copying succeeds unless a
  // test says otherwise.
  writeText.mockReset().mockResolvedValue()
  toastRef.current = {
    show(content) {
      toasts.push((content as SimpleToast).title)
      return () => {}
    },
    hide() {},
  }
  // The real navigator is replaced by a plain copy of its own properties plus a clipboard;
  // `unstubAllGlobals` puts the real one back after each test.
  vi.stubGlobal('navigator', { ...navigator, clipboard: { writeText } })
  vi.spyOn(console, 'log').mockImplementation(() => {})
})
afterEach(() => {
  vi.unstubAllGlobals()
  resetGlobalState()
})

test('an address typed without its scheme is opened as a web page', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  await openUrl('example.com/a')
  expect(open.mock.calls.map(([url]) => url)).toEqual(['https://example.com/a'])
})

test.each([true, false])('a link opens inside the app: %s', async (openLinksInApp) => {
  vi.spyOn(window, 'open').mockReturnValue(null)
  // Both rows share this spy, so a call left from the `true` row could otherwise be counted in the
  // `false` one.
  vi.mocked(openInAppBrowser).mockClear()
  const { client } = globalState.getState()
  // `openUrl` ignores `openLinksInApp` until `clientStateLoaded` is true, so both are set.
  globalState.setState({ clientStateLoaded: true, client: { ...client, openLinksInApp } })
  await openUrl('https://example.com/a')
  expect(vi.mocked(openInAppBrowser).mock.calls.length > 0).toBe(openLinksInApp)
})

test('the session in an address stays out of the log', async () => {
  vi.spyOn(window, 'open').mockReturnValue(null)
  await openUrl('https://example.com/import?sidqv=secret')
  // Comparing the whole list of calls also shows that nothing else was logged.
  expect(vi.mocked(console.log).mock.calls).toEqual([['URL:https://example.com/import']])
})

test('an address that nothing can open is offered for copying', async () => {
  await openUrl('gopher://example.com')
  const [alert] = shownAlerts
  expect(alert!.message).toBe(
    "gopher://example.com\n\nOmbrel doesn't support opening this kind of URL",
  )
  // Button 0 is "OK" and has no handler; button 1 copies. Its handler doesn't return the promise,
  // hence the wait for the toast.
  alert!.buttons[1]!.onPress!()
  await vi.waitFor(() => expect(toasts).toEqual(['Copied']))
  expect(writeText).toHaveBeenCalledWith('gopher://example.com')
})

test('copying says so, unless told not to, and admits a failure', async () => {
  await copyTextToClipboard('a', { successToastMessage: '' })
  await copyTextToClipboard('a', { successToastMessage: 'Link copied' })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  writeText.mockRejectedValue(new Error('denied'))
  await copyTextToClipboard('a')
  // Three copies give two toasts, because the empty message shows none.
  expect(toasts).toEqual(['Link copied', 'Failed to copy to clipboard'])
})
