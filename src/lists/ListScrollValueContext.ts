import { createContext, useMemo } from 'react'
import { Animated } from 'react-native'

/** How far the list on screen is scrolled, for the tab bar below the lists of one group. */
export const ListScrollValueContext = createContext(new Animated.Value(0))

export const useNewScrollValue = (): Animated.Value => useMemo(() => new Animated.Value(0), [])
