import { Dimensions } from 'react-native'

const MIN_TABLET_WIDTH = 500

/** Fixed when the app starts: later rotation or resizing doesn't turn a phone into a tablet. */
export const isTablet = Dimensions.get('window').width >= MIN_TABLET_WIDTH
