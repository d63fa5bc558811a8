import { uniq, uniqBy } from 'lodash-es'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'

const DIGEST_ID = 'todays-digest'
const HOUR_MS = 3_600_000
const DAY_MS = 24 * HOUR_MS
/** Who still reads then has yesterday's digest. */
const FIRST_HOUR = 4

/**
 * A day begins at night, where the person is: `offset` is what their clock is behind UTC, in minutes. What is made in
 * the hour before is the new day's already.
 */
function getNextDay(offset: number): number {
  const start = FIRST_HOUR * HOUR_MS + offset * 60_000
  return Math.floor((Date.now() + HOUR_MS - start) / DAY_MS + 1) * DAY_MS + start
}

/** A few fresh feed items, then something from the library, then from the shortlist. */
export function buildDigest(library: Library, offset = 0): void {
  const everything = library.allDocuments().sort((a, b) => b.saved_at - a.saved_at)
  const isLive = (it: Document) => it.deleted_at === undefined
  const {
    created = 0,
    expires_at: lastEnd = 0,
    sortRules,
    extraData,
  } = library.state.filteredViews?.[DIGEST_ID] ?? {}
  const lastDigest = sortRules?.[0]?.manualOverride ?? []
  const lastShortlist = lastDigest.length - Number(extraData?.['shortlistDocsLength'] ?? 0)
  /**
   * Half of them new, then on from where the last digest ended, so that all get their turn. What stood there counts
   * also when it has been archived or deleted since.
   */
  const takeNext = (isWanted: (it: Document) => unknown, count: number, lastTaken: string[]) => {
    const choose = (documents: Document[]) => documents.filter((it) => isLive(it) && isWanted(it))
    const end = everything.findIndex(({ id }) => id === lastTaken.at(-1))
    const all = choose(everything)
    const fresh = all.filter((it) => it.saved_at > created).slice(0, count / 2)
    return uniq([...fresh, ...choose(everything.slice(end + 1)), ...all]).slice(0, count)
  }
  const isUnread = ({ readingPosition }: Document) => (readingPosition?.scrollDepth ?? 0) < 0.9
  const isShortlisted = ({ tags, triage_status }: Document) =>
    triage_status === 'shortlist' || (triage_status !== 'archive' && tags?.['shortlist'])
  // Two feeds of one paper bring the same story.
  const seen = new Set(everything.filter((it) => it.firstOpenedAt).map(({ url }) => url))
  const unseen = everything.filter(
    (it) =>
      isLive(it) &&
      it.triage_status === 'feed' &&
      !it.firstOpenedAt &&
      !(it.url && seen.has(it.url)),
  )
  const feed = uniqBy(unseen, ({ id, url }) => url || id).slice(0, 5)
  const later = takeNext(
    (document) =>
      (document.triage_status === 'later' || document.triage_status === 'new') &&
      isUnread(document) &&
      !isShortlisted(document),
    4,
    lastDigest.slice(Number(extraData?.['feedDocsLength'] ?? 0), lastShortlist),
  )
  const shortlist = takeNext(
    // Posts may have the tag, too.
    (document) => isShortlisted(document) && !feed.includes(document),
    2,
    lastDigest.slice(lastShortlist),
  )

  const end = getNextDay(offset)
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
      // By it, apps tell one digest's progress from another's, also where a day has two.
      expires_at: lastEnd >= end && lastEnd < end + HOUR_MS ? lastEnd + 1 : end,
    }
    draft.putMember('filteredViews', views)
    draft.putMember('dailyDigestProgress', { currentIndex: 0, done: false })
  })
}

/** Once a day, for those who want one. */
export function isDigestDue({ state: { settings, filteredViews } }: Library): boolean {
  const isWanted = (settings?.['digest'] as { enabled?: boolean } | undefined)?.enabled
  return Boolean(isWanted) && (filteredViews?.[DIGEST_ID]?.expires_at ?? 0) < Date.now()
}
