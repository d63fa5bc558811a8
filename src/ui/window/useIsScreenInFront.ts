import { NavigationContext } from '@react-navigation/native'
import { useCallback, useContext, useSyncExternalStore } from 'react'

/** Whether no other screen lies over the one around; true outside all screens. */
export function useIsScreenInFront(): boolean {
  const navigation = useContext(NavigationContext)
  const subscribe = useCallback(
    (onChange: () => void) => {
      const stopFocus = navigation?.addListener('focus', onChange)
      const stopBlur = navigation?.addListener('blur', onChange)
      return () => {
        stopFocus?.()
        stopBlur?.()
      }
    },
    [navigation],
  )
  return useSyncExternalStore(subscribe, () => navigation?.isFocused() ?? true)
}
