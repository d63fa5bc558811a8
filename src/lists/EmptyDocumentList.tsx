/*
 * Fills the space of a list that has no rows to show. While a lookup runs it draws a skeleton;
 * after that it explains the emptiness by what the route stands for: the feed, a library location,
 * or else a saved view or query. The route and its parameters decide this, not the caller, which
 * tells only whether a lookup is under way. The explanations share one centred layout,
 * `EmptyState`, and add links or a button as its children.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native'
import { Fragment, type ReactNode, useDeferredValue } from 'react'
import { StyleSheet, TouchableOpacity, useWindowDimensions, View } from 'react-native'
import { getCategoriesIconMap, isEmptyRssFolder } from '#/filters-compiler/viewConstants'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documents/documentAccessors'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import type { FilteredView } from '#/foundations/stateTypes'
import { getFirstEmojiFromString } from '#/foundations/text/emoji'
import { LoadingDocumentRowItem } from '#/lists/row/LoadingDocumentRowItem'
import { RowSeparator } from '#/lists/row/RowSeparator'
import { removeEmojiFromString } from '#/lists/row/removeEmojiFromString'
import { useSavedFilteredViewById } from '#/store/lists/libraryHooks'
import { openManageFeedsInFolderSubmenu } from '#/store/sheets'
import {
  ArchiveIcon,
  ArticleIcon,
  BookIcon,
  EmailIcon,
  FeedIcon,
  FolderIcon,
  InboxIcon,
  LaterIcon,
  PdfIcon,
  SettingsIcon,
  ShortlistIcon,
  TweetIcon,
  VideoIcon,
  ViewIcon,
} from '#/ui/icons/icons'
import { type DocumentListRouteParams, inTab } from '#/ui/routes'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/**
 * The indices serve as keys, which is enough because these rows are never reordered. Eleven rows
 * are parted by ten separators, as the first has none above it.
 */
const SKELETON_ROWS = Array.from({ length: 11 }, (_, index) => index)

/**
 * Both are optional: the feed has only an icon here, and deleted documents have neither.
 */
interface EmptyLocation {
  icon?: Drawing
  message?: string
}

/**
 * Being a full `Record`, it fails to type-check when a location is added without an entry. Its
 * keys also serve at run time to tell a location from other route names.
 */
const EMPTY_LOCATIONS: Record<DocumentLocation, EmptyLocation> = {
  [DocumentLocation.New]: {
    icon: InboxIcon,
    message: 'Inbox is where newly saved documents of all kinds will appear until triaged',
  },
  [DocumentLocation.Later]: {
    icon: LaterIcon,
    message: "Later is where documents you've chosen to read later will appear until archived",
  },
  [DocumentLocation.Shortlist]: {
    icon: ShortlistIcon,
    message: "Documents you've chosen to shortlist will appear here",
  },
  [DocumentLocation.Archive]: {
    icon: ArchiveIcon,
    message: "Archive is where documents you've chosen to set aside will appear",
  },
  [DocumentLocation.Feed]: { icon: FeedIcon },
  [DocumentLocation.Deleted]: {},
}

/**
 * Looked up by the query of a saved view. The query must equal a key exactly; a view that adds a
 * further condition to it gets the general view icon.
 */
const VIEW_ICONS: Record<string, Drawing | undefined> = getCategoriesIconMap<Drawing>({
  articlesIcon: ArticleIcon,
  emailsIcon: EmailIcon,
  pdfsIcon: PdfIcon,
  epubsIcon: BookIcon,
  tweetsIcon: TweetIcon,
  videosIcon: VideoIcon,
})

/** In place of the rows: how the list is being looked up, or why it has none. */
export function EmptyDocumentList({ isFetching }: { isFetching: boolean }) {
  const { name, params = {} } = useRoute<RouteProp<Record<string, DocumentListRouteParams>>>()
  const savedView = useSavedFilteredViewById(params.filteredViewId)
  // Drawing them must not hold up the rows.
  const isSkeletonDue = useDeferredValue(true, false)
  // `isSkeletonDue` is false in the first render, which therefore draws nothing, and turns true in
  // a render React does later at low priority. If the lookup has ended by then, the skeleton is
  // never seen.
  if (isFetching) {
    return (
      isSkeletonDue &&
      SKELETON_ROWS.map((index) => (
        <Fragment key={index}>
          {index > 0 ? <RowSeparator /> : null}
          <LoadingDocumentRowItem index={index} />
        </Fragment>
      ))
    )
  }
  // Tested before the location, so a route with this parameter gets the feed's text whatever its
  // name is.
  if (params.isFeedView) {
    return (
      <EmptyState
        icon={FeedIcon}
        title="Feed"
        message="Feed is where newly pushed items from subscriptions will appear"
      />
    )
  }
  // The cast checks nothing; the `in` test on the next line does. A `routeName` parameter goes
  // before the name of the route itself, and an empty one counts as missing.
  const location = (params.routeName || name) as DocumentLocation
  return location in EMPTY_LOCATIONS ? (
    <EmptyLocationState location={location} />
  ) : (
    <EmptyView view={savedView} />
  )
}

/**
 * The table supplies icon and message, and the title line is put together from "Library:" and the
 * friendly name. For deleted documents that line is the only text.
 */
function EmptyLocationState({ location }: { location: DocumentLocation }) {
  return (
    <EmptyState
      {...EMPTY_LOCATIONS[location]}
      title="Library:"
      place={getUIFriendlyNameForDocumentLocation(location)}
    >
      {location === DocumentLocation.Shortlist ? <WaysToShortlist /> : null}
    </EmptyState>
  )
}

function WaysToShortlist() {
  // Later is a screen within the Library tab, so its link has to name the tab, the list of tabs
  // and the screen. Feed is reached by its name alone.
  const navigation = useNavigation()
  return (
    <ThemedText secondary style={styles.message}>
      Find documents to shortlist in{' '}
      <ThemedText
        role="link"
        style={styles.link}
        onPress={() =>
          navigation.navigate(...inTab('Library', 'TabsList', { screen: DocumentLocation.Later }))
        }
      >
        Later
      </ThemedText>{' '}
      or{' '}
      <ThemedText role="link" style={styles.link} onPress={() => navigation.navigate('Feed')}>
        Feed
      </ThemedText>
    </ThemedText>
  )
}

/** Of a saved view, a feed folder or an unsaved query. */
function EmptyView({ view }: { view?: FilteredView }) {
  const { iconInteractive, textInteractive } = useTheme()
  const isEmptyFolder = isEmptyRssFolder(view)
  // A view named "📚 Books" has its emoji drawn large in place of the icon and taken out of the
  // title, so that it does not appear twice. An empty folder keeps the emoji but has a fixed
  // title.
  const emoji = getFirstEmojiFromString(view?.name ?? '')
  // The folder icon goes first, then the icon that belongs to the query, then the general one. An
  // unsaved query has no view to look up by.
  const icon = isEmptyFolder ? FolderIcon : (VIEW_ICONS[view?.query ?? ''] ?? ViewIcon)
  return (
    <EmptyState
      icon={icon}
      emoji={emoji}
      title={
        isEmptyFolder
          ? 'Folder empty'
          : removeEmojiFromString({ input: view?.name ?? '', emojiToRemove: emoji })
      }
      message={isEmptyFolder ? 'Add feed sources to this folder' : 'No documents found'}
    >
      {isEmptyFolder ? (
        <TouchableOpacity
          role="button"
          style={styles.button}
          onPress={() => void openManageFeedsInFolderSubmenu()}
        >
          <SvgIcon svg={SettingsIcon} color={iconInteractive} />
          <ThemedText style={[styles.buttonText, { color: textInteractive }]}>
            Manage feeds in folder
          </ThemedText>
        </TouchableOpacity>
      ) : null}
    </EmptyState>
  )
}

function EmptyState({
  icon,
  emoji,
  title,
  place,
  message,
  children,
}: {
  icon?: Drawing
  /** Drawn in place of the icon. */
  emoji?: string
  title: string
  /** Said after the title, less loudly. */
  place?: string
  message?: string
  /**
   * Comes last in the block, below the message.
   */
  children?: ReactNode
}) {
  const { iconFaint } = useTheme()
  // Follows the window when it is resized or turned. In a window 800 points high the block is 450
  // high, and its content is centred within that.
  const { height } = useWindowDimensions()
  return (
    <View style={[styles.block, { height: height - 350 }]}>
      <View style={styles.icon}>
        {emoji ? (
          <ThemedText style={styles.emoji}>{emoji}</ThemedText>
        ) : (
          <SvgIcon svg={icon} color={iconFaint} width={80} height={80} />
        )}
      </View>
      <ThemedText role="heading" style={styles.title}>
        {title}
        {place ? <ThemedText secondary style={styles.title}>{` ${place}`}</ThemedText> : null}
      </ThemedText>
      {message ? (
        <ThemedText secondary style={styles.message}>
          {message}
        </ThemedText>
      ) : null}
      {children}
    </View>
  )
}

/**
 * The `icon` box has the size of the drawn icon, 80 by 80, and the emoji's line of 72 fits in it,
 * so the title stands at the same height with either.
 */
const styles = StyleSheet.create({
  block: { paddingHorizontal: 28, alignItems: 'center', justifyContent: 'center' },
  icon: { width: 80, height: 80, alignItems: 'center', justifyContent: 'center' },
  emoji: { fontSize: 56, lineHeight: 72 },
  title: { fontSize: 20, fontWeight: '600', textAlign: 'center', marginTop: 12 },
  message: { fontSize: 15, lineHeight: 21, textAlign: 'center', marginTop: 8 },
  link: { textDecorationLine: 'underline', fontSize: 15 },
  button: { flexDirection: 'row', alignItems: 'center', gap: 8, marginTop: 24 },
  buttonText: { fontSize: 15, fontWeight: '500' },
})
