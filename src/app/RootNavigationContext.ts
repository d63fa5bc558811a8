import { createContext } from 'react'

/** Tells the focused route from anywhere; absent until the navigation container stands. */
export const RootNavigationContext = createContext<{
  getCurrentRoute?: () => { name: string } | undefined
}>({})
