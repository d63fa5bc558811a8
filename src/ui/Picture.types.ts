import type { ComponentType } from 'react'
import type { ImageStyle, StyleProp } from 'react-native'

/** A picture from an address, which fills its box and says nothing to a screen reader. */
export type Picture = ComponentType<{
  uri: string
  style: StyleProp<ImageStyle>
  /** When it can be seen, which for a large one is well after it has arrived. */
  onLoad?: () => void
  onError?: () => void
}>
