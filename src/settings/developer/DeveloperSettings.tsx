/*
 * Lists the switches and tools for developers. Most switches are flags in the client state,
 * flipped by key through one helper; CPU throttling and review debugging have hooks and toggles of
 * their own. The last rows reset the review data and lead to the two database tools.
 */
import { useNavigation } from '@react-navigation/native'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { ActionRow, SettingsScreen } from '#/settings/SettingsScreen'
import {
  useIsMobileAppReviewDebugging,
  useIsMobileCPUThrottled,
} from '#/store/settings/developerSettings'
import { setHasBeenShownReview, toggleMobileDeveloperSetting } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'
import type { MobileDeveloperSettings } from '#/store/state/stateTree'
import { toggleAppReviewDebugMode, toggleIsMobileCPUThrottled } from '#/store/transientState'
import { List } from '#/ui/list/List'
import { SettingsButton } from '#/ui/settings-rows/SettingsButton'
import { SettingsToggle } from '#/ui/settings-rows/SettingsToggle'

export function DeveloperSettings() {
  const navigation = useNavigation()
  // Selects the whole settings object, so a change to one flag renders all the switches again.
  const settings = globalState(({ client }) => client.mobileDeveloperSettings)
  // A plain function that returns an element, called during render rather than used as a
  // component, so the switches keep their identity between renders. A flag that was never set
  // shows as off. The key is typed, so a misspelt flag does not compile.
  const toggle = (title: string, key: keyof MobileDeveloperSettings) => (
    <SettingsToggle
      title={title}
      numberOfLines={2}
      toggleValue={Boolean(settings[key])}
      onPress={() => void toggleMobileDeveloperSetting(key, { userInteraction: 'tap' })}
    />
  )
  // The two hooks inside this markup run on each render and in the same order; they must not be
  // moved behind a condition. The CPU switch gets its handler in development and test builds, and
  // elsewhere it shows its value with no handler. Resetting the review data writes false outright,
  // so pressing it twice does no more than pressing it once.
  return (
    <SettingsScreen title="Developer Settings">
      <List>
        {toggle('Show reading view loading times', 'showReadingViewLoadingTime')}
        {toggle('Show inspector alert on webview load', 'showInspectorAlertInWebview')}
        {toggle('Show FPS (frames per second) counter', 'showFpsCounter')}
        {toggle('Show WPM meter', 'showWpmMeter')}
        {toggle('Show PDF File fetch times', 'showPdfFileFetchedTime')}
        <SettingsToggle
          title="Throttle CPU"
          toggleValue={useIsMobileCPUThrottled()}
          onPress={isDevOrTest ? toggleIsMobileCPUThrottled : undefined}
        />
        {toggle('Simulate slow chunk loading', 'simulateSlowChunkLoading')}
        {toggle('Log FPS inside webview', 'logWebviewFPS')}
        {toggle('Disable XP Tracking', 'disableXpTracking')}
        <SettingsToggle
          title="Debug In-App Reviews"
          toggleValue={useIsMobileAppReviewDebugging()}
          onPress={toggleAppReviewDebugMode}
        />
        <ActionRow
          title="Reset In-App Review Data"
          onPress={() => void setHasBeenShownReview(false, { userInteraction: 'click' })}
        />
        <SettingsButton
          title="Database Query Optimizer"
          size="medium"
          onPress={() => navigation.navigate('DatabaseQueryOptimizer')}
        />
        <SettingsButton
          title="Database Query Explorer"
          size="medium"
          onPress={() => navigation.navigate('DatabaseExplorer')}
        />
      </List>
    </SettingsScreen>
  )
}
