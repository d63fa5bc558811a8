import { createContext, useContext } from 'react'

/** When the open document was opened, in milliseconds; 0 outside the reading screen. */
export const LoadingTimeContext = createContext(0)

export const useComponentStartLoadTime = (): number => useContext(LoadingTimeContext)
