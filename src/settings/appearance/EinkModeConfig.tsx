/*
 * Shows the e-ink switches as a settings screen of their own.
 */
import { EinkModeViewContainer } from '#/settings/appearance/EinkModeViewContainer'
import { SettingsScreen } from '#/settings/SettingsScreen'

export const EinkModeConfig = () => (
  <SettingsScreen title="E-ink mode">
    <EinkModeViewContainer />
  </SettingsScreen>
)
