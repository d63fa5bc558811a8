/*
 * Shows, for each list that can be swiped, a row of four buttons with the actions now assigned to
 * its swipes. A tap first records which list and swipe are meant and then opens the sheet in which
 * another action is chosen. The sheet stores the choice in the settings, and the row reads its
 * actions from the swipe configuration.
 */
import { StyleSheet, TouchableOpacity, View, type ViewStyle } from 'react-native'
import {
  resolveSwipeAction,
  type SwipeAction,
  useSwipeActionsConfig,
} from '#/lists/swipes/swipeActions'
import { SwipeIconsMap } from '#/lists/swipes/swipeIcons'
import { Caption, SettingsScreen } from '#/settings/SettingsScreen'
import { setActionSheetData } from '#/settings/swipes/SwipeActionsSheet'
import { getShownSwipeLists } from '#/settings/swipes/swipeLists'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import type { SwipeSlots } from '#/store/settings/defaultSwipeConfig'
import { openSwipeActionsSubmenu } from '#/store/sheets'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedTextXS } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/**
 * Names the four slots of a list. WAYS is a full record over it, so a new slot without a spoken
 * description fails to compile; BUTTONS is a plain array and would simply lack the new button.
 */
type SwipeType = keyof SwipeSlots

/** From left to right: together they look like a row that is swiped open on either side. */
const BUTTONS: [SwipeType, ViewStyle?][] = [
  ['leftLong'],
  ['left', { borderTopRightRadius: 16, borderBottomRightRadius: 16, marginRight: 8 }],
  ['right', { borderTopLeftRadius: 16, borderBottomLeftRadius: 16 }],
  ['rightLong'],
]

export function SwipeActionsConfig() {
  const config = useSwipeActionsConfig()
  // Depends on the reader's document locations, so a library list whose location is not in use
  // gets no row.
  const lists = getShownSwipeLists(useDocumentLocations())
  return (
    <SettingsScreen title="Customize swipes" bodyStyle={styles.body}>
      {lists.map(({ docList, caption }) => (
        <View key={docList} role="group" aria-label={caption}>
          <Caption style={styles.caption}>{caption}</Caption>
          <View style={styles.row}>
            {BUTTONS.map(([swipeType, shape]) => (
              <SwipeActionButton
                key={swipeType}
                swipeType={swipeType}
                swipeAction={config[docList]?.[swipeType]}
                shape={shape}
                onPress={() => {
                  // Undefined when the list or the slot has no configuration; the sheet then marks
                  // no action as selected.
                  const currentAction = config[docList]?.[swipeType]?.id
                  // Has to come before the opening, since the sheet takes its title and choices
                  // from this data. In the other order it could appear with those of the previous
                  // tap.
                  setActionSheetData({ docList, swipeType, currentAction })
                  void openSwipeActionsSubmenu()
                }}
              />
            ))}
          </View>
        </View>
      ))}
    </SettingsScreen>
  )
}

/** Whoever sees the buttons finds them on the side from which a swipe uncovers them. */
const WAYS: Record<SwipeType, string> = {
  leftLong: 'Long swipe to the right',
  left: 'Short swipe to the right',
  right: 'Short swipe to the left',
  rightLong: 'Long swipe to the left',
}

interface SwipeActionButtonProps {
  /**
   * Undefined for a slot without an action. The button stays tappable, so that one can be
   * assigned.
   */
  swipeAction: SwipeAction | undefined
  swipeType: SwipeType
  /**
   * Rounds the corners facing the middle for the two inner buttons; the outer ones pass undefined
   * and stay square.
   */
  shape: ViewStyle | undefined
  onPress: () => void
}

function SwipeActionButton({ swipeAction, swipeType, shape, onPress }: SwipeActionButtonProps) {
  const { neutral90, uAlpha300 } = useTheme()
  // Stays undefined for an empty slot, and everything below copes with that: the label ends in
  // "nothing", the background falls back to a neutral tint, and there is neither icon nor short
  // name.
  const action = swipeAction && resolveSwipeAction(swipeAction, false, false)
  return (
    <TouchableOpacity
      role="button"
      aria-label={`${WAYS[swipeType]}: ${action?.name ?? 'nothing'}`}
      style={[styles.button, shape, { backgroundColor: action?.color ?? uAlpha300 }]}
      onPress={onPress}
    >
      <SvgIcon
        svg={action && SwipeIconsMap[action.icon]}
        width={25}
        height={25}
        color={neutral90}
      />
      <ThemedTextXS size={13} style={[styles.text, { color: neutral90 }]}>
        {action?.shortName}
      </ThemedTextXS>
    </TouchableOpacity>
  )
}

/**
 * The body has no side padding, so that the buttons reach the screen edges as in a swiped row; the
 * captions bring their own margin of 16 instead. With flex 1 the four buttons share what the 8
 * wide gap in the middle leaves.
 */
const styles = StyleSheet.create({
  body: { paddingHorizontal: 0, paddingTop: 7 },
  caption: { marginHorizontal: 16, marginBottom: 10 },
  row: { height: 82, flexDirection: 'row' },
  button: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 6 },
  text: { fontWeight: '500', textAlign: 'center' },
})
