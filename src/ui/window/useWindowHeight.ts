import { useSafeAreaFrame } from 'react-native-safe-area-context'

/** The app draws behind the system's bars, which older Androids leave out of the window's height. */
export const useWindowHeight = (): number => useSafeAreaFrame().height
