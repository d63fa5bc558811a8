import { queueJob } from '#/documents/create/queueJob'
import {
  DISCOVER_MARLOWICK_OMBREL_DOC_URL,
  REPARSE_PARSED_DOC_URL,
} from '#/foundations/build/appConstants'
import { JobType } from '#/foundations/documents/documentEnums'
import { isDocumentWithUrl } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { canOpenUrl } from '#/foundations/text/canOpenUrl'
import { isValidHttpUrl } from '#/foundations/text/urls'
import { openLinkActionsSubMenu } from '#/store/sheets'
import { createToast } from '#/store/toasts'
import { setLinkActionUrl } from '#/store/transientState'
import { background } from '#/syncing/gates/background'
import { openUrl } from '#/ui/openUrl'

/** Polls of the server's state while it parses a document again. */
const POLLS_FOR_REPARSING = 40

/** A link in the text was tapped: the reader is asked what to do with the address. */
export async function followLink(
  url: string,
  doc: Document | null,
  openDiscoverScreen: () => void,
): Promise<void> {
  if (doc && url === REPARSE_PARSED_DOC_URL) {
    await queueJob({
      jobType: JobType.ReparseParsedDocument,
      jobArguments: { parsedDocId: doc.parsed_doc_id, category: doc.category },
      options: { userInteraction: 'click' },
    })
    createToast({ content: 'Reparsing document, will be ready soon...', category: 'success' })
    void background.pollLatestState(POLLS_FOR_REPARSING)
    return
  }
  if (url === DISCOVER_MARLOWICK_OMBREL_DOC_URL) {
    openDiscoverScreen()
    return
  }
  const address = (await canFollow(url)) ? url : resolveAgainstDocument(url, doc)
  if (await canFollow(address)) {
    await setLinkActionUrl(address)
    await openLinkActionsSubMenu()
  } else {
    // Says that it can't, and offers the address.
    await openUrl(address)
  }
}

const canFollow = async (url: string): Promise<boolean> =>
  isValidHttpUrl(url, false) || (await canOpenUrl(url))

/** Some pages write their links without the site's name. */
function resolveAgainstDocument(url: string, doc: Document | null): string {
  const hasAddress = doc && isDocumentWithUrl(doc) && doc.url && isValidHttpUrl(doc.url)
  return hasAddress && URL.canParse(url, doc.url) ? new URL(url, doc.url).href : url
}
