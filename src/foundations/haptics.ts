import { ImpactFeedbackStyle } from '#/platform/haptics/types'

/** Silent: this app gives no haptic feedback of its own. */
export const Haptics = {
  ImpactFeedbackStyle,
  impactAsync: async (_style: ImpactFeedbackStyle): Promise<void> => {},
}
