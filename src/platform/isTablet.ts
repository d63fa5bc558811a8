import { Dimensions } from 'react-native'

const MIN_TABLET_WIDTH = 500

const { width, height } = Dimensions.get('window')
/** Fixed when the app starts: later resizing doesn't turn a phone into a tablet, nor does holding it sideways. */
export const isTablet = Math.min(width, height) >= MIN_TABLET_WIDTH
