import { useEffect, useState } from 'react'
import { AppState, Dimensions } from 'react-native'

/** How far the system's text-size setting may enlarge a text. */
export const MaxFontSizeMultiplier = {
  BASE: 1.5,
  S: 1.35,
  XS: 1.2,
  NONE: 1,
} as const

export const clampFontScale = (scale: number) =>
  Math.min(Math.max(scale, 1), MaxFontSizeMultiplier.BASE)

/** For boxes of a fixed height that have to grow with their text. */
export function useFontScale(): number {
  const [fontScale, setFontScale] = useState(readFontScale)
  useEffect(() => {
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active') {
        setFontScale(readFontScale())
      }
    })
    return () => subscription.remove()
  }, [])
  return fontScale
}

const readFontScale = () => clampFontScale(Dimensions.get('window').fontScale)
