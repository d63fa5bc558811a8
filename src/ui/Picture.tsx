/*
 * Hands the picture to React Native's `Image`, where `cover` crops whatever exceeds the box.
 */
import { Image } from 'react-native'
import type { Picture as PictureType } from './Picture.types'

export const Picture: PictureType = ({ uri, style, onLoad, onError }) => (
  <Image
    aria-hidden
    source={{ uri }}
    resizeMode="cover"
    style={style}
    onLoad={onLoad}
    onError={onError}
  />
)
