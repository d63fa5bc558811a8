import { makeLogger } from '#/foundations/logger'
import { networkDetector } from '#/foundations/network/networkDetector'
import { getServerBaseUrl, request } from '#/foundations/network/requests'
import { getSecret, removeSecret, setSecret } from '#/platform/secureStore'

const logger = makeLogger('endedSession')

/** A session that the person has ended, and of which the server may not know yet. */
const KEY = 'endedsessionid'

export const isSessionEnded = async (sessionId: string): Promise<boolean> =>
  (await getSecret(KEY)) === sessionId

/** The browser's pages of the server know the person by the same session. */
export async function endSession(sessionId: string): Promise<void> {
  await setSecret(KEY, sessionId).catch((error) => {
    logger.warn('The session has to end now or never', { error: String(error) })
  })
  await tellServer(sessionId)
}

/** Signing out works without a connection too: the server then hears of it as soon as there is one. */
export async function endForgottenSession(): Promise<void> {
  const sessionId = await getSecret(KEY)
  if (sessionId && !(await tellServer(sessionId))) {
    networkDetector.once('online', endForgottenSession)
  }
}

async function tellServer(sessionId: string): Promise<boolean> {
  try {
    await request(`${getServerBaseUrl()}/api/mobile_logout/`, {
      method: 'POST',
      headers: { MOBILESESSION: sessionId },
    })
  } catch (error) {
    if ((error as { response?: Response }).response?.status !== 401) {
      logger.warn('The session could not be ended on the server', { error: String(error) })
      return false
    }
    // It had ended already.
  }
  await removeSecret(KEY)
  return true
}
