/*
 * Makes one row of a document list from a press surface, a swipe gesture and the drawn contents. A
 * deleted document gets the press surface without the gesture. For the others, useRowItemGestures
 * takes runSwipe and gives back the drag offset, a shared value that moves the row and its panels.
 * Press and long press ask isSwipingNow first, so that the end of a swipe doesn't open something
 * as well. Both kinds of row end in RowContent, which looks up the feed and the search matches and
 * passes them to the memoized InternalDocumentRowItem.
 */
import { memo, useMemo, useRef } from 'react'
import {
  Keyboard,
  Pressable,
  type PressableStateCallbackType,
  StyleSheet,
  View,
} from 'react-native'
import { GestureDetector } from 'react-native-gesture-handler'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { hasTag } from '#/documents/tags/tagRecords'
import { shortListTag } from '#/filters-compiler/viewConstants'
import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import { Haptics } from '#/foundations/haptics'
import { useLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import { DocListSwipeActionEnum } from '#/foundations/screenEnums'
import type { MangoQuery, SortRule } from '#/foundations/stateTypes'
import type { ListedDocument } from '#/lists/listedDocument'
import { InternalDocumentRowItem } from '#/lists/row/InternalDocumentRowItem'
import { PRESSABLE_DOCUMENT } from '#/lists/row/pressableDocument'
import { getRowData } from '#/lists/row/rowData'
import { BASE_ROW_HEIGHT, ROW_SEPARATOR_HEIGHT } from '#/lists/row/rowStyles'
import { SwipePanels } from '#/lists/row/SwipePanels'
import { getRowTranslation, type SwipeSlot } from '#/lists/row/swipeZones'
import { useDocListSwipeActions } from '#/lists/swipes/swipeActions'
import { useRowItemGestures } from '#/lists/swipes/useRowItemGestures'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import { openDocumentInboxActionsSubMenu } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { setFocusedDocumentId } from '#/store/transientState'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'
import { DRAWER_EDGE } from '#/ui/touchArea'

const logger = makeLogger('DocumentRowItem')
/**
 * Has no end state, so it ends at the opacity the element has itself. The tint needs it the first
 * time a row is focused: it is mounted with its final opacity then, and a transition has no
 * earlier value to start from.
 */
const FADE_IN = { from: { opacity: 0 } }
/** The web has another name for it. A long press begins after it. */
const PRESS_DELAY = { unstable_pressDelay: 150, delayPressIn: 150 }

/** What all rows of a list have in common. */
export interface RowSurroundings {
  fontScale: number
  currentSortRule?: SortRule
  /** In the feed, and where seen and unseen documents are apart, a swipe acts by that. */
  isFeedOrSplitBySeen: boolean
  isSeenTab: boolean
  /** What is seen here stays until the list is refreshed, and fades. */
  areSeenRowsFaded: boolean
  shouldShowSearchMatches: boolean
  /** Absent where the order is given from outside. */
  listQuery?: MangoQuery
  openDocument: (document: ListedDocument) => void
  scrollDown: (distance: number) => void
}

/** Browsers also tell where the mouse is. */
type PressState = PressableStateCallbackType & { hovered?: boolean }

interface DocumentRowItemProps {
  item: ListedDocument
  surroundings: RowSurroundings
}

/** One document in a list. Deleted ones can only be pressed. */
export const DocumentRowItem = memo(function DocumentRowItem(props: DocumentRowItemProps) {
  // Two components, because hooks can't be called on a condition and a deleted row does without
  // those for gestures and swipe actions. When isDeleted changes, the row is mounted anew and its
  // refs start over.
  return props.item.isDeleted ? <DeletedRow {...props} /> : <SwipeableRow {...props} />
})

/**
 * Passes no onOpenMenu to RowContent, so the row has no menu button either.
 */
function DeletedRow({ item, surroundings }: DocumentRowItemProps) {
  const styles = useStyleWithTheme(makeStyles)
  return (
    <Pressable
      {...PRESSABLE_DOCUMENT}
      aria-label={getDocumentOverrideOrReal(item, 'title') || undefined}
      style={[styles.surface, styles.deletedRow]}
      onPress={() => surroundings.openDocument(item)}
    >
      <RowContent item={item} surroundings={surroundings} />
    </Pressable>
  )
}

function SwipeableRow({ item, surroundings }: DocumentRowItemProps) {
  const { id } = item
  const isOpened = Boolean(item.firstOpenedAt)
  const { fontScale, isFeedOrSplitBySeen, isSeenTab, listQuery } = surroundings
  const styles = useStyleWithTheme(makeStyles)
  const transitionDuration = useMobileAreAnimationsDisabled() ? 10 : 150
  // The comparison is made inside the selector, so its result changes only for the row that gains
  // or loses the focus, not for each row in the list.
  const isFocused = globalState(({ focusedDocumentId }) => focusedDocumentId === id)
  // The actions depend on where the document is. In the feed, and in lists split by seen, the
  // feed's actions are taken whatever the document's own triage_status says.
  const actions = useDocListSwipeActions(
    isFeedOrSplitBySeen ? DocumentLocation.Feed : item.triage_status,
    isSeenTab,
    isOpened,
    hasTag(item.tags, shortListTag),
  )

  // A list may use a mounted row for another document. runSwipe keeps the id of the render it was
  // made in, while this ref has the newest one, and a difference between them means that the swipe
  // was meant for another document.
  const latestId = useLiveValueRef(id)
  const runSwipe = (slot: SwipeSlot) => {
    if (latestId.current !== id) {
      // The row that was swiped has gone.
      return
    }
    // A slot may have no action. The optional call then skips the catch behind it too, and nothing
    // happens.
    const action = actions[slot]
    action?.action(id, item, listQuery).catch((error) => {
      // What a person can do something about has been shown by the action itself.
      logger.warn('A swipe failed', { action: action.id, error: String(error) })
    })
    // isOpened comes from the render that made this function, so it still tells how the document
    // was before the action started.
    const isMarkedAsSeen = action?.id === DocListSwipeActionEnum.ToggleSeen && !isOpened
    // Only the short left swipe that turns an unseen document into a seen one moves the list on,
    // and only where swipes go by seen and unseen. It doesn't wait for the action to finish.
    if (slot === 'left' && isMarkedAsSeen && isFeedOrSplitBySeen) {
      surroundings.scrollDown(BASE_ROW_HEIGHT + ROW_SEPARATOR_HEIGHT)
    }
  }
  const {
    panResponder,
    totalDragOffset,
    gestureResult,
    thresholds,
    isSwiping,
    isSwipingNow,
    ignoreTouch,
  } = useRowItemGestures(runSwipe)
  // The panels go on offering what this swipe does.
  const offered = useRef(actions)
  // Running an action can change what is offered next: once a document is marked as seen, isOpened
  // gives other actions while the row is still sliding back. The ref holds the set from before the
  // swipe until isSwiping is false again.
  if (!isSwiping) {
    offered.current = actions
  }
  // Few rows are ever swiped or focused: what that needs comes with the first time, and stays.
  const hasPanels = useRef(false)
  // A ref will do instead of state, because the render that sets it also reads it further down.
  // Once true it stays true, so the panels aren't mounted again for the next swipe.
  hasPanels.current ||= isSwiping
  const wasFocused = useRef(false)
  wasFocused.current ||= isFocused
  // Reads the shared offset in a worklet, so the row follows the finger without React drawing it
  // again.
  const dragStyle = useAnimatedStyle(() => ({
    transform: [{ translateX: getRowTranslation(totalDragOffset.value, thresholds) }],
  }))

  const open = () => {
    // A browser takes the end of a drag by mouse for a click.
    if (!isSwipingNow()) {
      Keyboard.dismiss()
      surroundings.openDocument(item)
    }
  }
  // Serves both the long press and the menu button in the row. None of the three calls is waited
  // for, so a slow one doesn't hold up the others.
  const openMenu = () => {
    Keyboard.dismiss()
    void openDocumentInboxActionsSubMenu()
    void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
    void setFocusedDocumentId(id, { userInteraction: 'tap' })
  }

  const row = (
    <>
      <Pressable
        {...PRESSABLE_DOCUMENT}
        aria-label={getDocumentOverrideOrReal(item, 'title') || undefined}
        delayLongPress={300}
        {...PRESS_DELAY}
        style={({ pressed, hovered }: PressState) => [
          styles.surface,
          hovered && styles.hovered,
          pressed && !isSwiping && styles.pressed,
        ]}
        onPress={open}
        onLongPress={() => {
          // In a browser, a finger that rests at the end of a quick swipe counts as a long press.
          if (!isSwipingNow()) {
            ignoreTouch()
            openMenu()
          }
        }}
      >
        <Animated.View style={[{ height: BASE_ROW_HEIGHT * fontScale }, dragStyle]}>
          {wasFocused.current ? (
            <Animated.View
              style={[
                StyleSheet.absoluteFill,
                styles.focusTint,
                {
                  opacity: isFocused ? 0.1 : 0,
                  transitionProperty: 'opacity',
                  transitionDuration,
                  animationName: FADE_IN,
                  animationDuration: transitionDuration,
                },
              ]}
            />
          ) : null}
          <RowContent item={item} surroundings={surroundings} onOpenMenu={openMenu} />
          {hasPanels.current ? (
            <SwipePanels
              actions={offered.current}
              totalDragOffset={totalDragOffset}
              gestureResult={gestureResult}
              thresholds={thresholds}
            />
          ) : null}
        </Animated.View>
      </Pressable>
      {DRAWER_STRIP}
    </>
  )
  // The detector needs a single view as its child, and the row is a fragment of two, hence a
  // wrapper in either case. The touch action pan-y leaves vertical scrolling to the browser and
  // sideways movement to the gesture.
  return (
    <GestureDetector gesture={panResponder} touchAction="pan-y">
      {surroundings.areSeenRowsFaded ? (
        <Animated.View
          style={{
            opacity: isOpened ? 0.5 : 1,
            transitionProperty: 'opacity',
            transitionDuration,
            transitionTimingFunction: 'ease',
          }}
        >
          {row}
        </Animated.View>
      ) : (
        <View>{row}</View>
      )}
    </GestureDetector>
  )
}

/**
 * Subscribes to just the feed and the search matches of this one document. Without a feed id, or
 * where matches aren't to be shown, the selectors give undefined.
 */
function RowContent({
  item,
  surroundings: { currentSortRule, fontScale, shouldShowSearchMatches },
  onOpenMenu,
}: DocumentRowItemProps & { onOpenMenu?: () => void }) {
  const feedId = item.source_specific_data?.rss_feed
  const feed = globalState(({ persistent }) => (feedId ? persistent.rssFeeds?.[feedId] : undefined))
  const searchMatches = globalState(({ transientDocumentsData }) =>
    shouldShowSearchMatches ? transientDocumentsData[item.id]?.searchMatches : undefined,
  )
  const data = useMemo(() => getRowData(item, feed, currentSortRule), [item, feed, currentSortRule])
  // openMenu is a new function at each render, and isEqual compares functions by identity, so
  // passing it on directly would draw the contents again each time. The wrapper below stays the
  // same for the life of the row and calls whichever function is newest.
  const latestOpenMenu = useRef(onOpenMenu)
  latestOpenMenu.current = onOpenMenu
  const openLatestMenu = useMemo(() => () => latestOpenMenu.current?.(), [])
  return (
    <InternalDocumentRowItem
      {...data}
      id={item.id}
      fontScale={fontScale}
      searchMatches={searchMatches}
      onOpenMenu={onOpenMenu && openLatestMenu}
    />
  )
}

/** Here a finger means to open the drawer, not the document. */
const DRAWER_STRIP = (
  <View style={{ position: 'absolute', start: 0, width: DRAWER_EDGE, height: '100%' }} />
)

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    surface: { backgroundColor: theme.backgroundPrimary },
    hovered: { backgroundColor: theme.backgroundSecondary },
    pressed: { opacity: 0.4 },
    deletedRow: { opacity: 0.5 },
    focusTint: { backgroundColor: theme.borderFocus },
  })
