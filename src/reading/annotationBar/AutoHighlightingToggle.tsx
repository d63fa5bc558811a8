/*
 * Shows the autohighlighting setting as a toggle row. A tap writes the opposite of the value last
 * rendered; the row doesn't wait for the write to finish.
 */
import { setIsAutoHighlightingEnabled } from '#/reading/annotationBar/autoHighlighting'
import { useIsAutoHighlightingEnabled } from '#/reading/page/pageInputs'
import { SettingsToggle } from '#/ui/settings-rows/SettingsToggle'

export function AutoHighlightingToggle() {
  const isEnabled = useIsAutoHighlightingEnabled()
  return (
    <SettingsToggle
      title="Toggle autohighlighting"
      toggleValue={isEnabled}
      onPress={() =>
        void setIsAutoHighlightingEnabled({ isEnabled: !isEnabled, userInteraction: 'tap' })
      }
    />
  )
}
