/*
 * Renders the e-ink switches for whichever container holds it. Each switch reads its value from a
 * store hook and writes through a store action, so no state is kept here and the rows change when
 * the store does. While E-ink mode is on, the four lower rows are disabled, which makes turning it
 * off the way back to individual choices.
 */
import { StyleSheet } from 'react-native'
import { MotionIcon, PagedScrollIcon, VolumeIcon } from '#/settings/settingsIcons'
import {
  useIsHighContrastMode,
  useMobileAreAnimationsDisabled,
  useMobileArePaginationAnimationsDisabled,
  useMobileIsEinkModeEnabled,
  useMobileShouldUseVolumeButtonsToScrollPage,
} from '#/store/settings/displayModes'
import {
  setPaginationAnimationsDisabled,
  toggleHighContrast,
  toggleMobileAreAnimationsDisabled,
  toggleMobileIsEinkModeEnabled,
  toggleMobileShouldUseVolumeButtonsToAdvancePage,
} from '#/store/settings/readingSettings'
import { AutoThemeIcon, EReaderIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { SettingsToggle } from '#/ui/settings-rows/SettingsToggle'
import { SheetThemedText } from '#/ui/text/ThemedText'

/** E-ink mode, and the four switches that it stands for. */
export function EinkModeViewContainer() {
  // This one value also drives disabled on the four individual rows, so they lock and unlock
  // together.
  const isEinkMode = useMobileIsEinkModeEnabled()
  // Read into a variable because setPaginationAnimationsDisabled takes the value to set and is not
  // a toggle: with true here, a press sends false. The other rows hand over toggle actions, and
  // some of their hooks run inline in the JSX, which works only as long as those rows are rendered
  // unconditionally.
  const arePagesStill = useMobileArePaginationAnimationsDisabled()
  return (
    <>
      <List>
        <SettingsToggle
          title="E-ink mode"
          icon={EReaderIcon}
          toggleValue={isEinkMode}
          onPress={toggleMobileIsEinkModeEnabled}
        />
      </List>
      <SheetThemedText secondary size={13} style={styles.explanation}>
        Enables all recommended settings for e-ink screens. To adjust individual options, turn E-ink
        Mode off.
      </SheetThemedText>
      <List>
        <SettingsToggle
          title="Reduce motion"
          icon={MotionIcon}
          toggleValue={useMobileAreAnimationsDisabled()}
          disabled={isEinkMode}
          onPress={toggleMobileAreAnimationsDisabled}
        />
        <SettingsToggle
          title="Reduce page animations"
          icon={PagedScrollIcon}
          toggleValue={arePagesStill}
          disabled={isEinkMode}
          onPress={() => void setPaginationAnimationsDisabled(!arePagesStill)}
        />
        <SettingsToggle
          title="High contrast"
          icon={AutoThemeIcon}
          toggleValue={useIsHighContrastMode()}
          disabled={isEinkMode}
          onPress={toggleHighContrast}
        />
        <SettingsToggle
          title="Use volume buttons to turn pages"
          icon={VolumeIcon}
          numberOfLines={2}
          toggleValue={useMobileShouldUseVolumeButtonsToScrollPage()}
          disabled={isEinkMode}
          onPress={toggleMobileShouldUseVolumeButtonsToAdvancePage}
        />
      </List>
    </>
  )
}

const styles = StyleSheet.create({
  explanation: { marginTop: 8, marginHorizontal: 16, lineHeight: 18 },
})
