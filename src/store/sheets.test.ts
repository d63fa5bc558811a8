/*
 * Drives the sheet functions against the real state tree and checks the palette's fields after
 * each sequence. The order of calls matters in these tests, since they are about what one sheet
 * leaves behind for the next: a late closing, a tab change, an old report category. Each test
 * begins with the default state and a stubbed event handler.
 */
import { beforeEach, expect, test } from 'vitest'
import { SubMenu } from '#/foundations/screenEnums'
import { setMobileLastAnnotationSubpanelOpened } from '#/store/settings/settings'
import {
  closeAllMobileSubmenus,
  openFeedbackReportSubMenu,
  openMobileLastAnnotationSubpanelOpened,
  openReportingSubMenu,
  openTagsSubMenu,
  replaceCurrentMobileSubmenuOpen,
  setCmdPaletteOpen,
  setMobileSubmenuOpen,
} from '#/store/sheets'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

/**
 * Reads the store anew at each call, so an assertion after an update sees the new palette.
 */
const getPalette = () => globalState.getState().cmdPalette

beforeEach(() => {
  resetGlobalState()
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
})

test('one sheet at a time, and the late closing of the replaced one changes nothing', async () => {
  await setMobileSubmenuOpen(SubMenu.Tags, true)
  await setMobileSubmenuOpen(SubMenu.Theme, true)
  // Tags was already replaced by Theme, so the list is ['Theme'] and this closing is cancelled.
  // Without that check it could mark the palette closed under the open sheet.
  await setMobileSubmenuOpen(SubMenu.Tags, false)
  expect(getPalette()).toEqual({ isOpen: true, subMenu: 'Theme', openSubmenus: ['Theme'] })
})

// The three ways end with the same empty list but different subMenu values: closing one sheet
// keeps its name, closing all sets None, and setCmdPaletteOpen sets Normal.
test.each([
  ['its own closing', () => setMobileSubmenuOpen(SubMenu.Tags, false), 'Tags'],
  ['closing all', closeAllMobileSubmenus, 'None'],
  ['the end of a flow', () => setCmdPaletteOpen(false, {}), 'Normal'],
])('%s leaves no sheet', async (_, close, subMenu) => {
  await openTagsSubMenu()
  await close()
  expect(getPalette()).toEqual({ isOpen: false, subMenu, openSubmenus: [] })
})

test('a tab takes the place of its neighbour only while that is shown', async () => {
  await openTagsSubMenu()
  // The list is ['Tags'], which has no HighlightTags to replace, so it stays as it is.
  await replaceCurrentMobileSubmenuOpen(SubMenu.HighlightTags, SubMenu.HighlightNote)
  expect(getPalette().openSubmenus).toEqual(['Tags'])
  await replaceCurrentMobileSubmenuOpen(SubMenu.Tags, SubMenu.DocNote)
  expect(getPalette().openSubmenus).toEqual(['DocNote'])
})

test('a new kind of report forgets the sub-category of the last one', async () => {
  await openFeedbackReportSubMenu(SubMenu.BugReport, 'BUG', 'PDF')
  expect(getPalette()).toMatchObject({ subMenuParent: 'BugReport', feedbackSubCategory: 'PDF' })
  await openReportingSubMenu()
  expect(getPalette()).toMatchObject({
    feedbackCategory: 'PARSING',
    openSubmenus: ['FeedbackReport'],
    subMenu: 'FeedbackReport',
  })
  // It would still be 'PDF' if the second opener left the field out instead of passing undefined.
  expect(getPalette().feedbackSubCategory).toBeUndefined()
})

// Theme is neither notes nor tags; it stands for any other stored value, which falls back to the
// document note.
test.each([
  [SubMenu.Tags, 'Tags'],
  [SubMenu.Theme, 'DocNote'],
])('after %s the note and tags sheet opens at %s', async (last, opened) => {
  await setMobileLastAnnotationSubpanelOpened(last)
  await openMobileLastAnnotationSubpanelOpened()
  expect(getPalette().openSubmenus).toEqual([opened])
})
