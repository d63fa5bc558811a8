import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { fetchFromWeb } from './fetchFromWeb'

/** Apps refuse a document with a longer one. */
const LONGEST_ADDRESS = 1000

/** As it is stored and compared. */
export function readWebAddress(text: string): string | undefined {
  const url = URL.canParse(text) ? new URL(text) : undefined
  return url?.protocol === 'http:' || url?.protocol === 'https:' ? url.href : undefined
}

/** Nothing when no page can be saved under it. */
export function savableAddress(text: string): string | undefined {
  const url = readWebAddress(text)
  return url && url.length <= LONGEST_ADDRESS ? url : undefined
}

/** Links in mails may be longer, and lead to a short address. */
export const findSavableAddress = async (url: string): Promise<string | undefined> =>
  savableAddress(url) ?? savableAddress((await fetchFromWeb(url)).url)

/** By address. What only a feed brought is not saved, and goes with its feed. */
export function savedPages(library: Library): Map<string, Document> {
  return new Map(
    library
      .liveDocuments()
      .filter(({ triage_status }) => triage_status && triage_status !== 'feed')
      .map((document) => [savableAddress(document.url ?? '') ?? '', document]),
  )
}
