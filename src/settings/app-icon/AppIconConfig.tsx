/*
 * Shows the screen where the app icon is chosen. Each entry of getIcons becomes a radio row with a
 * preview that suits the current theme, and client.mobileAppIcon in globalState gives the row that
 * starts out chosen. A pick goes to choose, which both stores it and asks the platform for the new
 * icon.
 */
import { Image, StyleSheet, View } from 'react-native'
import { makeLogger } from '#/foundations/logger'
import { AppIcon, DisplayTheme } from '#/foundations/screenEnums'
import { setAppIcon } from '#/platform/appIcon'
import { SettingsScreen } from '#/settings/SettingsScreen'
import { updateMobileAppIcon } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'
import { RadioButtonGroup } from '#/ui/settings-rows/RadioButtonGroup'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme, useThemeType } from '#/ui/theming'

const logger = makeLogger('AppIconConfig')

const SWITCHING = 'Automatically switches between light and dark modes'
const ALWAYS_DARK = 'Dark icon for both modes'

/**
 * The ids are what choose receives and what the stored value is matched against. Every entry needs
 * both previews, the ALWAYS_DARK ones too, because the preview follows the app's theme and not the
 * kind of icon. The paths are literals because Metro resolves require calls when it bundles.
 */
const getIcons = () => [
  {
    id: AppIcon.Modern,
    title: 'Modern',
    description: SWITCHING,
    light: require('../../../assets/icons/light/icon-ombrel-light.png'),
    dark: require('../../../assets/icons/dark/icon-ombrel-light.png'),
  },
  {
    id: AppIcon.ModernDark,
    title: 'Modern Dark',
    description: ALWAYS_DARK,
    light: require('../../../assets/icons/light/icon-ombrel-dark.png'),
    dark: require('../../../assets/icons/dark/icon-ombrel-dark.png'),
  },
  {
    id: AppIcon.Classic,
    title: 'Classic',
    description: SWITCHING,
    light: require('../../../assets/icons/light/icon-qv-1-light.png'),
    dark: require('../../../assets/icons/dark/icon-qv-1-light.png'),
  },
  {
    id: AppIcon.ClassicDark,
    title: 'Classic Dark',
    description: ALWAYS_DARK,
    light: require('../../../assets/icons/light/icon-qv-1-dark.png'),
    dark: require('../../../assets/icons/dark/icon-qv-1-dark.png'),
  },
]

/**
 * Storing the setting and changing the icon are started one after the other without waiting, so
 * neither holds up the other. A rejection from setAppIcon ends as a logged warning.
 */
function choose(icon: AppIcon): void {
  void updateMobileAppIcon(icon)
  setAppIcon(icon).catch((error) => logger.warn('The icon stays', { error: String(error) }))
}

export function AppIconConfig() {
  const theme = useTheme()
  // Any theme type other than Default gets the dark preview.
  const isLight = useThemeType() === DisplayTheme.Default
  const chosen = globalState(({ client }) => client.mobileAppIcon)
  const items = getIcons().map(({ id, title, description, light, dark }) => ({
    id,
    component: (
      <>
        <Image source={isLight ? light : dark} style={styles.preview} />
        <View style={styles.texts}>
          <ThemedText size={16} style={styles.title}>
            {title}
          </ThemedText>
          <ThemedText secondary size={12}>
            {description}
          </ThemedText>
        </View>
      </>
    ),
  }))
  return (
    <SettingsScreen title="Change app icon">
      <RadioButtonGroup
        items={items}
        initialValue={chosen}
        onChange={choose}
        itemStyle={[styles.item, { backgroundColor: theme.backgroundSecondary }]}
      />
    </SettingsScreen>
  )
}

/**
 * The preview is as tall as the row, 104, and the row has no left padding, so the picture can
 * reach its edge.
 */
const styles = StyleSheet.create({
  item: { height: 104, maxHeight: 104, paddingLeft: 0 },
  preview: { width: 100, height: 104 },
  texts: { flex: 1, gap: 4, marginRight: 12 },
  title: { fontWeight: '500' },
})
