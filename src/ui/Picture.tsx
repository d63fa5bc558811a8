import { Image } from 'react-native'
import type { Picture as PictureType } from './Picture.types'

export const Picture: PictureType = ({ uri, style, onError }) => (
  <Image aria-hidden source={{ uri }} resizeMode="cover" style={style} onError={onError} />
)
