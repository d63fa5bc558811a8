// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { database } from '#/database/database'
import { MIN_TIMESTAMP } from '#/database/schemas/schemaFields'
import { startTestLibrary } from '#/documents/testLibrary'
import type { Document } from '#/foundations/documents/documentTypes'
import type { FilteredView } from '#/foundations/stateTypes'
import { DeleteSeenFeedButton } from '#/lists/feedListButtons'
import { shownAlerts } from '#/platform/alerts/index.node'
import { setListOnScreen } from '#/store/lists/focusedList'

// Unmounts the button of one case, or getByRole would find two in the next.
afterEach(cleanup)

/**
 * A list can carry its filter as a query or through a saved view; one case runs with each.
 */
const ofFeed = { filterQuery: 'rssSource:"mine"' }
const ofSavedFeed = { savedFilterView: { query: 'rss_source:"mine"' } as FilteredView }

// Each case gives the button pressed in the second alert, the ids left in the database and the
// filter of the list. Skip keeps the documents with notes, tags or a highlight. Delete all removes
// those too, and the highlight goes with its parent.
test.each([
  [
    'Skip',
    ['highlight', 'highlighted', 'late', 'noted', 'tagged', 'unseen again', 'saved'],
    ofFeed,
  ],
  ['Delete all', ['late', 'unseen again', 'saved'], ofSavedFeed],
])('deleting the seen items, then "%s", leaves %j', async (choice, expectedIds, list) => {
  const library = await startTestLibrary()
  // A feed document that counts as seen because it has a firstOpenedAt. Fields in rest win over
  // these defaults.
  const seen = (id: string, rest: Partial<Document> = {}) => ({
    id,
    category: 'rss' as const,
    triage_status: 'feed' as const,
    firstOpenedAt: 1,
    ...rest,
  })
  await library.addDocuments(
    seen('plain'),
    seen('noted', { notes: 'Mine' }),
    seen('tagged', { tags: { mine: { name: 'mine', created: MIN_TIMESTAMP } } }),
    seen('highlighted', { children: ['highlight'] }),
    { id: 'highlight', category: 'highlight', parent: 'highlighted' },
    { id: 'unseen again', category: 'rss', triage_status: 'feed' },
    seen('saved', { triage_status: 'later' }),
  )
  await setListOnScreen({
    listId: '',
    routeName: 'seen',
    isFeedView: true,
    isFilteredView: true,
    ...list,
    // As on the screen, where what is marked stays for a while.
    mangoQuery: {
      selector: { category: 'rss', 'localOnly.indexFields.showInSeenAfter': { $gte: 0 } },
    },
  })
  // The cases share this array, so the alerts of the one before are dropped.
  shownAlerts.length = 0
  // Alerts open after asynchronous work, so this waits for the expected title before it presses a
  // button.
  const answer = async (title: string, text: string) => {
    await vi.waitFor(() => expect(shownAlerts.at(-1)?.title).toBe(title))
    shownAlerts.at(-1)!.buttons.find((button) => button.text === text)!.onPress!()
  }

  render(<DeleteSeenFeedButton />)
  fireEvent.click(screen.getByRole('button'))
  await vi.waitFor(() => expect(shownAlerts).toHaveLength(1))
  // Seen as well, but added after the documents were taken for the first alert, so it has to
  // survive both choices.
  await library.addDocuments(seen('late'))
  await answer('Delete all seen items?', 'Delete all')
  await answer('Some documents have annotations', choice)
  // The toast tells that the deletion is through; before it the database could still hold
  // documents that are about to go.
  await vi.waitFor(() => expect(library.toasts.at(-1)).toMatch(/^\d Documents deleted/))
  expect(await database.collections.documents.findIds({ selector: {} })).toEqual(expectedIds)
})
