/*
 * Builds the app's icon components from SVG path data: the first list given to `drawing` is
 * stroked, the optional second one is filled. Pieces such as DISC and STAR are shared, so a change
 * to one shows in each icon that uses it. The calls run while the module loads, so a piece or an
 * aliased icon must stand above its first use. The strings of a list are joined without a
 * separator, which is why each starts with a capital M; a small m would count from where the piece
 * before it ended.
 */
import { box, circle, drawing } from '#/ui/icons/drawing'

/**
 * The app's icons, drawn on a grid of 24 with one stroke. Several lists and sheets share an icon, so
 * most are named after what they show or do, not after where they stand.
 */

const DISC = circle(12, 12, 8.25)
/**
 * Number pairs after an M with no letter between them are straight lines, so these are ten corners
 * joined in turn, and z closes the last edge.
 */
const STAR = 'M12 3.8 14.5 9.3 20.4 10 16.1 14.1 17.2 20 12 17.1 6.8 20 7.9 14.1 3.6 10 9.5 9.3z'
/**
 * Runs from 5 to 19 across and from 3.5 to 20.5 down, which centres it on 12 both ways.
 */
const PAGE = box(5, 3.5, 14, 17, 2.5)
/**
 * The outline stops at (18.5, 8.5), and its z draws the slanted cut back to (13.5, 3.5). The
 * second path is the flap and joins the same two points, so both have to move together.
 */
const FOLDED_PAGE = [
  'M13.5 3.5h-6a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2h9a2 2 0 0 0 2-2v-10z',
  'M13.5 3.5v3a2 2 0 0 0 2 2h3',
]
/**
 * The arrows at the left keep to 3 to 9 across, and the marks at the right to 12.5 to 20.5, so
 * they can be paired freely without touching.
 */
const UP_AT_LEFT = 'M6 18.5v-13M3 8.5l3-3 3 3'
const DOWN_AT_LEFT = 'M6 5.5v13M3 15.5l3 3 3-3'
const CHECK_AT_RIGHT = 'M12.5 12.3l2.8 2.8 5.2-6'
const RING_AT_RIGHT = circle(16.5, 12, 4)
const ROUND_BACK = 'M5.2 9.4a7.5 7.5 0 1 1-.7 3.6M4.8 4.6v4.8h4.8'
/**
 * ROUND_BACK mirrored: an x becomes 24 - x, as 5.2 becomes 18.8, and the sweep flag of the arc
 * turns from 1 to 0.
 */
const ROUND_FORWARD = 'M18.8 9.4a7.5 7.5 0 1 0 .7 3.6M19.2 4.6v4.8h-4.8'
/**
 * Starts and ends at height 13.5, where the slanted sides of the InboxIcon outline meet its
 * straight ones.
 */
const TRAY = 'M4 13.5h4.3l1.2 2.2h5l1.2-2.2H20'
/**
 * The lines break off at the rims of the knobs, which are not filled and would show a line behind
 * them. The upper knob covers 15 - 2.5 to 15 + 2.5, so its line pauses from 12.5 to 17.5.
 */
const SLIDERS = [
  'M4 7.5h8.5M17.5 7.5H20M4 16.5h2.5M11.5 16.5H20',
  circle(15, 7.5, 2.5),
  circle(9, 16.5, 2.5),
]

// Tabs and places
export const HomeIcon = drawing([
  'M4 10.6 10.8 5a1.9 1.9 0 0 1 2.4 0l6.8 5.6V18a2 2 0 0 1-2 2h-3.2v-4.6a1.4 1.4 0 0 0-1.4-1.4h-2.8a1.4 1.4 0 0 0-1.4 1.4V20H6a2 2 0 0 1-2-2z',
])
/**
 * The two upright books share the edge at 7.5, the first one's 3.5 plus its width of 4.
 */
export const LibraryIcon = drawing([
  box(3.5, 4.5, 4, 15, 1),
  box(7.5, 4.5, 4, 15, 1),
  'M13.9 7.1l2.2-.6a1 1 0 0 1 1.2.7l2.9 10.6a1 1 0 0 1-.7 1.2l-2.2.6a1 1 0 0 1-1.2-.7L13.2 8.3a1 1 0 0 1 .7-1.2z',
])
/**
 * Both arcs are quarter circles round (5, 19), with radii 7.8 and 14; a new radius needs a new
 * start and end point too.
 */
export const FeedIcon = drawing(
  ['M5 11.2a7.8 7.8 0 0 1 7.8 7.8', 'M5 5a14 14 0 0 1 14 14'],
  [circle(6.3, 17.7, 1.7)],
)
export const SearchIcon = drawing([circle(11, 11, 6.5), 'M15.8 15.8 20 20'])
export const AccountIcon = drawing([
  circle(12, 8.3, 3.8),
  'M4.9 19.7c1-3.3 3.7-4.9 7.1-4.9s6.1 1.6 7.1 4.9',
])
export const InboxIcon = drawing([
  'M4 13.5 6.3 6.6a2 2 0 0 1 1.9-1.4h7.6a2 2 0 0 1 1.9 1.4L20 13.5V17a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2z',
  TRAY,
])
export const LaterIcon = drawing([DISC, 'M12 7.5V12l3.2 2'])
export const ShortlistIcon = drawing([STAR])
/**
 * The body is left open at the top, because the lower edge of the lid at 5 + 4 = 9 closes it.
 */
export const ArchiveIcon = drawing([
  box(3.5, 5, 17, 4, 1.2),
  'M5 9v8.5A1.5 1.5 0 0 0 6.5 19h11a1.5 1.5 0 0 0 1.5-1.5V9',
  'M10 12.8h4',
])
export const TrashIcon = drawing([
  'M4.8 7h14.4M10 11v5M14 11v5',
  'M6.5 7l.7 11.1A2 2 0 0 0 9.2 20h5.6a2 2 0 0 0 2-1.9L17.5 7',
  'M9 7V5.5A1.5 1.5 0 0 1 10.5 4h3A1.5 1.5 0 0 1 15 5.5V7',
])
export const FolderIcon = drawing([
  'M3.5 8V6.5A1.5 1.5 0 0 1 5 5h4a2 2 0 0 1 1.5.7L11.8 7.2H19a1.5 1.5 0 0 1 1.5 1.5v8.8A1.5 1.5 0 0 1 19 19H5a1.5 1.5 0 0 1-1.5-1.5z',
])
/** A saved view: a stack of documents. */
export const ViewIcon = drawing([
  'M12 4.2 3.8 8.4 12 12.6l8.2-4.2z',
  'M3.8 12.2 12 16.4l8.2-4.2',
  'M3.8 16 12 20.2l8.2-4.2',
])
export const TagIcon = drawing(
  [
    'M4 5.5v5.6a2 2 0 0 0 .6 1.4l6.9 6.9a2 2 0 0 0 2.8 0l5.1-5.1a2 2 0 0 0 0-2.8l-6.9-6.9A2 2 0 0 0 11.1 4H5.5A1.5 1.5 0 0 0 4 5.5z',
  ],
  [circle(8.3, 8.3, 1.25)],
)
/**
 * The circle is a hole here: it lies in the same filled path as the outline, and the even-odd rule
 * leaves the overlap empty. The outline is a little larger than that of TagIcon, since no stroke
 * adds to its edge.
 */
export const TagFilledIcon = drawing(
  [],
  [
    'M3.2 5.5A2.3 2.3 0 0 1 5.5 3.2h5.6a2.8 2.8 0 0 1 2 .8l6.9 6.9a2.8 2.8 0 0 1 0 4L14.9 20a2.8 2.8 0 0 1-4 0L4 13.1a2.8 2.8 0 0 1-.8-2z',
    circle(8.3, 8.3, 1.5),
  ],
)

// Kinds of documents
export const ArticleIcon = drawing([PAGE, 'M8.5 8.2h7M8.5 12h7M8.5 15.8h4'])
export const EmailIcon = drawing([
  box(3.5, 5.5, 17, 13, 2.5),
  'M4.5 7.5l6.3 4.7a2 2 0 0 0 2.4 0l6.3-4.7',
])
export const BookIcon = drawing([
  'M12 7C10.4 5.6 8.1 5 5 5a1 1 0 0 0-1 1v11a1 1 0 0 0 1 1c3.1 0 5.4.6 7 2 1.6-1.4 3.9-2 7-2a1 1 0 0 0 1-1V6a1 1 0 0 0-1-1c-3.1 0-5.4.6-7 2z',
  'M12 7v13',
])
/**
 * FOLDED_PAGE is a list and has to be spread. The last path draws the letter P as lines, so it
 * depends on no font.
 */
export const PdfIcon = drawing([...FOLDED_PAGE, 'M10 17.2v-5.4h2.1a1.7 1.7 0 0 1 0 3.4H10'])
export const TweetIcon = drawing([
  'M6 4.8h12A2 2 0 0 1 20 6.8v7.4a2 2 0 0 1-2 2h-5.6l-4.4 3.5v-3.5H6a2 2 0 0 1-2-2V6.8a2 2 0 0 1 2-2z',
  'M8 9h8M8 12.2h4.8',
])
export const VideoIcon = drawing([box(3.5, 5.5, 17, 13, 2.8), 'M10.3 9.5v5l4.2-2.5z'])

// Moving about
export const ChevronLeftIcon = drawing(['M14.5 5.5 8 12l6.5 6.5'])
/**
 * The same component under a second name, so a new drawing for the chevron also changes the back
 * button.
 */
export const BackIcon = ChevronLeftIcon
export const ChevronRightIcon = drawing(['M9.5 6l6 6-6 6'])
export const ChevronDownIcon = drawing(['M6 9.5l6 6 6-6'])
export const ChevronUpIcon = drawing(['M6 14.5l6-6 6 6'])
export const ArrowDownIcon = drawing(['M12 5v14M6 13l6 6 6-6'])
export const ArrowRightIcon = drawing(['M5 12h14M13 6l6 6-6 6'])
export const CloseIcon = drawing(['M6 6l12 12M18 6 6 18'])
export const MenuIcon = drawing(['M4 6.5h16M4 12h16M4 17.5h10'])
/**
 * With no lines, `drawing` leaves out the stroked path. The dots must not overlap, or the even-odd
 * rule would cut a gap where they do.
 */
export const MoreIcon = drawing(
  [],
  [circle(5.5, 12, 1.6), circle(12, 12, 1.6), circle(18.5, 12, 1.6)],
)
export const ExternalLinkIcon = drawing([
  'M10 5H7a2.5 2.5 0 0 0-2.5 2.5V17A2.5 2.5 0 0 0 7 19.5h9.5A2.5 2.5 0 0 0 19 17v-3',
  'M14 4.5h5.5V10M19.5 4.5l-8 8',
])
/**
 * Squares of 6.5 that start at 4 and 13.5 leave a gap of 3 and end at 20, as far from the edge as
 * they began.
 */
export const ViewAllIcon = drawing([
  box(4, 4, 6.5, 6.5, 1.5),
  box(13.5, 4, 6.5, 6.5, 1.5),
  box(4, 13.5, 6.5, 6.5, 1.5),
  box(13.5, 13.5, 6.5, 6.5, 1.5),
])

// Marks and small controls
export const AddIcon = drawing(['M12 5v14M5 12h14'])
export const AddCircleIcon = drawing([DISC, 'M12 8.5v7M8.5 12h7'])
export const RemoveCircleIcon = drawing([DISC, 'M8.5 12h7'])
export const CheckIcon = drawing(['M5 12.7l4.5 4.5L19 7.2'])
export const CheckCircleIcon = drawing([DISC, 'M8.3 12.3l2.6 2.6 4.9-5.5'])
/**
 * Has the same ring as RadioOffIcon, so choosing an option adds the dot and moves nothing else.
 */
export const RadioOnIcon = drawing([DISC], [circle(12, 12, 4.5)])
export const RadioOffIcon = drawing([DISC])
/** Empties a text field. */
export const ClearIcon = drawing([DISC, 'M9.3 9.3l5.4 5.4M14.7 9.3l-5.4 5.4'])
export const DragHandleIcon = drawing(['M5 9h14M5 15h14'])
export const SortIcon = drawing(['M7.5 5.5v13M4.5 15.5l3 3 3-3', 'M16.5 18.5v-13M13.5 8.5l3-3 3 3'])
export const FilterIcon = drawing(['M4 6.5h16M7 12h10M10 17.5h4'])
export const HomeSettingsIcon = drawing(SLIDERS)
export const SeparatorIcon = drawing(
  [],
  [circle(12, 6.5, 1.3), circle(8, 14, 1.3), circle(16, 14, 1.3)],
)

// What can be done with a document
export const SeenIcon = CheckCircleIcon
export const UnseenIcon = drawing([DISC], [circle(12, 12, 3.2)])
export const SeenAboveIcon = drawing([UP_AT_LEFT, CHECK_AT_RIGHT])
export const SeenBelowIcon = drawing([DOWN_AT_LEFT, CHECK_AT_RIGHT])
/**
 * Ring and dot share the centre (16.5, 12), which makes a small UnseenIcon beside the arrow. If
 * RING_AT_RIGHT moves, the dots of both icons must follow.
 */
export const UnseenAboveIcon = drawing([UP_AT_LEFT, RING_AT_RIGHT], [circle(16.5, 12, 1.6)])
export const UnseenBelowIcon = drawing([DOWN_AT_LEFT, RING_AT_RIGHT], [circle(16.5, 12, 1.6)])
/**
 * The plus is centred on (12, 12.5), a little below the middle of the grid. ShortlistRemoveIcon
 * keeps only its horizontal bar.
 */
export const ShortlistAddIcon = drawing([STAR, 'M12 10.4v4.2M9.9 12.5h4.2'])
export const ShortlistRemoveIcon = drawing([STAR, 'M9.9 12.5h4.2'])
export const ActionsIcon = drawing(
  [DISC],
  [circle(8.3, 12, 1.2), circle(12, 12, 1.2), circle(15.7, 12, 1.2)],
)
export const EditIcon = drawing([
  'M4.5 19.5l1-4.3L16 4.9a1.8 1.8 0 0 1 2.5 0l.6.6a1.8 1.8 0 0 1 0 2.5L8.8 18.5z',
  'M14 7l3 3',
])
export const NoteIcon = drawing([
  'M19.5 13V7A2.5 2.5 0 0 0 17 4.5H7A2.5 2.5 0 0 0 4.5 7v10A2.5 2.5 0 0 0 7 19.5h6z',
  'M19.5 13h-4a2.5 2.5 0 0 0-2.5 2.5v4',
  'M8 8.8h8M8 12.3h3.5',
])
/** Notes and tags. */
export const AnnotateIcon = drawing([
  'M12 19.5H7A2.5 2.5 0 0 1 4.5 17V7A2.5 2.5 0 0 1 7 4.5h10A2.5 2.5 0 0 1 19.5 7v2.5',
  'M8 9h7M8 12.8h3.5',
  'M13.8 19.7l.6-2.7 4.3-4.3a1.2 1.2 0 0 1 1.7 0l.4.4a1.2 1.2 0 0 1 0 1.7l-4.3 4.3z',
])
export const HighlightIcon = drawing([
  'M9 13.5l7.3-8.2a1.8 1.8 0 0 1 2.6-.1l.9.9a1.8 1.8 0 0 1-.1 2.6L11.5 16z',
  'M9 13.5l-1.8 3 1.3 1.3 3-1.8',
  'M4 20.3h16',
])
/**
 * The sheet behind is an open path that ends short of the front one, so the front seems to cover
 * it without a fill, which would need to know the background colour.
 */
export const CopyIcon = drawing([
  box(8.5, 8.5, 11.5, 11.5, 2.5),
  'M5.5 15.3A2 2 0 0 1 4 13.4V6.5A2.5 2.5 0 0 1 6.5 4h6.9a2 2 0 0 1 1.9 1.5',
])
export const ShareIcon = drawing([
  'M12 14.5V4M8 8l4-4 4 4',
  'M5 12.5v5A2.5 2.5 0 0 0 7.5 20h9a2.5 2.5 0 0 0 2.5-2.5v-5',
])
/**
 * Shares the shaft of ShareIcon, from 4 to 14.5, and has the arrowhead at the lower end instead.
 */
export const DownloadIcon = drawing([
  'M12 4v10.5M8 10.5l4 4 4-4',
  'M5 14.5v3A2.5 2.5 0 0 0 7.5 20h9a2.5 2.5 0 0 0 2.5-2.5v-3',
])
export const SendIcon = drawing(['M20 4 10.7 13.3', 'M20 4l-5.3 16-4-6.7L4 9.3z'])
/**
 * The second link is the first after half a turn round (12, 12): the start (10, 13.7) becomes (14,
 * 10.3), and the relative steps change their signs.
 */
export const LinkIcon = drawing([
  'M10 13.7a4 4 0 0 0 6 .3l2.7-2.7a4 4 0 0 0-5.7-5.7l-1.5 1.5',
  'M14 10.3a4 4 0 0 0-6-.3l-2.7 2.7a4 4 0 0 0 5.7 5.7l1.5-1.5',
])
export const UndoIcon = drawing(['M8.5 5l-4 4 4 4', 'M4.5 9H14a5.5 5.5 0 0 1 0 11h-4'])
export const SavedIcon = drawing([
  'M7 4h10a1.5 1.5 0 0 1 1.5 1.5V20L12 15.5 5.5 20V5.5A1.5 1.5 0 0 1 7 4z',
  'M9 9.7l2.2 2.2L15.2 7.8',
])
export const BulkEditIcon = drawing([
  'M4 7l1.7 1.7L8.8 5M4 16l1.7 1.7 3.1-3.7',
  'M12.5 7H20M12.5 16H20',
])

// Reading
export const TableOfContentsIcon = drawing(
  ['M9 6.5h11M9 12h11M9 17.5h7'],
  [circle(4.9, 6.5, 1.2), circle(4.9, 12, 1.2), circle(4.9, 17.5, 1.2)],
)
export const AppearanceIcon = drawing([
  'M3 18 7.8 6l4.8 12M4.6 14h6.4',
  circle(17.3, 14.7, 3.3),
  'M20.6 11.2V18',
])
export const InfoIcon = drawing([DISC, 'M12 11.3v5'], [circle(12, 8, 1.1)])
export const HelpIcon = drawing(
  [DISC, 'M9.6 9.6a2.4 2.4 0 1 1 3.6 2.1c-.8.4-1.2 1-1.2 1.9'],
  [circle(12, 16.4, 1.1)],
)
export const WarningIcon = drawing(
  [
    'M10.5 5 3.7 17a1.7 1.7 0 0 0 1.5 2.5h13.6a1.7 1.7 0 0 0 1.5-2.5L13.5 5a1.7 1.7 0 0 0-3 0z',
    'M12 9.5v4.2',
  ],
  [circle(12, 16.5, 1.1)],
)
/**
 * The band comes down at 4.5 and 19.5, on the outer edges of the two ear pieces: 15.9 + 3.6 =
 * 19.5.
 */
export const ListenIcon = drawing([
  'M4.5 15v-2.5a7.5 7.5 0 0 1 15 0V15',
  box(4.5, 13.8, 3.6, 6, 1.5),
  box(15.9, 13.8, 3.6, 6, 1.5),
])
export const StopListeningIcon = drawing([DISC], [box(8.7, 8.7, 6.6, 6.6, 1.2)])
export const ImageIcon = drawing([
  box(4, 4.5, 16, 15, 2.5),
  circle(9, 9.5, 1.6),
  'M4.5 17.5l4.6-4.2 3 2.6 3.3-3.6 4.5 4.4',
])
export const ThumbnailsIcon = drawing([
  box(4, 4, 7, 9, 1.5),
  box(4, 16, 7, 4, 1.2),
  'M14.5 5.5H20M14.5 9.5H20M14.5 17.5H20',
])
export const FullScreenIcon = drawing(['M9 4.5H4.5V9M15 4.5h4.5V9M9 19.5H4.5V15M15 19.5h4.5V15'])
export const EReaderIcon = drawing([
  box(5.5, 3.5, 13, 17, 2.5),
  'M8.8 7.5h6.4M8.8 10.8h6.4M8.8 14.1h3.4',
])
export const GlobeIcon = drawing([
  DISC,
  'M3.8 12h16.4',
  'M12 3.8c2.3 2.2 3.4 5 3.4 8.2s-1.1 6-3.4 8.2c-2.3-2.2-3.4-5-3.4-8.2s1.1-6 3.4-8.2z',
])
export const LanguageIcon = drawing([
  'M4 6.5h9M8.5 4.3v2.2M11 6.5c-.9 3.4-3 5.8-6.5 7.2M6.2 9.3c1 1.9 2.5 3.3 4.8 4.2',
  'M12.5 20l3.8-9 3.8 9M13.9 17h4.8',
])
/** The reading assistant. */
export const WhisperkindIcon = drawing([
  'M10.5 4.5c.7 4.5 2.5 6.3 7 7-4.5.7-6.3 2.5-7 7-.7-4.5-2.5-6.3-7-7 4.5-.7 6.3-2.5 7-7z',
  'M18 15.5c.3 1.8 1 2.5 2.8 2.8-1.8.3-2.5 1-2.8 2.8-.3-1.8-1-2.5-2.8-2.8 1.8-.3 2.5-1 2.8-2.8z',
])

// Listening and watching
export const PlayIcon = drawing(
  [],
  ['M7.5 5.6c0-1.1 1.2-1.8 2.1-1.2l9.6 6.4c.8.6.8 1.8 0 2.4l-9.6 6.4c-.9.6-2.1-.1-2.1-1.2z'],
)
/**
 * The bars cover 6.5 to 10.5 and 13.5 to 17.5, so the gap of 3 lies evenly round 12.
 */
export const PauseIcon = drawing([], [box(6.5, 4.8, 4, 14.4, 1.4), box(13.5, 4.8, 4, 14.4, 1.4)])
export const StopIcon = drawing([], [box(6, 6, 12, 12, 2.2)])
export const JumpBackIcon = drawing([ROUND_BACK])
export const JumpForwardIcon = drawing([ROUND_FORWARD])
/**
 * Each bar has its middle at height 12; the first runs from 10.3 to 13.7. To change a length, move
 * the start by half as much.
 */
export const VoiceIcon = drawing(['M4 10.3v3.4M8 7v10M12 4.5v15M16 8v8M20 10.3v3.4'])
/** Back to the spoken words, which stand further up. */
export const SkipToLocationUpIcon = drawing(['M5 5h14M12 19.5V9M7.5 13.5 12 9l4.5 4.5'])
export const SkipToLocationDownIcon = drawing(['M5 19h14M12 4.5V15M7.5 10.5 12 15l4.5-4.5'])
export const AutoScrollUpIcon = drawing(['M4 6h8.5M4 12h6M4 18h8.5', 'M18 18.5v-13M15 8.5l3-3 3 3'])
export const AutoScrollDownIcon = drawing([
  'M4 6h8.5M4 12h6M4 18h8.5',
  'M18 5.5v13M15 15.5l3 3 3-3',
])

// Settings and account
export const SettingsIcon = drawing([
  'M10.3 5.7l.4-2.2h2.6l.4 2.2 1.6.7 1.8-1.3 1.9 1.9-1.3 1.8.7 1.6 2.2.4v2.6l-2.2.4-.7 1.6 1.3 1.8-1.9 1.9-1.8-1.3-1.6.7-.4 2.2h-2.6l-.4-2.2-1.6-.7-1.8 1.3L5 17.2l1.3-1.8-.7-1.6-2.2-.4v-2.6l2.2-.4.7-1.6L5 7l1.9-1.9 1.8 1.3z',
  circle(12, 12, 2.8),
])
export const SunIcon = drawing([
  circle(12, 12, 3.8),
  'M12 3.5v1.8M12 18.7v1.8M3.5 12h1.8M18.7 12h1.8M6 6l1.3 1.3M16.7 16.7 18 18M18 6l-1.3 1.3M7.3 16.7 6 18',
])
/**
 * The large outer arc goes round to (9.7, 4.2), and a tighter one leads back to the start, which
 * hollows out the crescent.
 */
export const MoonIcon = drawing(['M19.8 14.3A8.2 8.2 0 1 1 9.7 4.2a6.6 6.6 0 0 0 10.1 10.1z'])
/** Light by day, dark by night. */
export const AutoThemeIcon = drawing([DISC], ['M12 4.5a7.5 7.5 0 0 1 0 15z'])
export const IntegrationsIcon = drawing([
  'M9 3.5v4.5M15 3.5v4.5M6 8h12v3a6 6 0 0 1-12 0zM12 17v3.5',
])
export const BugIcon = drawing([
  'M7.5 12a4.5 4.5 0 0 1 9 0v3a4.5 4.5 0 0 1-9 0z',
  'M9.3 7.8a2.8 2.8 0 0 1 5.4 0M12 11.5v8M3.8 13.5h3.7M16.5 13.5h3.7M4.8 7.5 7.8 10M19.2 7.5 16.2 10M4.8 19.5l3-2.5M19.2 19.5l-3-2.5',
])
/**
 * The bubble has the form of the one in TweetIcon but its own path data, so a change to one does
 * not reach the other.
 */
export const FeedbackIcon = drawing(
  [
    'M6 4.8h12a2 2 0 0 1 2 2v7.4a2 2 0 0 1-2 2h-5.6l-4.4 3.5v-3.5H6a2 2 0 0 1-2-2V6.8a2 2 0 0 1 2-2z',
  ],
  [circle(8.3, 10.5, 1.1), circle(12, 10.5, 1.1), circle(15.7, 10.5, 1.1)],
)
export const SwipeIcon = drawing([
  'M4 8.5h12.5M13 5l3.5 3.5L13 12',
  'M20 15.5H7.5M11 12l-3.5 3.5L11 19',
])
/**
 * Only the hands are added to ROUND_BACK, whose open ring serves as the clock face.
 */
export const HistoryIcon = drawing([ROUND_BACK, 'M12 8.5V13l2.8 1.7'])

// Digest and review
export const DigestIcon = drawing([
  'M4 18.5h16M6.8 15.3a5.2 5.2 0 0 1 10.4 0M12 5v2M4.8 8.3l1.4 1.3M19.2 8.3l-1.4 1.3M8.5 21h7',
])
export const ReviewIcon = drawing([
  box(4, 7.5, 12.5, 12.5, 2.5),
  'M8 4.5h9A2.5 2.5 0 0 1 19.5 7v9',
  'M7.5 14l2 2 3.6-4.2',
])
/**
 * SeenIcon, DoneIcon and CheckCircleIcon are one component, so comparing icons cannot tell them
 * apart.
 */
export const DoneIcon = CheckCircleIcon
