import { useWindowDimensions } from 'react-native'

export const useWindowHeight = (): number => useWindowDimensions().height
