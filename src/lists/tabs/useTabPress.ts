import type { NavigationProp, ParamListBase } from '@react-navigation/native'
import { useEffect, useRef } from 'react'

/** The press of the tab at the foot of the app that is open already. */
export function useTabPress(navigation: NavigationProp<ParamListBase>, onPress: () => void): void {
  const latest = useRef(onPress)
  latest.current = onPress
  useEffect(() => {
    const parent = navigation.getParent()
    const removers = [parent, parent?.getParent()].map((navigator) =>
      // Only the tab navigator emits it, which the general type doesn't know.
      navigator?.addListener('tabPress' as 'focus', () => {
        if (navigation.isFocused()) {
          latest.current()
        }
      }),
    )
    return () => {
      for (const remove of removers) {
        remove?.()
      }
    }
  }, [navigation])
}
