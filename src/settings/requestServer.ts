import { makeLogger } from '#/foundations/logger'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import { getFailureCode } from '#/store/toastFailedRequest'

const logger = makeLogger('requestServer')

/** A request of the signed-in person; fails when it is refused or gets no answer. */
export const requestServer = (path: string, init?: RequestInit): Promise<Response> =>
  requestWithAuth(getServerBaseUrl() + path, { credentials: 'include', mode: 'cors', ...init })

/** For a request about the account: when it fails, screen and state stay as they were. */
export async function isAccepted(path: string, init?: RequestInit): Promise<boolean> {
  try {
    return (await requestServer(path, init)).ok
  } catch (error) {
    // Not the error itself, whose message holds the address with what the person typed.
    logger.warn('A request failed', { path: path.split('?')[0], code: getFailureCode(error) })
    return false
  }
}
