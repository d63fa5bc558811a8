import type { ViewProps } from 'react-native'

export interface LoopingProps extends ViewProps {
  /** Once around, or in and out of sight. */
  movement: 'turn' | 'pulse'
}

export const DURATIONS = { turn: 900, pulse: 1700 }
