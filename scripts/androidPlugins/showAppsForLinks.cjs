const { withAndroidManifest } = require('expo/config-plugins')

/**
 * Android hides other apps from those that didn't ask for them: without this, nothing on the phone
 * seems to open a mail address or any other link that is no web page.
 */
module.exports = (config) =>
  withAndroidManifest(config, (manifestConfig) => {
    const { manifest } = manifestConfig.modResults
    manifest.queries = [
      ...(manifest.queries ?? []),
      {
        intent: [
          {
            action: [{ $: { 'android:name': 'android.intent.action.VIEW' } }],
            data: [{ $: { 'android:scheme': '*' } }],
          },
        ],
      },
    ]
    return manifestConfig
  })
