const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins')

/**
 * Android would make the screen anew whenever a keyboard with arrow keys falls asleep or wakes up, and what
 * somebody is typing in a sheet would be gone.
 */
module.exports = (config) =>
  withAndroidManifest(config, (manifestConfig) => {
    const activity = AndroidConfig.Manifest.getMainActivityOrThrow(manifestConfig.modResults)
    activity.$['android:configChanges'] += '|navigation'
    return manifestConfig
  })
