/**
 * The launcher icons that a person can choose from, as a plugin of the Android build. It runs the two
 * Android steps of expo-alternate-app-icons; the package's whole plugin would also write into its own folder.
 */
const { AndroidConfig, withAndroidColorsNight } = require('expo/config-plugins')
const {
  withAdaptiveIconsGenerator,
} = require('expo-alternate-app-icons/plugin/build/android/withAdaptiveIconsGenerator')
const {
  withAndroidManifestUpdate,
} = require('expo-alternate-app-icons/plugin/build/android/withAndroidManifestUpdate')

/** The colour behind each icon's drawing, by day and by night. */
const ICONS = [
  { name: 'AppIconModern', light: '#FFF7E0', dark: '#1F2023' },
  { name: 'AppIconModernDark', light: '#1F2023', dark: '#1F2023' },
  { name: 'AppIconClassic', light: '#EEF3FE', dark: '#101B33' },
  { name: 'AppIconClassicDark', light: '#101B33', dark: '#101B33' },
]

const withNightColors = (config) =>
  withAndroidColorsNight(config, (mod) => {
    for (const { name, dark } of ICONS) {
      mod.modResults = AndroidConfig.Colors.assignColorValue(mod.modResults, {
        name: `iconBackground${name}`,
        value: dark,
      })
    }
    return mod
  })

module.exports = (config) => {
  const icons = ICONS.map(({ name, light }) => ({
    name,
    android: { foregroundImage: `./assets/icons/launcher/${name}.png`, backgroundColor: light },
  }))
  const withAliases = withAndroidManifestUpdate(
    config,
    ICONS.map(({ name }) => name),
  )
  return withNightColors(withAdaptiveIconsGenerator(withAliases, icons))
}
module.exports.ICONS = ICONS
