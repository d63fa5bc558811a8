import type { RefObject } from 'react'
import type { View } from 'react-native'

/** Phones have no focus that a Tab key moves. */

export function useHeldFocus(_view: RefObject<View | null>, _isActive: boolean): void {}

export function useFocusReturn(_isAway: boolean): void {}

export function useKeysInPage(_view: RefObject<View | null>, _pageId: string | undefined): void {}
