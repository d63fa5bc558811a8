import type { RefObject } from 'react'
import type { View } from 'react-native'

/** For what is drawn but can't be seen; phones have no focus to keep out of it. */
export function useInert(_view: RefObject<View | null>, _isInert: boolean): void {}
