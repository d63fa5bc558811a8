import type { Ref } from 'react'
import type { ScrollView } from 'react-native'

/** A phone's strip comes to rest at a page by itself. */
export const useStripRef = (_snapInterval: number): Ref<ScrollView> | undefined => undefined
