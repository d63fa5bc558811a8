/** The keys that a condition of a filter query may name, by what they compare. */

export const stringKeys = [
  'id',
  'domain',
  'url',
  'category',
  'type',
  'saved_using',
  'savedUsing',
  'rss_source',
  'rssSource',
  'language',
  'author',
  'triage_status',
  'triageStatus',
  'location',
  'in',
  'title',
] as const
/**
 * A union of the literal names. It rests on `as const` above; without that it would be any string,
 * and records keyed by it would no longer have to be complete.
 */
export type StringKey = (typeof stringKeys)[number]

export const numberKeys = [
  'words',
  'minutes',
  'progress',
  'highlights',
  'saved_count',
  'savedCount',
] as const
export type NumberKey = (typeof numberKeys)[number]

export const arrayKeys = ['tag'] as const

/**
 * Keys are looked up by exact spelling, so the forms with underscores and with capitals each need
 * an entry.
 */
export const booleanKeys = [
  'feed',
  'opened',
  'open',
  'seen',
  'unseen',
  'has_highlights',
  'hasHighlights',
  'has_tags',
  'hasTags',
  'has_notes',
  'hasNotes',
  'has_note',
  'hasNote',
  'shared',
  'has',
  'started_reading',
  'startedReading',
  'trash',
  'epub_finished',
  'epubFinished',
] as const
export type BooleanKey = (typeof booleanKeys)[number]

/**
 * Values of these keys are already checked for the form of a date while the query is parsed.
 */
export const dateKeys = [
  'last_status',
  'lastStatus',
  'moved',
  'saved',
  'last_opened',
  'lastOpened',
  'published',
] as const
export type DateKey = (typeof dateKeys)[number]

/**
 * The parser refuses a key that is not in here, so a new key must join one of the lists above.
 */
export const allKeys = [
  ...stringKeys,
  ...numberKeys,
  ...arrayKeys,
  ...booleanKeys,
  ...dateKeys,
] as const

/** Narrows a typed key to one of a class. */
export const isKeyOf = <K extends string>(keys: readonly K[], key: string): key is K =>
  (keys as readonly string[]).includes(key)
