import type { ViewStyle } from 'react-native'

/**
 * For a box of a fixed size: a change inside doesn't make the browser paint the boxes around it again.
 * The margin is for the dot of the progress bar, which reaches over the edge.
 */
export const selfContained = { contain: 'strict', overflowClipMargin: '8px' } as ViewStyle
