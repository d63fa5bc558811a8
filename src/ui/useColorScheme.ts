import { useEffect, useState } from 'react'
import { Appearance, type ColorSchemeName } from 'react-native'

/** The operating system's colour scheme. A quick flip there and back changes nothing here. */
export function useColorScheme(delayInMs = 500): ColorSchemeName | null | undefined {
  const [scheme, setScheme] = useState(() => Appearance.getColorScheme())
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    const subscription = Appearance.addChangeListener(({ colorScheme }) => {
      clearTimeout(timer)
      timer = setTimeout(() => setScheme(colorScheme), delayInMs)
    })
    return () => {
      clearTimeout(timer)
      subscription.remove()
    }
  }, [delayInMs])
  return scheme
}
