export enum ImpactFeedbackStyle {
  Light = 'light',
  Medium = 'medium',
  Heavy = 'heavy',
}

/** Never fails: a device that can't be felt is silent. */
export interface HapticEngine {
  impact(style: ImpactFeedbackStyle): void
  selection(): void
}
