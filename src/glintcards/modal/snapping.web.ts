/*
 * Snaps by CSS in a browser, where a flick stops at the next page styled with `snappingPage`.
 */
import type { ViewStyle } from 'react-native'

export const snappingList = { scrollSnapType: 'x mandatory' } as ViewStyle
export const snappingPage = { scrollSnapAlign: 'center', scrollSnapStop: 'always' } as ViewStyle
