/*
 * Keeps the cmdPalette branch of the state in step with the sheet on screen. The openers lead to
 * openSheet, which first writes the palette's fields and then has setMobileSubmenuOpen enter the
 * sheet in openSubmenus. That list decides what useMobileSubmenuOpen reports, while subMenu holds
 * a sheet's name and may keep it after closing. makeOpener and makeReportOpener bind a sheet and
 * an event name, so most openers are constants that need no arguments.
 */
import { SubMenu } from '#/foundations/screenEnums'
import type { StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { FeedbackCategory, type FeedbackSubCategory } from '#/store/feedbackEnums'
import { globalState } from '#/store/state/globalState'
import type { CmdPaletteState } from '#/store/state/stateTree'
import { CancelStateUpdate, updateState } from '#/store/state/updateState'

/**
 * Which sheet is shown: one at a time. Opening a sheet takes the place of the one that is open, whose
 * own closing afterwards changes nothing.
 */

export async function setMobileSubmenuOpen(subMenu: SubMenu, isOpen: boolean): Promise<void> {
  // Opening and closing share this recipe. Closing looks only at openSubmenus and leaves subMenu
  // alone, so after Tags is closed subMenu still says Tags.
  await updateState(
    ({ cmdPalette }) => {
      if (isOpen) {
        cmdPalette.isOpen = true
        cmdPalette.subMenu = subMenu
        // Taking the last entry out before adding the new one keeps the list at one entry:
        // ['Tags'] becomes [] and then ['Theme']. On an empty list pop does nothing, and opening
        // the same sheet twice makes no duplicate.
        cmdPalette.openSubmenus.pop()
        cmdPalette.openSubmenus.push(subMenu)
        return
      }
      // A sheet that was replaced may report its closing late. With ['Theme'] in the list, closing
      // Tags stops here, and Theme stays open.
      if (!cmdPalette.openSubmenus.includes(subMenu)) {
        throw new CancelStateUpdate()
      }
      cmdPalette.openSubmenus = cmdPalette.openSubmenus.filter((it) => it !== subMenu)
      // Derived from what is left in the list, so the palette counts as closed only when no sheet
      // remains.
      cmdPalette.isOpen = cmdPalette.openSubmenus.length > 0
    },
    { eventName: 'cmd-palette-mobile-submenu-opened', userInteraction: 'unknown' },
  )
}

/** The designer of a highlight's picture is a sheet, too. */
export async function closeAllMobileSubmenus(): Promise<void> {
  await updateState(
    (state) => {
      const { cmdPalette } = state
      // Both have to be checked: the designer is not in openSubmenus, so with an empty list it may
      // still be open and need closing. Only when neither is open is the update cancelled.
      if (cmdPalette.openSubmenus.length === 0 && !state.glintcardModalOpen) {
        throw new CancelStateUpdate()
      }
      state.glintcardModalOpen = false
      cmdPalette.openSubmenus = []
      cmdPalette.isOpen = false
      cmdPalette.subMenu = SubMenu.None
    },
    { eventName: 'all-mobile-submenus-closed', userInteraction: 'unknown' },
  )
}

/** With false: closes whatever is open, when what was begun in a sheet is done. */
export async function setCmdPaletteOpen(
  isOpen: boolean,
  options: StateUpdateOptionsWithoutEventName,
): Promise<void> {
  // Asking for the state that already holds makes no update and no event. This also means that
  // passing false does not clear subMenu when the palette is closed already.
  if (globalState.getState().cmdPalette.isOpen === isOpen) {
    return
  }
  await updateState(
    ({ cmdPalette }) => {
      cmdPalette.isOpen = isOpen
      // Passing true sets just the flag: no sheet enters the list, so useMobileSubmenuOpen still
      // gives false. Passing false empties the list together with the flag, so that the two agree.
      if (!isOpen) {
        cmdPalette.subMenu = SubMenu.Normal
        cmdPalette.openSubmenus = []
      }
    },
    { ...options, eventName: 'cmd-palette-opened' },
  )
}

/** For sheets with tabs. */
export async function replaceCurrentMobileSubmenuOpen(from: SubMenu, to: SubMenu): Promise<void> {
  await updateState(
    ({ cmdPalette }) => {
      // Only an entry equal to from is swapped. With ['Tags'], going from Tags to DocNote gives
      // ['DocNote'], while going from HighlightTags leaves ['Tags']. isOpen and subMenu are not
      // touched.
      cmdPalette.openSubmenus = cmdPalette.openSubmenus.map((it) => (it === from ? to : it))
    },
    { eventName: 'cmd-palette-mobile-submenu-replaced', userInteraction: 'unknown' },
  )
}

/** Whether the sheet is shown; without a name: whether any is. */
export function useMobileSubmenuOpen(subMenu?: SubMenu): boolean {
  // Asks the list, not isOpen or subMenu, since subMenu can still name a sheet that has been
  // closed.
  return globalState(({ cmdPalette: { openSubmenus } }) =>
    subMenu ? openSubmenus.includes(subMenu) : openSubmenus.length > 0,
  )
}

/** The fields are in place before the sheet shows. */
async function openSheet(
  sheet: SubMenu,
  eventName: string,
  { userInteraction = 'unknown', ...fields }: Partial<CmdPaletteState> & OpenerOptions = {},
): Promise<void> {
  // userInteraction is taken out of the argument first, so it describes the event and is not
  // written into the palette.
  await updateState(
    ({ cmdPalette }) => {
      // Object.assign also copies keys whose value is undefined, which is how a caller clears a
      // field. A field that is not passed keeps the value an earlier sheet gave it.
      Object.assign(cmdPalette, { isOpen: true, subMenu: sheet, ...fields })
    },
    { eventName, userInteraction },
  )
  // Only this second update puts the sheet into openSubmenus, where useMobileSubmenuOpen looks.
  // With the two swapped, the sheet could render with the fields of the one before. Each update
  // carries its own event name, so an opening goes through updateState twice.
  await setMobileSubmenuOpen(sheet, true)
}

/**
 * What an opener made by makeOpener can be given besides its sheet and event name; openSheet
 * itself accepts palette fields as well.
 */
interface OpenerOptions {
  userInteraction?: string
}

/**
 * Nothing is opened when the constant is made; each call of the returned function runs openSheet
 * anew. It ignores arguments, so it can serve directly as a press handler.
 */
export function makeOpener(
  sheet: SubMenu,
  eventName: string,
  options?: OpenerOptions,
): () => Promise<void> {
  return () => openSheet(sheet, eventName, options)
}

// The reading screen and its document
export const openDocumentActionsSubMenu = makeOpener(
  SubMenu.DocumentActions,
  'cmd-palette-document-actions-sub-menu-opened',
)
export const openDocumentInboxActionsSubMenu = makeOpener(
  SubMenu.DocumentInboxActions,
  'cmd-palette-document-inbox-actions-sub-menu-opened',
)
export const openLinkActionsSubMenu = makeOpener(
  SubMenu.LinkActions,
  'cmd-palette-link-actions-sub-menu-opened',
)
/**
 * The one opener here that names its interaction; the others fall back to 'unknown' in openSheet.
 */
export const openImageActionsSheet = makeOpener(
  SubMenu.ImageActions,
  'cmd-palette-image-actions-opened',
  { userInteraction: 'tap' },
)
export const openSearchSubMenu = makeOpener(SubMenu.Search, 'cmd-palette-search-sub-menu-opened')
export const openStyleSettingsSubMenu = makeOpener(
  SubMenu.StyleSettings,
  'cmd-palette-style-settings-sub-menu-opened',
)
/**
 * No history of sheets is kept. Opened from the style settings, this one takes their place:
 * ['StyleSettings'] becomes ['ExtraStyleSettings'], and closing it leaves an empty list instead of
 * bringing the first one back.
 */
export const openExtraStyleSettingsSubMenu = makeOpener(
  SubMenu.ExtraStyleSettings,
  'cmd-palette-extra-style-settings-sub-menu-opened',
)
export const openFontSettingsSubMenu = makeOpener(
  SubMenu.FontSettings,
  'cmd-palette-font-settings-sub-menu-opened',
)
export const openEinkModeSubMenu = makeOpener(
  SubMenu.EinkMode,
  'cmd-palette-eink-mode-sub-menu-opened',
)
export const openTTSVoicesSubmenu = makeOpener(SubMenu.TtsVoices, 'cmd-tts-voices-sub-menu-opened')
export const openTTSRatesSubmenu = makeOpener(
  SubMenu.TtsSpeechRates,
  'cmd-tts-rates-sub-menu-opened',
)
export const openYouTubeCaptionsLanguageListSubmenu = makeOpener(
  SubMenu.YouTubeCaptionsLanguageList,
  'cmd-palette-youtube-captions-language-list-sub-menu-opened',
)

// Notes, tags, highlights and the assistant
export const openDocNoteSubMenu = makeOpener(
  SubMenu.DocNote,
  'cmd-palette-doc-note-sub-menu-opened',
)
export const openTagsSubMenu = makeOpener(SubMenu.Tags, 'cmd-palette-tags-sub-menu-opened')
export const openExportAllHighlightsActionsSheet = makeOpener(
  SubMenu.ExportAllHighlightActions,
  'cmd-palette-export-all-highlight-actions-opened',
)
/**
 * The prompts for a highlight, a document and an input are separate sheets with names of their
 * own, so opening one replaces another.
 */
export const openHighlightGptSubMenu = makeOpener(
  SubMenu.HighlightGptPrompt,
  'cmd-palette-gpt-prompt-sub-menu-opened',
)
export const openDocumentGptSubMenu = makeOpener(
  SubMenu.DocumentGptPrompt,
  'cmd-palette-document-gpt-prompt-sub-menu-opened',
)
export const openInputGptSubMenu = makeOpener(
  SubMenu.InputGptPrompt,
  'cmd-palette-input-gpt-prompt-sub-menu-opened',
)

// Lists, views, tags and feeds
export const openAllCommandsSubMenu = makeOpener(
  SubMenu.AllCommands,
  'cmd-palette-all-commands-sub-menu-opened',
)
export const openAddDocumentSheet = makeOpener(
  SubMenu.AddDocument,
  'cmd-palette-add-document-opened',
)
export const openBulkActionsSubMenu = makeOpener(
  SubMenu.BulkActions,
  'cmd-palette-view-bulk-actions-sub-menu-opened',
)
export const openSortListSubmenu = makeOpener(
  SubMenu.SortList,
  'cmd-palette-sortlist-sub-menu-opened',
)
export const openSortViewsSubmenu = makeOpener(
  SubMenu.SortViews,
  'cmd-palette-sort-views-sub-menu-opened',
)
export const openSortFeedsSubmenu = makeOpener(
  SubMenu.SortFeeds,
  'cmd-palette-sort-feeds-sub-menu-opened',
)
export const openSortTagsSubmenu = makeOpener(
  SubMenu.SortTags,
  'cmd-palette-sort-tags-sub-menu-opened',
)
/**
 * The sheet is called SelectSplitBy; that name is needed to close it or to ask whether it is
 * shown.
 */
export const openSplitBySubMenu = makeOpener(
  SubMenu.SelectSplitBy,
  'cmd-palette-view-split-by-sub-menu-opened',
)
/**
 * Opens FilterQuery, so a closing or a check has to use that name, not one derived from the
 * constant.
 */
export const openAddViewSubmenu = makeOpener(
  SubMenu.FilterQuery,
  'cmd-palette-add-view-sub-menu-opened',
)
export const openSaveViewSubmenu = makeOpener(
  SubMenu.SaveView,
  'cmd-palette-save-view-sub-menu-opened',
)
export const openEditViewSubMenu = makeOpener(
  SubMenu.EditView,
  'cmd-palette-edit-current-filtered-view-sub-menu-opened',
)
export const openEditQuerySubMenu = makeOpener(
  SubMenu.EditQuery,
  'cmd-palette-edit-query-sub-menu-opened',
)
export const openEditUnsavedQuerySubmenu = makeOpener(
  SubMenu.EditUnsavedQuery,
  'cmd-palette-edit-unsaved-query-sub-menu-opened',
)
export const openViewActionsSubmenu = makeOpener(
  SubMenu.ViewActions,
  'cmd-palette-view-actions-sub-menu-opened',
)
export const openTagActionsSubmenu = makeOpener(
  SubMenu.TagActions,
  'cmd-palette-tag-actions-sub-menu-opened',
)
export const openEditTagSubMenu = makeOpener(
  SubMenu.EditTag,
  'cmd-palette-edit-tag-sub-menu-opened',
)
export const openCreateViewFromTagSubMenu = makeOpener(
  SubMenu.CreateViewFromTag,
  'cmd-palette-create-view-from-tag-sub-menu-opened',
)
/**
 * No feed is passed along: openers of this kind carry at most an interaction, so what the sheet is
 * about has to be known from elsewhere.
 */
export const openFeedActionsSubmenu = makeOpener(
  SubMenu.FeedActions,
  'cmd-palette-feed-actions-sub-menu-opened',
)
export const openFeedsActionsSubmenu = makeOpener(
  SubMenu.FeedsActions,
  'cmd-palette-feeds-actions-sub-menu-opened',
)
export const openEditFeedSubMenu = makeOpener(
  SubMenu.EditFeed,
  'cmd-palette-edit-feed-sub-menu-opened',
)
export const openSubscribeToFeedSubmenu = makeOpener(
  SubMenu.SubscribeToFeed,
  'cmd-palette-subscribe-to-feed-sub-menu-opened',
)
export const openAddFeedActionsSubmenu = makeOpener(
  SubMenu.AddFeedActions,
  'cmd-palette-add-feed-actions-sub-menu-opened',
)
export const openAddFeedFolderSubmenu = makeOpener(
  SubMenu.AddFeedFolder,
  'cmd-palette-add-feed-folder-sub-menu-opened',
)
export const openManageFeedsInFolderSubmenu = makeOpener(
  SubMenu.ManageFeedsInFolder,
  'cmd-palette-manage-feeds-in-folder-sub-menu-opened',
)
export const openManageFoldersForFeedSubmenu = makeOpener(
  SubMenu.ManageFoldersForFeed,
  'cmd-palette-manage-folders-for-feed-sub-menu-opened',
)

// Settings, account and feedback
export const openThemeSubMenu = makeOpener(SubMenu.Theme, 'cmd-palette-theme-sub-menu-opened')
export const openSwipeActionsSubmenu = makeOpener(
  SubMenu.SwipeActions,
  'cmd-palette-swipe-actions-sub-menu-opened',
)
export const openLoginSheet = makeOpener(SubMenu.Login, 'cmd-palette-login-opened')
export const openSignupSheet = makeOpener(SubMenu.Signup, 'cmd-palette-login-opened')
export const openChangeEmailSheet = makeOpener(
  SubMenu.ChangeEmail,
  'cmd-palette-change-email-opened',
)
export const openResetPasswordSheet = makeOpener(
  SubMenu.ResetPassword,
  'cmd-palette-reset-password-opened',
)
export const openChangeImportEmailAddressSheet = makeOpener(
  SubMenu.ChangeImportEmailAddress,
  'cmd-palette-change-import-email-address',
)
export const openFeedbackSubMenu = makeOpener(
  SubMenu.Feedback,
  'cmd-palette-feedback-sub-menu-opened',
)
/**
 * Opens the BugReport sheet itself and writes no feedback fields, so a category from an earlier
 * report stays until a report opener sets a new one.
 */
export const openBugReportSubMenu = makeOpener(
  SubMenu.BugReport,
  'cmd-palette-bug-report-sub-menu-opened',
)
export const openFeatureRequestSubMenu = makeOpener(
  SubMenu.FeatureRequest,
  'cmd-palette-feature-request-sub-menu-opened',
)

/**
 * This constant and the two after it call makeReportOpener while the module loads, before its
 * place in the text is reached. That works because function declarations are hoisted; rewritten as
 * a const arrow function it would throw on import.
 */
export const openProductQuestionSubMenu = makeReportOpener(
  SubMenu.ProductQuestion,
  FeedbackCategory.Product,
  'cmd-palette-product-question-sub-menu-opened',
)
export const openAccountIssueSubMenu = makeReportOpener(
  SubMenu.AccountIssue,
  FeedbackCategory.Account,
  'cmd-palette-account-issue-sub-menu-opened',
)
export const openReportingSubMenu = makeReportOpener(
  SubMenu.ParseError,
  FeedbackCategory.Parsing,
  'cmd-palette-reporting-sub-menu-opened',
)

/**
 * Makes openers for reports that start with their category already chosen. Whatever the kind of
 * report, the entry in openSubmenus is FeedbackReport, so that is the sheet to close or to ask
 * about.
 */
function makeReportOpener(
  subMenu: SubMenu,
  feedbackCategory: FeedbackCategory,
  eventName: string,
): () => Promise<void> {
  // feedbackSubCategory is passed as undefined on purpose: leaving the key out would keep the
  // 'PDF' of an earlier bug report under the new category.
  return () =>
    openSheet(SubMenu.FeedbackReport, eventName, {
      subMenu,
      feedbackCategory,
      feedbackSubCategory: undefined,
    })
}

/**
 * For a report begun in another sheet, whose name is kept in subMenuParent. Without a sub-category
 * the parameter is undefined and is still written, so an earlier one is cleared.
 */
export function openFeedbackReportSubMenu(
  subMenuParent: SubMenu,
  feedbackCategory: FeedbackCategory,
  feedbackSubCategory?: FeedbackSubCategory,
): Promise<void> {
  return openSheet(SubMenu.FeedbackReport, 'cmd-palette-feedback-report-sub-menu-opened', {
    subMenuParent,
    feedbackCategory,
    feedbackSubCategory,
  })
}

/**
 * Without an argument the note of the highlight opens; another sheet, such as the highlight's
 * tags, has to be named.
 */
export function openHighlightSubMenu(subMenu: SubMenu = SubMenu.HighlightNote): Promise<void> {
  return openSheet(subMenu, 'cmd-palette-highlight-sub-menu-opened')
}

/** The tab of the note and tags sheet that was used last. */
export function openMobileLastAnnotationSubpanelOpened(): Promise<void> {
  // Read at the time of the call, so the latest choice counts. Anything but Tags, even a sheet
  // that belongs to neither tab, gives the document note.
  const isTags = globalState.getState().client.mobileLastAnnotationSubpanelOpened === SubMenu.Tags
  return openSheet(
    isTags ? SubMenu.Tags : SubMenu.DocNote,
    'cmd-palette-annotation-sub-menu-opened',
  )
}
