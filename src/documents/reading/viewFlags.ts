import { database } from '#/database/database'
import {
  deleteAllDocumentsInList,
  setOriginalViewStatusOnAllEmailDocs,
} from '#/documents/bulk/bulkActions'
import { queueJob } from '#/documents/create/queueJob'
import { updateSourceSpecificData } from '#/documents/sourceSpecificData'
import type { DocumentOperationOptions } from '#/documents/updateDocument'
import { excludeDocsWithAnnotations } from '#/filters-compiler/selectors'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import {
  Category,
  DocumentLocation,
  JobType,
  YouTubeEnhancedTranscriptStatus,
} from '#/foundations/documents/documentEnums'
import type { MangoSelector, UserEvent } from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { createToast } from '#/store/toasts'
import { background } from '#/syncing/gates/background'

/** How one e-mail, book or video is shown. The choices are synced with the document. */

const POLLS_FOR_SUBSCRIPTION = 10

export const toggleEmailOriginalStyles = (
  docId: string,
  options: DocumentOperationOptions,
): Promise<void> =>
  updateSourceSpecificData(
    docId,
    'email',
    ({ originalEmailView }) => ({ originalEmailView: !originalEmailView }),
    options,
    'email-original-styles-toggled',
  )

export const toggleEpubOriginalStyles = (
  docId: string,
  options: DocumentOperationOptions,
): Promise<void> =>
  updateSourceSpecificData(
    docId,
    'epub',
    ({ originalStylesEnabled }) => ({ originalStylesEnabled: !originalStylesEnabled }),
    options,
    'epub-original-styles-toggled',
  )

export const setAreEpubOriginalStylesEnabled = (
  docId: string,
  originalStylesEnabled: boolean,
  options: DocumentOperationOptions,
): Promise<void> =>
  updateSourceSpecificData(
    docId,
    'epub',
    { originalStylesEnabled },
    options,
    'epub-original-styles-set',
  )

/** The first time, the server is asked to make the enhanced transcript. */
export async function toggleVideoOriginalTranscript(
  documentId: string,
  options: DocumentOperationOptions,
): Promise<void> {
  let isEnhancementNeeded = false
  await updateSourceSpecificData(
    documentId,
    'video',
    ({ enhanced_youtube_transcript_status: status, show_enhanced_youtube_transcript: isShown }) => {
      isEnhancementNeeded = !isShown && !status
      return {
        show_enhanced_youtube_transcript: !isShown,
        ...(isEnhancementNeeded && {
          enhanced_youtube_transcript_status: YouTubeEnhancedTranscriptStatus.Pending,
        }),
      }
    },
    options,
    'video-original-transcript-toggled',
  )
  if (isEnhancementNeeded) {
    void queueJob({
      jobType: JobType.EnhanceYouTubeTranscript,
      jobArguments: { documentId },
      options,
    })
    void background.pollLatestState(40)
  }
}

/** All e-mails of one sender. Authors may share the address they send from: it counts only where none is named. */

const isFromSender = (address: string): MangoSelector => ({
  category: Category.Email,
  $or: [
    { 'source_specific_data.email.author_email': address },
    {
      'source_specific_data.email.author_email': { $in: ['', null] },
      'source_specific_data.email.from_email': address,
    },
  ],
})

export async function toggleShowOriginalEmailSetting(
  authorEmailAddress: string,
  originalEmailViewStatus: boolean,
  options: DocumentOperationOptions,
): Promise<void> {
  void queueJob({
    jobType: JobType.ToggleOriginalEmailViewStatus,
    jobArguments: { authorEmailAddress, originalEmailViewStatus },
    options,
  })
}

export async function setOriginalEmailViewFlagForEmailAddress(
  address: string,
  originalEmailViewStatus: boolean,
  options: DocumentOperationOptions,
): Promise<void> {
  void setOriginalViewStatusOnAllEmailDocs({
    docQuery: { selector: isFromSender(address) },
    originalEmailViewStatus,
    options,
  })
}

/** `subscribed` is the state before the change. */
export async function toggleEmailSubscription(
  address: string,
  subscribed: boolean,
  options: DocumentOperationOptions,
): Promise<void> {
  void queueJob({
    jobType: JobType.UpdateEmailSubscriptionStatus,
    jobArguments: { from_email: address, subscribed },
    options,
  })
  // Only the server writes down who is subscribed to.
  void background.pollLatestState(POLLS_FOR_SUBSCRIPTION)
  createToast({
    content: `${subscribed ? 'Unsubscribed from' : 'Subscribed to'} ${address}`,
    category: 'success',
  })
}

/**
 * As the subscription ends. Only those in the feed: what was saved to the library stays, and so does what somebody has
 * annotated. Who takes this back, which can be done as long as the app runs, wants the subscription too: only the
 * server can change that.
 */
export async function removeDocsFromTheSameEmailAddress(address: string): Promise<void> {
  if (!address) {
    return
  }
  const docQuery = excludeDocsWithAnnotations({
    selector: { ...isFromSender(address), triage_status: DocumentLocation.Feed },
  })
  if ((await database.collections.documents.count(docQuery)) === 0) {
    // That none are deleted would only hide that the subscription has ended.
    return
  }
  const correlationId = ulid()
  const subscribeAgain = ({ events }: { events: UserEvent[] }) => {
    if (events.some((event) => event.correlationId === correlationId)) {
      appEventEmitter.off('undid-action', subscribeAgain)
      void toggleEmailSubscription(address, false, { userInteraction: 'click' })
    }
  }
  appEventEmitter.on('undid-action', subscribeAgain)
  void deleteAllDocumentsInList({
    docQuery,
    options: { userInteraction: 'unknown', correlationId },
  })
}
