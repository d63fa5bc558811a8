import type { ViewStyle } from 'react-native'

/** A phone snaps by `snapToInterval`, and needs no styles for it. */
export const snappingList: ViewStyle = {}
export const snappingPage: ViewStyle = {}
