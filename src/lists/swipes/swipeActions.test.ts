/*
 * Runs swipe actions against a test library and checks what they do to documents, toasts, alerts
 * and the global state. The first tests need only the action table: which actions exist for a set
 * of locations, which list's swipes a row uses and how labels follow the document. The others
 * start from three inbox documents and call an action as a row would, with the document as shown
 * and the query of its list. Both arguments matter: the first tells what the user saw, the second
 * what stands above or below.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { MIN_TIMESTAMP } from '#/database/schemas/schemaFields'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { convertQueryToDatabaseQuery } from '#/filters-compiler/convertQueryToDatabaseQuery'
import type { DocListSwipeActionEnum } from '#/foundations/screenEnums'
import type { MangoQuery } from '#/foundations/stateTypes'
import {
  getSwipeActions,
  getSwipeDocList,
  resolveSwipeAction,
  type ShownDocument,
} from '#/lists/swipes/swipeActions'
import { shownAlerts } from '#/platform/alerts/index.node'
import { setFocusedDocumentListQuery } from '#/store/lists/focusedList'
import { globalState } from '#/store/state/globalState'

const WITH_INBOX = ['feed', 'new', 'later', 'archive']
const actions = getSwipeActions(WITH_INBOX)
/**
 * Leaving out listQuery stands for a row outside any list, such as a search result; an empty shown
 * document has neither tags nor an opening date.
 */
const swipe = (
  id: DocListSwipeActionEnum,
  documentId: string,
  listQuery?: MangoQuery,
  shown: ShownDocument = {},
) => actions[id]!.action(documentId, shown, listQuery)

test.each([
  [WITH_INBOX, 14, ['MoveToShortlist']],
  [['feed', 'later', 'shortlist', 'archive'], 13, ['MoveToInbox', 'ToggleShortlist']],
  [['feed', 'later', 'archive'], 12, ['MoveToShortlist', 'MoveToInbox', 'ToggleShortlist']],
])('with %j there are %i actions', (locations, count, missing) => {
  const available = getSwipeActions(locations)
  expect(Object.keys(available)).toHaveLength(count)
  expect(available).not.toHaveProperty(missing)
  // Object.keys follows the order of insertion, so this also fixes the place of AllActions at the
  // front.
  expect(Object.keys(available)[0]).toBe('AllActions')
})

// The seen tab divides only the feed in these cases; a row without a location counts as one of the
// inbox, which these locations include.
test.each([
  ['feed', true, 'feedSeen'],
  ['feed', false, 'feedNew'],
  ['archive', false, 'libraryArchive'],
  [undefined, false, 'libraryInbox'],
])('a row in %s (seen tab: %s) is swiped as in %s', (documentLocation, isSeenTab, list) => {
  const documentLocations = WITH_INBOX
  expect(getSwipeDocList({ documentLocation, isSeenTab, documentLocations })).toBe(list)
})

// The seen label depends on whether the document was opened, the shortlist label on its tag; each
// names the change, not the present state.
test('labels tell what a swipe would do to this very document', () => {
  const label = (id: DocListSwipeActionEnum, isOpened: boolean, hasShortlistTag: boolean) => {
    const { docListName, icon } = resolveSwipeAction(actions[id]!, isOpened, hasShortlistTag)
    return [docListName, icon]
  }
  expect(label('ToggleSeen', true, false)).toEqual(['Unseen', 'UnseenIcon'])
  expect(label('ToggleSeen', false, false)).toEqual(['Seen', 'SeenIcon'])
  expect(label('ToggleShortlist', false, true)).toEqual(['Unshortlist-tag', 'ShortListRemoveIcon'])
})

describe('a swipe', () => {
  let library: TestLibrary
  // Sorted by saving date with the newest first, which puts the documents in the order top,
  // middle, bottom.
  const inbox = convertQueryToDatabaseQuery({
    query: 'in:inbox',
    sortRules: [{ id: '1', key: 'saved_at', order: 'desc' }],
  }).mangoQuery!
  // Ids come back in this fixed order, not in the order of opening, so the expectations can
  // compare whole arrays.
  const getOpened = async () => {
    const documents = await Promise.all(['top', 'middle', 'bottom'].map(library.getDocument))
    return documents.flatMap((document) => (document?.firstOpenedAt ? document.id : []))
  }

  beforeEach(async () => {
    // The alerts are one array shared by all tests; it is emptied in place, since an import can't
    // be assigned anew.
    shownAlerts.length = 0
    library = await startTestLibrary()
    await library.addDocuments(
      { id: 'top', saved_at: 3 },
      { id: 'middle', saved_at: 2 },
      { id: 'bottom', saved_at: 1 },
    )
  })

  test('takes the shortlist tag away and moves to Later in one step for undo', async () => {
    const shortlist = { name: 'shortlist', created: MIN_TIMESTAMP }
    // Already in Later, so the swipe only removes the tag, yet the toast still tells of the move.
    // One press of its button brings the tag back.
    await library.addDocuments({ id: 'doc', triage_status: 'later', tags: { shortlist } })
    await swipe('ToggleShortlist', 'doc', undefined, { tags: { shortlist } })
    expect(await library.getDocument('doc')).toMatchObject({ triage_status: 'later', tags: {} })
    expect(library.toasts).toEqual(['Moved to Later'])

    await library.pressToastButton()
    expect((await library.getDocument('doc'))?.tags).toHaveProperty('shortlist')
  })

  test.each([
    ['MoveToArchive', ['Moved to Archive']],
    ['ToggleSeen', []],
    ['ToggleShortlist', ['Moved to Later']],
  ] as const)(
    'to %s that comes again before its row has changed does nothing',
    async (id, toasts) => {
      // Read once and passed to both swipes: the second still sees the state from before the
      // first, as a row does that hasn't been drawn again. A toggle that went by the stored
      // document would undo itself here.
      const shown = (await library.getDocument('top'))!
      await swipe(id as DocListSwipeActionEnum, 'top', inbox, shown)
      const changed = await library.getDocument('top')
      // Makes sure that the first swipe did something; otherwise the comparison after the second
      // would prove nothing.
      expect(changed).not.toEqual(shown)
      await swipe(id as DocListSwipeActionEnum, 'top', inbox, shown)
      expect(await library.getDocument('top')).toEqual(changed)
      expect(library.toasts).toEqual(toasts)
    },
  )

  // The swiped row itself stays unopened both times, and the second result includes what the first
  // swipe marked.
  test('marks what stands above or below in the list on screen', async () => {
    await swipe('MarkBelowAsSeen', 'middle', inbox)
    expect(await getOpened()).toEqual(['bottom'])
    await swipe('MarkAboveAsSeen', 'middle', inbox)
    expect(await getOpened()).toEqual(['top', 'bottom'])
  })

  test('on a row that has just left the list changes nothing', async () => {
    // Its date of 4 would put it above all three, so a place judged by date alone would mark every
    // one of them. The query doesn't hold it, hence nothing lies below it.
    await library.addDocuments({ id: 'archived', triage_status: 'archive', saved_at: 4 })
    await swipe('MarkBelowAsSeen', 'archived', inbox)
    expect(await getOpened()).toEqual([])
  })

  test('on a search result leaves the list visited before alone', async () => {
    // Sets a list that the actions could wrongly fall back on. Without a query of their own,
    // marking does nothing, while deleting rejects before any alert is shown.
    await setFocusedDocumentListQuery(inbox)
    await swipe('MarkAboveAsSeen', 'bottom')
    expect(await getOpened()).toEqual([])
    await expect(swipe('DeleteAbove', 'bottom')).rejects.toThrow('DeleteAbove has no documentQuery')
    expect(shownAlerts).toEqual([])
  })

  test('to all actions focuses the document and opens its sheet', async () => {
    await swipe('AllActions', 'top')
    expect(globalState.getState()).toMatchObject({
      focusedDocumentId: 'top',
      cmdPalette: { openSubmenus: ['DocumentInboxActions'] },
    })
  })

  test('to delete all above asks first, and takes nothing that came in meanwhile', async () => {
    await swipe('DeleteAbove', 'bottom', inbox)
    // Two documents stand above the bottom one. The alert is waited for, as it need not be there
    // once the action has settled.
    await vi.waitFor(() => expect(shownAlerts).toMatchObject([{ title: 'Delete 2 documents?' }]))
    // With a date of 9 it matches the query and would stand above the bottom row too. It survives
    // because the documents to delete were settled before the question was answered.
    await library.addDocuments({ id: 'late', saved_at: 9 })
    // The first button is the one that confirms. Its handler isn't awaited, so the toast serves as
    // the sign that the deletion is done.
    shownAlerts[0]!.buttons[0]!.onPress!()
    await vi.waitFor(() => expect(library.toasts).toEqual(['2 Documents deleted']))
    expect(await library.getDocument('late')).not.toBeNull()
  })
})
