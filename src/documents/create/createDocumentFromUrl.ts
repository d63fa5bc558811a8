import { database } from '#/database/database'
import { followsFromAccountEnd } from '#/foundations/accountWork'
import { FAQ_DOC_URL } from '#/foundations/build/appConstants'
import type { Document } from '#/foundations/documents/documentTypes'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import { runSave } from '#/foundations/network/runningSaves'
import { ANSWER_LIMIT_MS, withTimeLimit } from '#/foundations/network/withTimeLimit'
import { isClosing } from '#/platform/closing'
import { globalState } from '#/store/state/globalState'
import { getFailureCode, isRefused, toastFailedRequest } from '#/store/toastFailedRequest'
import { createToast } from '#/store/toasts'
import { forgetLink, listUnsavedLinks, markLinkAsFailed, noteLink } from '#/store/unsavedLinks'
import { background } from '#/syncing/gates/background'

const PUSH_LIMIT_MS = 10_000
const RETRY_MS = 15_000

const underWay = new Set<string>()

/** The server fetches the page and makes the document, which arrives by syncing. */
export async function createDocumentFromUrl({
  url,
  source = 'Ombrel add from clipboard',
  toastContent = 'Document saved.',
  buttonText,
  onButtonClick,
  askedAt,
  isFailureKnown = false,
}: {
  url: string
  source?: string
  toastContent?: string
  buttonText?: string
  onButtonClick?: (docId: string) => void
  /** Of a link that is noted, and may have been sent already. */
  askedAt?: number
  /** To the person, who hears only of a success then. */
  isFailureKnown?: boolean
}): Promise<string | undefined> {
  underWay.add(url)
  if (!askedAt) {
    noteLink({ url, source, askedAt: Date.now() })
  }
  try {
    const save = async (signal: AbortSignal) => {
      // A deletion of this page that still waits would take it along.
      await background.pushAllQueuedUpdates(PUSH_LIMIT_MS)
      const response = await requestWithAuth(`${getServerBaseUrl()}/ombrel/api/add/`, {
        method: 'POST',
        credentials: 'include',
        body: JSON.stringify({ url, source, waited_ms: askedAt && Date.now() - askedAt }),
        signal,
      })
      return (await response.json()) as { id: string }
    }
    const { id } = await runSave(() => withTimeLimit(ANSWER_LIMIT_MS, save))
    forgetLink(url)
    createToast({
      content: toastContent,
      category: 'success',
      buttonText,
      onButtonClick: () => onButtonClick?.(id),
    })
    return id
  } catch (error) {
    // The next start goes on with it, or the one after the next sign-in.
    if (isClosing() || followsFromAccountEnd(error) || (await hasSessionEnded(error))) {
      return undefined
    }
    const wasRefused = isRefused(error)
    markLinkAsFailed(url, { wasRefused })
    if (!wasRefused) {
      retryLater()
    }
    if (!isFailureKnown) {
      toastFailedRequest('Failed to save document', error, { source })
    }
    return undefined
  } finally {
    underWay.delete(url)
    // Without an answer in time, the server may save it all the same.
    void background.pollLatestState(10)
  }
}

/** A single refusal may be a mistake, after which nobody would be asked to sign in. */
const hasSessionEnded = async (error: unknown): Promise<boolean> =>
  getFailureCode(error) === 401 &&
  background.getAndSetProfileData().then(
    () => false,
    (refusal) => followsFromAccountEnd(refusal) || getFailureCode(refusal) === 401,
  )

let retry: ReturnType<typeof setTimeout> | undefined

/** A phone counts as connected also where no request gets through yet. */
function retryLater(): void {
  clearTimeout(retry)
  retry = setTimeout(resumeSavingLinks, RETRY_MS)
}

/** Saves the links that were on their way as the app or its session ended, or that no server has answered for. */
export function resumeSavingLinks(): void {
  for (const { url, source, askedAt, hasFailed, wasRefused } of listUnsavedLinks()) {
    const mayCome = !hasFailed || (!wasRefused && globalState.getState().isOnline)
    if (mayCome && !underWay.has(url)) {
      void createDocumentFromUrl({ url, source, askedAt, isFailureKnown: hasFailed })
    }
  }
}

export const getFaqDocument = (): Promise<Document | null> =>
  database.collections.documents.findOne({ selector: { url: FAQ_DOC_URL } })
