import { HttpError } from '#/foundations/network/httpError'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import { readUploadAnswer, type UploadAnswer } from '#/foundations/network/uploadAnswer'
import type { Profile, SuggestedFeed } from '#/foundations/stateTypes'
import type { PickedFile } from '#/platform/filePicker/types'
import { appendFileToForm } from '#/platform/files'
import { getResponseStatus } from '#/syncing/background/stateSyncer/responseStatus'

/** Requests that stand for themselves. Each fails with an error that carries the server's answer. */

async function send(path: string, init: RequestInit = {}): Promise<Response> {
  const response = await requestWithAuth(getServerBaseUrl() + path, {
    credentials: 'include',
    mode: 'cors',
    ...init,
  })
  if (!response.ok) {
    const error = new HttpError(response)
    await error.getReasonFromJson()
    throw error
  }
  return response
}

/** Asks the server to look for new mails, feed items and imports. Its digests begin with the day of this device. */
export async function triggerCloudSyncs(): Promise<void> {
  const offset = new Date().getTimezoneOffset()
  try {
    await requestWithAuth(
      `${getServerBaseUrl()}/ombrel/api/trigger_cloud_syncs/?offset=${offset}`,
      {
        credentials: 'include',
        mode: 'cors',
      },
    )
  } catch (error) {
    // The server refuses while it is at it already.
    if (getResponseStatus(error) !== 403) {
      throw error
    }
  }
}

/** The file travels by its address: neither a form nor an answer would pass the gate. */
export async function uploadInstapaperCSV({
  name,
  mimeType,
  uri,
}: Pick<PickedFile, 'name' | 'mimeType' | 'uri'>): Promise<UploadAnswer> {
  const body = new FormData()
  await appendFileToForm(body, 'instapaper_csv_file', uri, { name, type: mimeType })
  const response = await send('/ombrel/instapaper_csv/', { method: 'POST', body })
  return readUploadAnswer(response)
}

export async function getRssSuggestions(
  query: string,
  signal?: AbortSignal,
): Promise<SuggestedFeed[]> {
  const path = `/ombrel/api/rss_feed_search?query=${encodeURIComponent(query)}`
  return (await send(path, { signal })).json()
}

export async function getUserFeedSuggestions(): Promise<unknown> {
  return (await send('/ombrel/api/suggested_feeds')).json()
}

export async function fetchProfile(): Promise<Profile> {
  return (await send('/ombrel/api/profile_details/')).json()
}

/** Whether an import address with this local part is in use. Nothing when the server can't tell. */
export async function checkIfNonceExists(nonce: string): Promise<boolean | undefined> {
  const response = await requestWithAuth(
    `${getServerBaseUrl()}/ombrel/api/nonce_exists?nonce=${encodeURIComponent(nonce)}`,
    { credentials: 'include', mode: 'cors' },
  )
  return response.ok ? (await response.json()).exists : undefined
}
