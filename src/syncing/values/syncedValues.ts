import { todaysDailyDigestId } from '#/filters-compiler/viewConstants'
import type { Document } from '#/foundations/documents/documentTypes'
import type { PersistentSettings, PersistentState } from '#/foundations/stateTypes'
import { entries, type Merge, queries, texts } from '#/syncing/values/merges'

/**
 * How each synced value travels between devices that change it without knowing of each other. Texts, numbers
 * and switches need no row: they travel by themselves, and the later one stays. A list or a record without
 * one doesn't compile: in pieces, two devices' changes make a third thing that nobody meant.
 */

export type Travel =
  /** Each member by itself, at every depth. A record that two devices make holds what both put into it. */
  | 'members'
  /** The same, but it is made and deleted as one. */
  | 'fields'
  | 'whole'
  /** Whole, and never apart from the other. */
  | { wholeWith: string }
  /** Whole, and only where the server's is not further, unless a person sets it. */
  | 'furthest'
  /** What was changed here is done to what the others have made of it. */
  | { merge: Merge }
  /** The same; its patches name entries by position, and `syncing/lists` finds them again. */
  | 'entries'
  /** Only as long as the server has the same there as the device had. */
  | { onlyFor: string }

/** The keys of lists and records. */
type Compound<T> = {
  [Key in keyof T & string]-?: NonNullable<T[Key]> extends object ? Key : never
}[keyof T & string]

type CompoundPath =
  | `/${Compound<PersistentState>}`
  | `/settings/${Compound<PersistentSettings>}`
  | `/documents/*/${Compound<Omit<Document, 'localOnly'>>}`

export const syncedValues = {
  '/documents/*/children': 'entries',
  '/documents/*/currentScrollPosition': 'whole',
  '/documents/*/enrichment_sources': 'members',
  '/documents/*/notes': { merge: texts },
  '/documents/*/overrides': 'members',
  '/documents/*/readingPosition': 'furthest',
  // It only grows, and only its length counts.
  '/documents/*/saved_at_history': 'members',
  '/documents/*/savedReadingPositions': 'members',
  '/documents/*/savedReadingPositions/*': 'whole',
  '/documents/*/source_specific_data': 'members',
  '/documents/*/source_specific_data/current_chunk_id': { wholeWith: '/documents/*/ttsPosition' },
  '/documents/*/source_specific_data/played_file': 'whole',
  '/documents/*/tags': 'members',
  '/documents/*/tags/*': 'whole',
  '/documents/*/ttsPosition': {
    wholeWith: '/documents/*/source_specific_data/current_chunk_id',
  },

  '/currentlyReadingId': { wholeWith: '/currentlyReadingListQuery' },
  '/currentlyReadingListQuery': { wholeWith: '/currentlyReadingId' },
  '/customKeyboardShortcuts': 'members',
  '/customKeyboardShortcuts/*': 'whole',
  '/dailyDigestProgress': { onlyFor: `/filteredViews/${todaysDailyDigestId}/expires_at` },
  '/deletedRssSuggestions': 'members',
  '/deletedRssSuggestions/*': { merge: entries() },
  '/emailSubscriptions': 'members',
  '/emailSubscriptions/*': 'whole',
  '/filteredViews': 'members',
  '/filteredViews/*': 'fields',
  '/filteredViews/*/query': { merge: queries },
  '/filteredViews/*/sortRules': 'whole',
  '/home': 'members',
  '/home/views': 'entries',
  '/integrations': 'members',
  '/jobs': 'members',
  '/jobs/*': 'fields',
  '/keyboardShortcutsBlackList': { merge: entries() },
  '/rssFeeds': 'members',
  '/rssFeeds/*': 'fields',
  '/rssFoldersAndItems': 'entries',

  '/settings': 'members',
  '/settings/createdPrompts': 'members',
  '/settings/createdPrompts/*': { merge: entries('position') },
  '/settings/digest': 'members',
  '/settings/documentLocations': 'whole',
  '/settings/extension': 'members',
  '/settings/mobile': 'members',
  '/settings/openai': 'members',
  '/settings/overriddenPrompts': 'members',
  '/settings/overriddenPrompts/*/*': 'whole',
  '/settings/overriddenPrompts2': 'members',
  '/settings/overriddenPrompts2/*/*': 'whole',
  '/settings/tts_v2': 'members',
  '/settings/web': 'members',
} satisfies Record<CompoundPath, Travel> & Record<string, Travel>
