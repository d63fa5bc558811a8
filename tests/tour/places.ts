/*
 * Holds the table of places that the tour visits: where each starts from, the steps there, what
 * proves arrival, and the way back. takeTour follows `from` up to a kind of account, walks each
 * `way` down and looks for `shows`; on leaving it runs `back` and checks that `shows` is out of
 * reach. For EditFeed sheet the trail is sample account, Library screen, Feed screen,
 * ManageFeedSourcesInFeed screen, One feed, EditFeed sheet. Rows with the same `from` are visited
 * in table order, so moving a row changes the order of the tour.
 */
import type { Phone } from '../openAsPhone'
import { getWords } from '../pdf/pages'
import { pressInBars } from '../reading/byFinger'
import { getText } from '../reading/reader'
import { listPlaces, type Step } from './place'

/**
 * Four rows use this title: three reach the document's actions through actionsOf, and Article taps
 * it to open the text. byRole compares it exactly, so it has to be the whole accessible name of
 * the list row, capitals included; a shortened title would find nothing there. Every place whose
 * trail passes through Article depends on it as well, so a library without this document fails all
 * those rows.
 */
const ARTICLE = 'A Queue Is a Promise'

/**
 * Wanted where Back is only a part of the way back, because a `back` list replaces the single
 * press that leave makes by default. AuthWebView screen taps what says Back and then makes this
 * press, after which leave expects the Sign in of Login screen again. DailyReview screen makes
 * this press and then returns to the Account tab, which its way had left for Home.
 */
const back: Step = (phone) => phone.back()
/**
 * Takes the name first and the phone later: the table is built when the module loads, before there
 * is a phone, and takeTour replaces the phone whenever it starts anew. The result is a locator and
 * not a tap, so it can stand alone as `shows`, as in Account screen, or be handed to phone.tap.
 * `exact` makes a string match the whole name with its capitals; Playwright ignores it for a
 * regular expression, so /^Notebook/ also finds a tab whose name goes on after that word.
 */
const byRole = (role: 'tab' | 'heading' | 'article', name: string | RegExp) => (phone: Phone) =>
  phone.page.getByRole(role, { name, exact: true })
/**
 * Serves as a step in both directions. Home, Feed, Search and Account are entered from Library
 * screen by their tabs and give tab('Library') as `back`, so leave taps that tab instead of
 * pressing Back, and then looks for Library actions. Notebook uses it too, but only after Document
 * info has been pressed, so the order of its two steps matters.
 */
const tab = (name: string | RegExp) => (phone: Phone) => phone.tap(byRole('tab', name)(phone))
/**
 * Looks within what getText returns for the page, not in the page as a whole. Article, Article
 * with a picture and Video share one paragraph selector as `shows`, so it proves that a text is
 * open but not which one. That is enough because, before the next text is entered, either leave
 * has checked that the last one is out of reach or start has closed its browser context.
 */
const inText = (selector: string) => (phone: Phone) => getText(phone.page).locator(selector)
/** It may be many screens away. */
const tapInText = (selector: string) => async (phone: Phone) => {
  // evaluate throws when a locator matches several elements, and a text may hold many highlights,
  // pictures or links, hence `first`. The four rows that tap qv-highlight therefore all open the
  // same one, the first in the text. evaluate waits only for the element to be in the document,
  // not for it to be in view, so it works far below the screen too. Asking for the middle keeps
  // the element off the upper and lower edges where the text is long enough to scroll that far.
  const target = inText(selector)(phone).first()
  await target.evaluate((element) => element.scrollIntoView({ block: 'center' }))
  // A locator is looked up anew for each action, so the tap meets the element that is there after
  // the scroll, even if the text was drawn again in between.
  await phone.tap(target)
}
/**
 * Taps the last button inside the list row, so it relies on the order of the buttons there: one
 * added after it would be tapped instead. If a regular expression matched several rows, `last`
 * would take the last button of them all, so /^Eleven Hours/ has to fit one document only.
 * TrashView screen deletes that document by way of these actions, and HandleTrashItem sheet then
 * looks for the same title in the trash.
 */
const actionsOf = (title: string | RegExp) => (phone: Phone) =>
  phone.tap(byRole('article', title)(phone).getByRole('button').last())
/**
 * The rows that use this start from Article, Video or PDF, so a document is already open when it
 * runs. What the press opens is then tapped in the ordinary way: Search sheet presses Document
 * actions here, and its next step, a plain string, goes to phone.tap. Contents, Document info and
 * Notebook open a sidebar with it and are left by a tap beside that, at x 400 for Contents and at
 * x 12 for the other two, which lie on the opposite side.
 */
const inBars = (label: string) => (phone: Phone) => pressInBars(phone, label)
/** Back would close the document. */
const besideSidebar = (x: number) => (phone: Phone) => phone.finger.tap({ x, y: 430 })

/**
 * Every screen and sheet, with the way there. Places that are neither a route nor a sheet have a
 * plain name.
 */
export const PLACES = listPlaces({
  // Before the library
  'Login screen': { from: 'signed out', way: [], shows: 'Sign in', back: null },
  'Login sheet': { from: 'Login screen', way: ['Sign in'], shows: 'Welcome back!' },
  'Signup sheet': {
    from: 'Login screen',
    way: ['Sign up for free'],
    shows: 'Create an account to continue',
  },
  'AuthWebView screen': {
    from: 'Login screen',
    way: ['Sign in', 'Sign in with your email address'],
    // The password field lies in an iframe, and a locator of the page does not look into frames by
    // itself, so the way in goes through frameLocator. A function is needed here, since `shows`
    // takes no bare locator and the page is known only once the phone is open. On the way back the
    // same locator has to become unreachable, which shows that the form has gone and not merely
    // been covered by another screen's words.
    shows: (phone) => phone.page.frameLocator('iframe[src*="login"]').locator('[type=password]'),
    back: ['Back', back],
  },
  'Onboarding screen': {
    from: 'new account',
    way: [],
    shows: 'Import your existing content',
    back: null,
  },

  // The library
  'Library screen': { from: 'sample account', way: [], shows: 'Library actions', back: null },
  'AddDocument sheet': { from: 'Library screen', way: ['Add document'], shows: 'Upload a file' },
  'AllCommands sheet': { from: 'Library screen', way: ['Library actions'], shows: 'Manage tags' },
  'SortList sheet': {
    from: 'Library screen',
    way: ['Library actions', 'Sort documents'],
    shows: 'Date saved',
  },
  'BulkActions sheet': {
    from: 'Library screen',
    way: ['Library actions', 'Bulk actions'],
    shows: 'Delete all documents',
  },
  'DocumentInboxActions sheet': {
    from: 'Library screen',
    way: [actionsOf(ARTICLE)],
    shows: 'Send to Kindle',
  },
  'EditMetadata sheet': {
    from: 'Library screen',
    way: [actionsOf(ARTICLE), 'Edit metadata'],
    shows: 'Reading progress',
  },
  'EditLanguageSheet sheet': {
    from: 'Library screen',
    way: [actionsOf(ARTICLE), 'Edit metadata', 'English'],
    shows: 'Find language',
  },
  'Library drawer': { from: 'Library screen', way: ['Open menu'], shows: 'Types' },
  'TrashView screen': {
    from: 'Library screen',
    way: [actionsOf(/^Eleven Hours/), /^Delete/, 'Open menu', 'Trash'],
    shows: /^Empty/,
  },
  'HandleTrashItem sheet': {
    from: 'TrashView screen',
    way: [/^Eleven Hours/],
    shows: /^Restore/,
  },
  'ManageTags screen': {
    from: 'Library screen',
    way: ['Library actions', 'Manage tags'],
    shows: 'Sort tags',
  },
  'SortTags sheet': { from: 'ManageTags screen', way: ['Sort tags'], shows: 'Name' },
  'LibraryFilteredViewDocumentList screen': {
    from: 'ManageTags screen',
    way: ['cooking'],
    shows: 'Tag actions',
  },
  'TagActions sheet': {
    from: 'LibraryFilteredViewDocumentList screen',
    way: ['Tag actions'],
    shows: 'Remove tag',
  },
  'EditTag sheet': {
    from: 'LibraryFilteredViewDocumentList screen',
    way: ['Tag actions', 'Edit tag'],
    shows: 'Done',
  },
  'CreateViewFromTag sheet': {
    from: 'LibraryFilteredViewDocumentList screen',
    way: ['Tag actions', 'Create view from tag'],
    shows: 'Create view',
  },

  // Home
  'Home screen': {
    from: 'Library screen',
    way: [tab('Home')],
    shows: 'Configure Home',
    back: [tab('Library')],
  },
  'ConfigureHome sheet': { from: 'Home screen', way: ['Configure Home'], shows: 'Visible' },
  'HomeFilteredViewDocumentList screen': {
    from: 'Home screen',
    way: ['Books'],
    shows: 'View actions',
  },

  // The feed
  'Feed screen': {
    from: 'Library screen',
    way: [tab('Feed')],
    shows: 'Feed actions',
    back: [tab('Library')],
  },
  'FeedsActions sheet': { from: 'Feed screen', way: ['Feed actions'], shows: 'Manage feeds' },
  'AddFeedActions sheet': { from: 'Feed screen', way: ['Add feed'], shows: 'Add new folder' },
  'AddFeedFolder sheet': {
    from: 'Feed screen',
    way: ['Add feed', 'Add new folder'],
    shows: 'Enter the folder name',
  },
  'SubscribeToFeed sheet': {
    from: 'Feed screen',
    way: ['Add feed', 'Subscribe to RSS feed'],
    shows: 'Enter feed name or URL',
  },
  'Feed drawer': { from: 'Feed screen', way: ['Open menu'], shows: 'All feeds' },
  'FeedFilteredViewDocumentList screen': {
    from: 'Feed screen',
    way: ['Open menu', 'Science & kitchen'],
    shows: 'View actions',
  },
  'ManageFeedsInFolder sheet': {
    from: 'FeedFilteredViewDocumentList screen',
    way: ['Manage feeds'],
    shows: 'Manage feeds in this folder',
  },
  'ManageFeedSourcesInFeed screen': {
    from: 'Feed screen',
    way: ['Feed actions', 'Manage feeds'],
    shows: 'Sort feeds',
  },
  'SortFeeds sheet': { from: 'ManageFeedSourcesInFeed screen', way: ['Sort feeds'], shows: 'Name' },
  'One feed': {
    from: 'ManageFeedSourcesInFeed screen',
    way: ['Small Hours'],
    shows: 'Individual feed actions',
  },
  'FeedActions sheet': {
    from: 'One feed',
    way: ['Individual feed actions'],
    shows: 'Unsubscribe from feed',
  },
  'EditFeed sheet': {
    from: 'One feed',
    way: ['Individual feed actions', 'Edit feed name and description'],
    shows: 'Edit feed',
  },
  'ManageFoldersForFeed sheet': {
    from: 'One feed',
    way: ['Manage folders'],
    shows: 'Manage folders with feed',
  },

  // Search and views
  'Search screen': {
    from: 'Library screen',
    way: [tab('Search')],
    shows: 'Search your Library',
    back: [tab('Library')],
  },
  'DocumentSearchContainer screen': {
    from: 'Search screen',
    way: [(phone) => phone.type('Search your Library', 'queue')],
    shows: /Results for "queue"/,
    back: ['Cancel'],
  },
  'SortViews sheet': { from: 'Search screen', way: ['Sort views'], shows: 'Name' },
  'FilterQuery sheet': { from: 'Search screen', way: ['Filter by query'], shows: 'Show' },
  'Unsaved view': {
    from: 'Search screen',
    way: ['Filter by query', (phone) => phone.type(/tag:favorite/, 'tag:city'), 'Show'],
    shows: 'Edit query',
  },
  'EditUnsavedQuery sheet': { from: 'Unsaved view', way: ['Edit query'], shows: /tag:favorite/ },
  'SaveView sheet': { from: 'Unsaved view', way: ['Save'], shows: 'Save view' },
  'SearchFilteredViewDocumentList screen': {
    from: 'Search screen',
    way: [/Highlighted$/],
    shows: 'View actions',
  },
  'ViewActions sheet': {
    from: 'SearchFilteredViewDocumentList screen',
    way: ['View actions'],
    shows: 'Filtered view actions',
  },
  'EditView sheet': {
    from: 'SearchFilteredViewDocumentList screen',
    way: ['View actions', 'Edit name and description'],
    shows: 'Edit view',
  },
  'EditQuery sheet': {
    from: 'SearchFilteredViewDocumentList screen',
    way: ['View actions', 'Edit query'],
    shows: /tag:favorite/,
  },
  'SelectSplitBy sheet': {
    from: 'SearchFilteredViewDocumentList screen',
    way: ['View actions', 'Split view'],
    shows: 'Split filtered view',
  },

  // Reading
  Article: { from: 'Library screen', way: [ARTICLE], shows: inText('#document-text-content p') },
  'DocumentActions sheet': {
    from: 'Article',
    way: [inBars('Document actions')],
    shows: 'Find in document',
  },
  'Search sheet': {
    from: 'Article',
    way: [inBars('Document actions'), 'Find in document'],
    shows: 'Find on page...',
  },
  'ShareDocument sheet': {
    from: 'Article',
    way: [inBars('Document actions'), 'Share document'],
    shows: 'Share with annotations',
  },
  'DocNote sheet': { from: 'Article', way: [inBars('Notes and tags')], shows: /^Add a \w+ note/ },
  'Tags sheet': {
    from: 'Article',
    way: [inBars('Notes and tags'), 'Tags'],
    shows: /^Filter \w* ?tags/,
  },
  'HighlightNote sheet': {
    from: 'Article',
    way: [tapInText('qv-highlight'), 'Note'],
    shows: 'Add a highlight note...',
  },
  'HighlightTags sheet': {
    from: 'Article',
    way: [tapInText('qv-highlight'), 'Tags'],
    shows: 'Filter highlight tags',
  },
  Contents: {
    from: 'Article',
    way: [inBars('Table of contents')],
    shows: /^What you said when/,
    back: [besideSidebar(400)],
  },
  'Document info': {
    from: 'Article',
    way: [inBars('Document info')],
    shows: 'Document Tags',
    back: [besideSidebar(12)],
  },
  'FilteredViewDocumentListModal screen': {
    from: 'Article',
    way: [inBars('Document info'), 'software'],
    shows: 'Tag actions',
  },
  Notebook: {
    from: 'Article',
    way: [inBars('Document info'), tab(/^Notebook/)],
    back: [besideSidebar(12)],
    shows: /^Export/,
  },
  'NotebookHighlightActions sheet': {
    from: 'Notebook',
    way: ['Highlight actions'],
    shows: 'Note and tags',
  },
  'ExportAllHighlightActions sheet': {
    from: 'Notebook',
    way: [/^Export/],
    shows: 'Share highlights as .md',
  },
  'Article with a picture': {
    from: 'Library screen',
    way: [/^How Maps Learned/],
    shows: inText('#document-text-content p'),
  },
  'Picture viewer': {
    from: 'Article with a picture',
    way: [tapInText('#document-text-content img')],
    shows: 'Image actions',
  },
  'ImageActions sheet': { from: 'Picture viewer', way: ['Image actions'], shows: 'Save to Photos' },
  'LinkActions sheet': {
    from: 'Article with a picture',
    way: [tapInText('#document-text-content a[href^=http]')],
    shows: 'Share',
  },

  // Videos and PDFs
  Video: {
    from: 'Library screen',
    way: [/^How a Mechanical Clock/],
    shows: inText('#document-text-content p'),
  },
  'YouTubeCaptionsLanguageList sheet': {
    from: 'Video',
    way: [inBars('Document actions'), 'Captions language'],
    shows: 'Portuguese (Brazil)',
  },
  PDF: {
    from: 'Library screen',
    way: [/^How Quiet Is a Library/],
    // One word from the document stands for the whole: here the words come from getWords and not
    // from the paragraphs that inText finds for the other texts. The word is looked for twice or
    // more, because leaving Thumbnails of a PDF ends with a check that its `from` shows again. A
    // replacement therefore has to be in sight both when the PDF opens and when the thumbnails
    // have closed.
    shows: (phone) => getWords(phone, 'Nandakumar'),
  },
  'Thumbnails of a PDF': {
    from: 'PDF',
    way: [inBars('Table of contents'), 'Thumbnails'],
    shows: 'Page 2',
  },

  // Listening
  'Player bar': {
    from: 'Article',
    way: [inBars('Listen'), 'Pause'],
    shows: 'Playback rate',
    back: ['Stop listening'],
  },
  'TtsVoices sheet': { from: 'Player bar', way: ['Voice'], shows: 'Michael' },
  'TtsSpeechRates sheet': { from: 'Player bar', way: ['Playback rate'], shows: '1.15' },

  // The assistant, and pictures of highlights
  'HighlightGptPrompt sheet': {
    from: 'Article',
    way: [tapInText('qv-highlight'), 'Invoke Whisperkind'],
    shows: /Explain passage/,
  },
  'DocumentGptPrompt sheet': {
    from: 'Article',
    way: [inBars('Document actions'), 'Whisperkind'],
    shows: /Draft newsletter blurb/,
  },
  'InputGptPrompt sheet': {
    from: 'Article',
    way: [inBars('Document actions'), 'Whisperkind', /Ask a question/],
    shows: 'What would you like to know?',
  },
  'Highlight as a picture': {
    from: 'Article',
    way: [tapInText('qv-highlight'), 'More actions', 'Share as image'],
    shows: 'Classic',
  },

  // The digest
  'DailyDigest screen': {
    from: 'Home screen',
    way: ['Daily Digest'],
    shows: 'Exit',
  },
  'FeedDigest screen': { from: 'Feed screen', way: ['Open as digest'], shows: 'Save to Later' },
  'DiscoverMarlowickItems screen': {
    from: 'Library screen',
    way: ['Add document', 'Discover new documents'],
    shows: 'Add article to Ombrel',
  },
  'DailyReview screen': {
    from: 'Staff settings',
    way: ['Show daily review on home', tab('Home'), 'Daily review'],
    // The review is a page in a frame, so its text is sought there and not in the app around it.
    // Getting there takes a setting from Staff settings, then the Home tab, then the entry on
    // Home, in that order. The trail is staff account, Staff settings, DailyReview screen: it
    // passes through none of the parts toured separately, although Account is the tab it begins
    // on, so tour.test.ts visits it.
    shows: (phone) => phone.page.frameLocator('iframe[src*="review"]').getByText('Done'),
    back: [back, tab('Account')],
  },

  // Settings
  'Account screen': {
    from: 'Library screen',
    way: [tab('Account')],
    shows: byRole('heading', 'Settings'),
    back: [tab('Library')],
  },
  'StyleSettings sheet': {
    from: 'Article',
    way: [inBars('Document actions'), 'Appearance'],
    shows: 'Customize appearance',
  },
  'FontSettings sheet': {
    from: 'Article',
    way: [inBars('Document actions'), 'Appearance', 'Typeface'],
    shows: 'Piazzolla',
  },
  'ExtraStyleSettings sheet': {
    from: 'Article',
    way: [inBars('Document actions'), 'Appearance', 'More style options'],
    shows: 'Justify text',
  },
  'EinkMode sheet': {
    from: 'Article',
    way: [inBars('Document actions'), 'Appearance', 'E-ink mode'],
    shows: 'Reduce motion',
  },
  'Theme sheet': {
    from: 'Library screen',
    way: ['Library actions', 'Change theme'],
    shows: 'Customize theme',
  },
  'Feedback sheet': {
    from: 'Library screen',
    way: ['Library actions', 'Support and feedback'],
    shows: 'Product question',
  },
  'BugReport sheet': {
    from: 'Library screen',
    way: ['Library actions', 'Support and feedback', 'Bug report'],
    shows: 'Tagging',
  },
  'FeatureRequest sheet': {
    from: 'Library screen',
    way: ['Library actions', 'Support and feedback', 'Feature suggestion'],
    shows: 'Tagging',
  },
  'FeedbackReport sheet': {
    from: 'Library screen',
    way: ['Library actions', 'Support and feedback', 'Product question'],
    shows: 'Describe your product question',
  },
  'UserProfile screen': { from: 'Account screen', way: [/@ombrel\.example$/], shows: 'Logout' },
  'ChangeEmail sheet': { from: 'UserProfile screen', way: ['Email'], shows: 'Re-enter email' },
  'ResetPassword sheet': {
    from: 'UserProfile screen',
    way: ['Password'],
    shows: 'Send password reset email',
  },
  'ExportData screen': {
    from: 'UserProfile screen',
    way: ['Export account data'],
    shows: 'Export account content',
  },
  'DeleteAccount screen': {
    from: 'UserProfile screen',
    way: ['Delete my account'],
    shows: 'Manage account',
  },
  'Integrations screen': { from: 'Account screen', way: ['Integrations'], shows: 'Instapaper' },
  'Integration screen': {
    from: 'Integrations screen',
    way: ['Pocket'],
    shows: 'Connect to Pocket',
  },
  'ImportViaEmail screen': {
    from: 'Account screen',
    way: ['Email'],
    shows: 'Feed forwarding address',
  },
  'ChangeImportEmailAddress sheet': {
    from: 'ImportViaEmail screen',
    way: ['Personalize email addresses'],
    shows: 'Personalize emails',
  },
  'EinkModeConfig screen': { from: 'Account screen', way: ['E-ink mode'], shows: 'Reduce motion' },
  'PagedScrollingDefaultsConfig screen': {
    from: 'Account screen',
    way: ['Paged scrolling defaults'],
    shows: 'DEFAULT TO PAGED SCROLLING',
  },
  'LongFormUIDefaultsConfig screen': {
    from: 'Account screen',
    way: ['Long-form defaults'],
    shows: /^Choose which content types/,
  },
  'DefaultViewConfig screen': {
    from: 'Account screen',
    way: ['Default view'],
    shows: 'Currently reading',
  },
  'AutoAdvanceConfig screen': {
    from: 'Account screen',
    way: ['Auto-advance'],
    shows: /^Move to the next document/,
  },
  'LibraryLocationsConfig screen': {
    from: 'Account screen',
    way: ['Library configuration'],
    shows: 'Choose your desired workflow',
  },
  'SwipeActionsConfig screen': {
    from: 'Account screen',
    way: ['Customize swipes'],
    shows: 'LIBRARY → INBOX',
  },
  'SwipeActions sheet': {
    from: 'SwipeActionsConfig screen',
    way: [/^Long swipe to the right/],
    shows: 'Select long left swipe',
  },
  'HeadphoneGesturesConfig screen': {
    from: 'Account screen',
    way: ['Headphone gestures'],
    shows: /^On most headphones/,
  },
  'DebugSettings screen': { from: 'Account screen', way: ['Debugging'], shows: 'Get device info' },
  'Staff settings': {
    from: 'staff account',
    way: [tab('Account')],
    shows: 'Developer options',
    back: null,
  },
  'ImpersonateUser screen': {
    from: 'Staff settings',
    way: ['Impersonate user'],
    shows: 'Impersonated user email address',
  },
  'DeveloperSettings screen': {
    from: 'Staff settings',
    way: ['Developer options'],
    shows: 'Throttle CPU',
  },
  'DatabaseQueryOptimizer screen': {
    from: 'DeveloperSettings screen',
    way: ['Database Query Optimizer'],
    shows: /^Documents: /,
  },
  'DatabaseExplorer screen': {
    from: 'DeveloperSettings screen',
    way: ['Database Query Explorer'],
    shows: 'Run query',
  },
})
