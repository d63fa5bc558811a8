enum ImpactFeedbackStyle {
  Light = 'light',
  Medium = 'medium',
  Heavy = 'heavy',
}

/** Silent: this app gives no haptic feedback of its own. */
export const Haptics = {
  ImpactFeedbackStyle,
  impactAsync: async (_style: ImpactFeedbackStyle): Promise<void> => {},
}
