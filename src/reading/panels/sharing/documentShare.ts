import { Platform } from 'react-native'
import { getDocument } from '#/documents/stateGetters'
import { updateDocument } from '#/documents/updateDocument'
import { buildSettings } from '#/foundations/build/buildSettings'
import { isDocumentWithPage } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { getServerBaseUrl } from '#/foundations/network/serverBaseUrl'
import type { UserInteraction } from '#/foundations/stateTypes'
import { urlJoin } from '#/foundations/text/urls'
import { createToast } from '#/store/toasts'
import { sendLatestChanges } from '#/syncing/foreground/unsentChanges'

/** A document's public page, which shows it with the person's annotations. */

interface ShareOptions {
  docId: string
  userInteraction: UserInteraction
}

export const getPublicLink = (docId: string): string =>
  urlJoin([getServerBaseUrl(), 'ombrel/shared', docId])

/** The address of an uploaded file opens for its owner alone. */
export const hasPublicAddress = (doc: Pick<Document, 'url'>): boolean =>
  isDocumentWithPage(doc) && !doc.url.includes('/ombrel/document_raw_content/')

/** A phone opens addresses in a browser in which nobody has signed in. */
export const canOpenPage = (doc: Partial<Pick<Document, 'url'>> | null): doc is { url: string } =>
  isDocumentWithPage(doc) && (Platform.OS === 'web' || hasPublicAddress(doc))

/** The page is the server's, which may not have heard of the change yet. */
export async function tellIfUnsent(content: string): Promise<void> {
  if ((await sendLatestChanges()) > 0) {
    createToast({ content, category: 'error', duration: 5000 })
  }
}

/** Tells whether the page may be shown: some publishers don't want it. */
export async function enableDocumentShare({
  docId,
  userInteraction,
}: ShareOptions): Promise<boolean> {
  const doc = await getDocument(docId)
  if (doc?.sharedAt) {
    return true
  }
  if (buildSettings.publishersAgainstSharing.some((domain) => doc?.url?.includes(domain))) {
    createToast({
      content: 'The publisher of this content has requested it not be shared. Sorry about that!',
      category: 'info',
    })
    return false
  }
  await updateDocument(
    docId,
    (it) => {
      it.sharedAt = Date.now()
    },
    { eventName: 'document-share-enabled', userInteraction },
  )
  return true
}

export async function disableDocumentShare({
  docId,
  userInteraction,
}: ShareOptions): Promise<void> {
  await updateDocument(
    docId,
    (doc) => {
      doc.sharedAt = null
    },
    { eventName: 'document-share-disabled', userInteraction },
  )
  await tellIfUnsent('The link still works until this is sent')
}
