const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins')

/**
 * Many older sites have the pictures and sounds of their pages only on plain HTTP. So does the local server, which
 * `adb reverse` puts on the phone's own address.
 */
module.exports = (config) =>
  withAndroidManifest(config, (manifestConfig) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(manifestConfig.modResults)
    application.$['android:usesCleartextTraffic'] = 'true'
    return manifestConfig
  })
