const { withMainActivity } = require('expo/config-plugins')

const START = 'super.onCreate(null)\n  }'

/**
 * A screen that Android brings back, from the recent apps or after it had ended the app, is given the link
 * that once began it. A new link comes after it, before the app's code can hear of it, and so is kept.
 */
module.exports = (config) =>
  withMainActivity(config, (activityConfig) => {
    const { modResults } = activityConfig
    if (!modResults.contents.includes(START)) throw new Error(`MainActivity has no "${START}"`)
    modResults.contents = modResults.contents.replace(
      START,
      `val isFromRecents = intent.flags and android.content.Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY != 0
    if (savedInstanceState != null || isFromRecents) intent.setData(null)
    ${START}

  override fun onNewIntent(intent: android.content.Intent) {
    if (intent.data != null) setIntent(intent)
    super.onNewIntent(intent)
  }`,
    )
    return activityConfig
  })
