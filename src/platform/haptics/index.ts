import { impactAsync, selectionAsync } from 'expo-haptics'
import type { HapticEngine } from './types'

export { ImpactFeedbackStyle } from './types'

/** A device that can't vibrate is no failure of the app. */
const ignore = () => {}

export const hapticEngine: HapticEngine = {
  impact: (style) =>
    void impactAsync(style as unknown as Parameters<typeof impactAsync>[0]).catch(ignore),
  selection: () => void selectionAsync().catch(ignore),
}
