/*
 * Gives page headers their buttons: one general button, and a set of ready ones that fix its
 * label, icon and action. A press goes through HeaderButton, which starts a light haptic tap and
 * then calls the action, in most cases a function of the sheets store passed on unchanged. The
 * ready buttons take no props and hand over no feed, view or tag.
 */
import { Keyboard, StyleSheet, TouchableOpacity, type ViewStyle } from 'react-native'
import { Haptics } from '#/foundations/haptics'
import { SubMenu } from '#/foundations/screenEnums'
import {
  openAddViewSubmenu,
  openAllCommandsSubMenu,
  openFeedActionsSubmenu,
  openFeedsActionsSubmenu,
  openSaveViewSubmenu,
  openSortFeedsSubmenu,
  openSortTagsSubmenu,
  openSortViewsSubmenu,
  openSubscribeToFeedSubmenu,
  openTagActionsSubmenu,
  openViewActionsSubmenu,
  setMobileSubmenuOpen,
} from '#/store/sheets'
import { AddIcon, HomeSettingsIcon, MoreIcon, SortIcon } from '#/ui/icons/icons'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { HeaderThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'
import { HEADER_BUTTON_TOUCH } from '#/ui/touchArea'

/** The button of a page header, and those at its right, of which each opens one sheet. */

interface HeaderButtonProps {
  /**
   * Read out by screen readers in both forms, and drawn as text only when there is no icon.
   */
  label: string
  /** Without one the label itself is the button. */
  icon?: Drawing
  /**
   * The result is ignored, so openers with different return types fit without a wrapper.
   */
  onPress: () => unknown
  /** In place of the margins of a button at the right. */
  style?: ViewStyle
}

/**
 * A given style replaces the default as a whole, so it must bring its own padding. The default may
 * name styles from further down because it is read on render, after the module has loaded.
 */
export function HeaderButton({ label, icon, onPress, style = styles.button }: HeaderButtonProps) {
  const theme = useTheme()
  return (
    <TouchableOpacity
      role="button"
      aria-label={label}
      {...HEADER_BUTTON_TOUCH}
      style={style}
      onPress={() => {
        // Not awaited, so the action starts without waiting for the tap to finish.
        void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
        onPress()
      }}
    >
      {icon ? (
        <SvgIcon svg={icon} color={theme.iconSecondary} />
      ) : (
        <HeaderThemedText style={[styles.label, { color: theme.textInteractive }]}>
          {label}
        </HeaderThemedText>
      )}
    </TouchableOpacity>
  )
}

export const ListMenuButton = () => (
  <HeaderButton label="Library actions" icon={MoreIcon} onPress={openAllCommandsSubMenu} />
)
export const SortViewsMenuButton = () => (
  <HeaderButton label="Sort views" icon={SortIcon} onPress={openSortViewsSubmenu} />
)
export const SortTagsMenuButton = () => (
  <HeaderButton label="Sort tags" icon={SortIcon} onPress={openSortTagsSubmenu} />
)
export const SortFeedsMenuButton = () => (
  <HeaderButton label="Sort feeds" icon={SortIcon} onPress={openSortFeedsSubmenu} />
)
/** For the list of one feed. */
export const FeedActionsButton = () => (
  <HeaderButton label="Individual feed actions" icon={MoreIcon} onPress={openFeedActionsSubmenu} />
)
/** For the lists of all feeds. */
export const FeedsActionsButton = () => (
  <HeaderButton label="Feed actions" icon={MoreIcon} onPress={openFeedsActionsSubmenu} />
)
/**
 * Wrapped in a function because the setter needs to be told which sheet and that it should open.
 */
export const HomeActionsButton = () => (
  <HeaderButton
    label="Configure Home"
    icon={HomeSettingsIcon}
    onPress={() => setMobileSubmenuOpen(SubMenu.ConfigureHome, true)}
  />
)
export const ViewActionsButton = () => (
  <HeaderButton label="View actions" icon={MoreIcon} onPress={openViewActionsSubmenu} />
)
export const TagActionsButton = () => (
  <HeaderButton label="Tag actions" icon={MoreIcon} onPress={openTagActionsSubmenu} />
)
/**
 * Has no icon, so the word itself is what can be pressed.
 */
export const SaveViewButton = () => <HeaderButton label="Save" onPress={openSaveViewSubmenu} />
export const AddFeedButton = () => (
  <HeaderButton
    label="Add feed"
    icon={AddIcon}
    onPress={() => {
      // Asks for the keyboard to go before the sheet opens.
      Keyboard.dismiss()
      return openSubscribeToFeedSubmenu()
    }}
  />
)
/** Stands at the far end of its row. */
export const AddViewButton = () => (
  <HeaderButton
    label="Filter by query"
    icon={AddIcon}
    onPress={openAddViewSubmenu}
    style={styles.farEnd}
  />
)

/**
 * An automatic left margin takes up the free width of the row, which pushes the button to its end.
 */
const styles = StyleSheet.create({
  button: { paddingLeft: 10, marginLeft: 6 },
  farEnd: { paddingLeft: 10, marginLeft: 'auto' },
  label: { fontSize: 17, fontWeight: '500' },
})
