import { ContentParsingStatus } from '#/foundations/documents/documentEnums'
import type {
  DocumentManifest,
  DocumentSpine,
  DocumentTtsData,
} from '#/foundations/documents/documentTypes'
import type { RssFeed } from '#/foundations/stateTypes'
import { CacheBackedStore } from '#/syncing/background/items/CacheBackedStore'

/** The parsed content of a document, which several documents can share. */
export interface DocumentContentItem {
  /** The `parsed_doc_id` of its documents. */
  id: string
  status: ContentParsingStatus
  html?: string
  tts?: DocumentTtsData
  tts_status?: ContentParsingStatus
  /** The server could only read the beginning of the page. */
  truncated_paywall_article?: boolean
  /** Only of books that are delivered in chunks. */
  spine?: DocumentSpine
  manifest?: DocumentManifest
}

export type KnownRssFeed = RssFeed & { domain: string }

export const contentStores = {
  documentContent: new CacheBackedStore<DocumentContentItem>({
    name: 'documentContent',
    endpointPath: 'documents/content',
    isFinished: ({ status }) =>
      status === ContentParsingStatus.Success || status === ContentParsingStatus.Failed,
  }),
  knownRssFeeds: new CacheBackedStore<KnownRssFeed>({
    name: 'knownRssFeeds',
    endpointPath: 'known_rss_feeds',
    idPropertyName: 'domain',
    couldServerReturnFewerItemsThanRequested: true,
  }),
}
