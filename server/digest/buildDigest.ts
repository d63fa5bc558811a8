import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'

const DIGEST_ID = 'todays-digest'
/** Nobody opens the app at the same minute each morning; the evening still has the morning's digest. */
const LIFETIME = 18 * 3_600_000

/** A few fresh feed items, then something from the library, then from the shortlist. */
export function buildDigest(library: Library): void {
  const documents = library.liveDocuments().sort((a, b) => b.saved_at - a.saved_at)
  const isUnread = ({ readingPosition }: Document) => (readingPosition?.scrollDepth ?? 0) < 0.9
  const lastDigest = new Set(
    library.state.filteredViews?.[DIGEST_ID]?.sortRules?.[0]?.manualOverride,
  )
  /** Goes on where the last digest ended, so that all get their turn. */
  const takeNext = (candidates: Document[], count: number) => {
    const start = candidates.findLastIndex(({ id }) => lastDigest.has(id)) + 1
    return [...candidates.slice(start), ...candidates.slice(0, start)].slice(0, count)
  }
  const isShortlisted = ({ tags, triage_status }: Document) =>
    triage_status === 'shortlist' || (triage_status !== 'archive' && tags?.['shortlist'])
  const feed = documents
    .filter(({ triage_status, firstOpenedAt }) => triage_status === 'feed' && !firstOpenedAt)
    .slice(0, 5)
  const later = takeNext(
    documents.filter(
      (document) =>
        (document.triage_status === 'later' || document.triage_status === 'new') &&
        isUnread(document) &&
        !isShortlisted(document),
    ),
    4,
  )
  const shortlist = takeNext(
    documents.filter((document) => isShortlisted(document)),
    2,
  )

  library.change((draft) => {
    const views = draft.member('filteredViews') ?? {}
    views[DIGEST_ID] = {
      id: DIGEST_ID,
      name: 'Daily digest',
      description: '',
      query: 'feed:true OR in:later OR in:inbox OR in:shortlist',
      created: Date.now(),
      isUnpinned: true,
      sortRules: [
        {
          id: DIGEST_ID,
          key: 'saved_at',
          order: 'desc',
          manualOverride: [...feed, ...later, ...shortlist].map(({ id }) => id),
        },
      ],
      // Apps add up all values in here.
      extraData: {
        feedDocsLength: feed.length,
        laterDocsLength: later.length,
        shortlistDocsLength: shortlist.length,
      },
      expires_at: Date.now() + LIFETIME,
    }
    draft.putMember('filteredViews', views)
    draft.putMember('dailyDigestProgress', { currentIndex: 0, done: false })
  })
}

/** Once a day, for those who want one. */
export function renewDigest(library: Library): void {
  const { settings, filteredViews } = library.state
  const isWanted = (settings?.['digest'] as { enabled?: boolean } | undefined)?.enabled
  if (isWanted && (filteredViews?.[DIGEST_ID]?.expires_at ?? 0) < Date.now()) {
    buildDigest(library)
  }
}
