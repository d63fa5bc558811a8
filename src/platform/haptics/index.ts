import { selectionAsync } from 'expo-haptics'
import type { HapticEngine } from './types'

export const hapticEngine: HapticEngine = {
  // A device that can't vibrate is no failure of the app.
  selection: () => void selectionAsync().catch(() => {}),
}
