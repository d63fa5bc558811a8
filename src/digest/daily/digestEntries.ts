import type { FilteredView } from '#/foundations/stateTypes'

/** The entry of the card between the feed's documents and the library's. */
export const TITLE_CARD = 'daily-digest-later'

export type DailyDigestStep = 'start' | 'feed' | 'later' | 'end'

export class DailyDigestError extends Error {}

export interface DigestEntries {
  /** Document ids in page order, and at most one `TITLE_CARD`. */
  entries: string[]
  /** Where the title card stands; 0 without one. */
  laterDocStartIndex: number
  /** The place of each page, and of the end, in the digest as it was made: all devices store their progress by these. */
  places: number[]
}

/** @param goneIds Get no page. */
export function readDigestEntries(
  { sortRules, extraData }: FilteredView,
  goneIds: string[] = [],
): DigestEntries {
  const rule = sortRules?.[0]
  if (!rule) {
    throw new DailyDigestError('No sort rule found for daily digest filtered view')
  }
  const ids = rule.manualOverride
  if (!ids) {
    throw new DailyDigestError(
      'No manual override set in sort rules for daily digest filtered view',
    )
  }
  const feedLength = Math.min(Number(extraData?.['feedDocsLength']) || 0, ids.length)
  const all = feedLength ? [...ids.slice(0, feedLength), TITLE_CARD, ...ids.slice(feedLength)] : ids
  const left = all.filter((it) => !goneIds.includes(it))
  const entries = left[0] === TITLE_CARD ? left.slice(1) : left
  return {
    entries,
    laterDocStartIndex: Math.max(0, entries.indexOf(TITLE_CARD)),
    places: [...entries.map((it) => all.indexOf(it)), all.length],
  }
}

/** What the header says on a page. A digest without feed items has no steps. */
export function getStep(
  page: number,
  { entries: { length }, laterDocStartIndex: start }: DigestEntries,
): { step: DailyDigestStep; title: string; counter?: string } {
  if (start === 0 || page < 0 || page >= length) {
    return { step: start === 0 ? 'start' : 'end', title: 'Daily Digest' }
  }
  if (page < start) {
    return { step: 'feed', title: 'Review Feed', counter: `${page + 1} / ${start}` }
  }
  const counter = page > start ? `${page - start} / ${length - start - 1}` : undefined
  return { step: 'later', title: 'Revisit Later', counter }
}
