import type { ViewStyle } from 'react-native'

/** For a box of a fixed size. A phone draws each view by itself anyway. */
export const selfContained: ViewStyle = {}
