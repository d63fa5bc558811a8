/*
 * Lets the reader assign an action to each of two headphone gestures. Both radio groups offer the
 * same actions, and a choice is stored under the gesture's name, from where the hook brings it
 * back as the marked item.
 */
import { View } from 'react-native'
import { HEADPHONE_ACTIONS, useHeadphoneGestures } from '#/settings/preferences/headphoneGestures'
import { Caption, Explanation, SettingsScreen } from '#/settings/SettingsScreen'
import { updateHeadphoneGesture } from '#/store/settings/settings'
import { RadioButtonGroup } from '#/ui/settings-rows/RadioButtonGroup'

/**
 * The names double as keys of the stored gestures. Being const, they keep their literal types, so
 * indexing the actions and calling the updater are both checked by the compiler.
 */
const GESTURES = [
  { name: 'nextTrack', caption: 'Double tap / Next track' },
  { name: 'previousTrack', caption: 'Triple tap / Previous track' },
] as const

export function HeadphoneGesturesConfig() {
  // Holds an action for each gesture even before anything is stored, because the hook falls back
  // to defaults. The groups are independent: giving both gestures the same action is not prevented
  // here.
  const actions = useHeadphoneGestures()
  return (
    <SettingsScreen title="Headphone gestures">
      <Explanation>
        When listening using text-to-speech, you can use headphone gestures to jump forward or
        backward or highlight the currently spoken paragraph.
      </Explanation>
      <Explanation size={15}>
        On most headphones, you activate "Next track" with a double tap (Airpods, Galaxy Buds) or a
        double click (Airpods Pro), and "Previous track" with a triple tap or triple click.
      </Explanation>
      {GESTURES.map(({ name, caption }) => (
        <View key={name} role="radiogroup" aria-label={caption}>
          <Caption>{caption}</Caption>
          <RadioButtonGroup
            items={HEADPHONE_ACTIONS}
            currentValue={actions[name]}
            onChange={(action) => void updateHeadphoneGesture({ name, action })}
          />
        </View>
      ))}
    </SettingsScreen>
  )
}
