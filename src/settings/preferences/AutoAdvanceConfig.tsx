/*
 * Offers the switch for auto-advance with an illustration below it. The switch shows the stored
 * client setting and a tap goes to the store's toggle, so the screen keeps no copy of its own that
 * could drift from the state.
 */
import { Image, StyleSheet, View } from 'react-native'
import { DisplayTheme } from '#/foundations/screenEnums'
import { Explanation, SettingsScreen } from '#/settings/SettingsScreen'
import { toggleAutoAdvance } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'
import { List } from '#/ui/list/List'
import { SettingsToggle } from '#/ui/settings-rows/SettingsToggle'
import { useThemeType } from '#/ui/theming'

export function AutoAdvanceConfig() {
  const isOn = globalState(({ client }) => client.autoAdvance)
  // Both paths are written out in full because the React Native bundler finds assets by literal
  // require calls; a path put together at run time would not be bundled. Any theme type other than
  // the default gets the dark picture.
  const picture =
    useThemeType() === DisplayTheme.Default
      ? require('../../../assets/settings/auto-advance-light.png')
      : require('../../../assets/settings/auto-advance-dark.png')
  return (
    <SettingsScreen title="Auto-advance">
      <Explanation>
        Move to the next document after a move or delete action is performed, rather than returning
        to the list of documents.
      </Explanation>
      <List>
        <SettingsToggle
          title="Auto-advance"
          toggleValue={isOn}
          onPress={() => void toggleAutoAdvance({ userInteraction: 'tap', showToast: false })}
        />
      </List>
      <View aria-hidden style={styles.frame}>
        <Image source={picture} style={styles.picture} />
      </View>
    </SettingsScreen>
  )
}

/**
 * The frame sets the height from its width, 300 wide giving 200 high, and the picture fills it, so
 * the layout does not depend on the pixel size of the asset.
 */
const styles = StyleSheet.create({
  frame: { marginTop: 24, aspectRatio: 3 / 2 },
  picture: { width: '100%', height: '100%' },
})
