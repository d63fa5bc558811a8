import {
  ContentParsingStatus,
  ContentRequestLoadingStatus,
} from '#/foundations/documents/documentEnums'
import type { TransientDocumentData } from '#/foundations/documents/documentTypes'

/** The record held in memory beside a document before anything of its content was fetched. */
export function createInitialTransientDocumentData(
  fields: Partial<TransientDocumentData> = {},
): TransientDocumentData {
  return {
    contentParsingStatus: ContentParsingStatus.ServerTaskNotStartedYet,
    contentRequestLoadingStatus: fields.content
      ? ContentRequestLoadingStatus.Loaded
      : ContentRequestLoadingStatus.Unloaded,
    ttsParsingStatus: ContentParsingStatus.ServerTaskNotStartedYet,
    truncatedPaywallArticle: false,
    ...fields,
  }
}
