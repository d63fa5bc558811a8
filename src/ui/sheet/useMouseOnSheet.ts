import type { Ref } from 'react'
import type { View } from 'react-native'
import type { SharedValue } from 'react-native-reanimated'
import type { SheetPoints } from '#/ui/sheet/geometry'

export interface MouseOnSheetOptions {
  isEnabled: boolean
  position: SharedValue<number>
  points: SharedValue<SheetPoints>
  topRowHeight: SharedValue<number>
  isContentOverscrolled: SharedValue<boolean>
}

/** Only browsers have a mouse wheel. Gives the reference for the sheet's outermost view. */
export function useMouseOnSheet(_options: MouseOnSheetOptions): Ref<View> | undefined {
  return undefined
}
