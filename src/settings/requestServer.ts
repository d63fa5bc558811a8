import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'

/** A request of the signed-in person; fails when it is refused or gets no answer. */
export const requestServer = (path: string, init?: RequestInit): Promise<Response> =>
  requestWithAuth(getServerBaseUrl() + path, { credentials: 'include', mode: 'cors', ...init })

/** For messages: the status that a request was refused with. */
export const getFailureCode = (error: unknown): number | 'unknown' =>
  (error as { response?: Response } | undefined)?.response?.status ?? 'unknown'
