import { makeLogger } from '#/foundations/logger'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'

/** The pictures of highlighted areas of PDFs, which the server keeps as public files. */

const logger = makeLogger('highlightImages')

export async function readAnswer(response: Response): Promise<unknown> {
  if (response.ok) {
    return response.json()
  }
  logger.warn(`Request to qv backend failed -> ${response.statusText}: ${await response.text()}`)
  return undefined
}

/** Never fails: a picture left behind on the server does no harm. */
export async function deleteOmbrelFile({
  ombrelFileId,
}: {
  ombrelFileId: string
}): Promise<unknown> {
  try {
    return await readAnswer(
      await requestWithAuth(
        `${getServerBaseUrl()}/ombrel/api/delete_ombrel_public_file/${encodeURIComponent(ombrelFileId)}`,
        { method: 'DELETE', credentials: 'include', mode: 'cors' },
      ),
    )
  } catch {
    return undefined
  }
}
