import type { RefObject } from 'react'
import type { View } from 'react-native'

/** A phone reads a list out as it stands on the screen. */
export function useCellOrder(_cell: RefObject<View | null>, _index: number): void {}
