import type { RefObject } from 'react'
import type { View } from 'react-native'

/** A phone lays out also what another screen covers. */
export function useLastSize(_cell: RefObject<View | null>): void {}
