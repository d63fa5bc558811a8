import { getServerBaseUrl } from '#/foundations/network/requests'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import { openBrowserUntilLink } from '#/sign-in/session/browserReturn'
import { updateState } from '#/store/state/updateState'

/** Services that the server imports from, with the page to connect them and what its link back holds. */
const INTEGRATIONS = {
  instapaper: { path: '/instapaper_login?isMobileOmbrel=1', marker: 'instapaperauthed' },
  pocket: { path: '/pocket_auth_start/?isMobileOmbrel=1', marker: 'pocketauthed' },
}
export type IntegrationSource = keyof typeof INTEGRATIONS

/** The page knows the person by the session in its address: never write that address anywhere. */
export async function connectIntegration(
  source: IntegrationSource,
  onConnected?: () => void,
): Promise<void> {
  const { path, marker } = INTEGRATIONS[source]
  const server = getServerBaseUrl()
  const page = encodeURIComponent(server + path)
  const sessionId = await sessionIdStore.get()
  openBrowserUntilLink(`${server}/mwebview?next=${page}&sidqv=${sessionId}`, (link) => {
    if (link.includes(marker)) {
      void setIntegrationConnected(source)
      onConnected?.()
    }
  })
}

export async function setIntegrationConnected(source: IntegrationSource): Promise<void> {
  await updateState(
    ({ persistent }) => {
      persistent.integrations ??= {}
      persistent.integrations[source] = { connected: true }
    },
    { eventName: 'integration-connected', userInteraction: null, isUndoable: false },
  )
}
