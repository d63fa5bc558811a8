import { useEffect } from 'react'
import { BackHandler } from 'react-native'
import { useLiveValueRef } from '#/foundations/hooks'

/** While active, takes the press of the hardware back button; the newest of several gets it. */
export function useBackPress(isActive: boolean, onBack: () => void): void {
  const onBackRef = useLiveValueRef(onBack)
  useEffect(() => {
    if (!isActive) {
      return
    }
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
      onBackRef.current()
      return true
    })
    return () => subscription.remove()
  }, [isActive])
}
