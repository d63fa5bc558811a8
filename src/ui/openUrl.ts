import { canOpenUrl } from '#/foundations/text/canOpenUrl'
import { addDefaultProtocol, isValidHttpUrl } from '#/foundations/text/urls'
import { showAlert } from '#/platform/alerts'
import { openInAppBrowser } from '#/platform/inAppBrowser'
import { openAddress } from '#/platform/links'
import { globalState } from '#/store/state/globalState'
import { copyTextToClipboard } from '#/ui/copyTextToClipboard'

/** Opens an address for the person, in the app or in what the device has for it. */
export async function openUrl(url: string): Promise<void> {
  // Without its query, which can carry a session.
  console.log(`URL:${url.split(/[?#]/, 1)[0]}`)
  const isWebAddress = isValidHttpUrl(url)
  const canOpen = await canOpenUrl(url)
  if (!canOpen && !isWebAddress) {
    showAlert("Couldn't open URL", `${url}\n\nOmbrel doesn't support opening this kind of URL`, [
      { text: 'OK', style: 'cancel' },
      { text: 'Copy URL to clipboard', onPress: () => void copyTextToClipboard(url) },
    ])
    return
  }
  const address = isWebAddress ? addDefaultProtocol(url) : url
  const { client, clientStateLoaded } = globalState.getState()
  if (isWebAddress && clientStateLoaded && client.openLinksInApp) {
    await openInAppBrowser(address)
  } else {
    await openAddress(address)
  }
}
