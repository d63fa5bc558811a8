import type { ComponentType } from 'react'
import type { ImageStyle, StyleProp } from 'react-native'

/** A picture from an address, which fills its box and says nothing to a screen reader. */
export type Picture = ComponentType<{
  uri: string
  style: StyleProp<ImageStyle>
  onLoad?: () => void
  onError?: () => void
}>
