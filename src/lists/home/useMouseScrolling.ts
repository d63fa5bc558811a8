import type { Ref } from 'react'
import type { ScrollView } from 'react-native'

/** Fingers scroll by themselves. */
export const useMouseScrolling = (_snapInterval: number): Ref<ScrollView> | undefined => undefined
