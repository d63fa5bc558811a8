import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'

/** Apps refuse a document with a longer one. */
const LONGEST_ADDRESS = 1000

/** An address as it is stored and compared, unless no page can be saved under it. */
export function savableAddress(text: string): string | undefined {
  const url = URL.canParse(text) ? new URL(text) : undefined
  const isWebAddress = url?.protocol === 'http:' || url?.protocol === 'https:'
  return isWebAddress && url.href.length <= LONGEST_ADDRESS ? url.href : undefined
}

/** By address. What only a feed brought is not saved, and goes with its feed. */
export function savedPages(library: Library): Map<string, Document> {
  return new Map(
    library
      .liveDocuments()
      .filter(({ triage_status }) => triage_status && triage_status !== 'feed')
      .map((document) => [savableAddress(document.url ?? '') ?? '', document]),
  )
}
