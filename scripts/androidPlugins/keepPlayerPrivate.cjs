const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins')

/**
 * The player's library opens its service to every app on the phone, and tells whoever connects with which
 * headers it asks for the sound: the person's session is among them.
 */
module.exports = (config) =>
  withAndroidManifest(config, (manifestConfig) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(manifestConfig.modResults)
    application.service = [
      ...(application.service ?? []),
      {
        $: {
          'android:name': 'com.doublesymmetry.trackplayer.service.MusicService',
          'android:exported': 'false',
          'tools:replace': 'android:exported',
        },
      },
    ]
    return manifestConfig
  })
