/*
 * Draws an SVG with the ordinary image view, fitted inside the given size.
 */
import { Image } from 'react-native'
import type { SvgImageProps } from './SvgImage.types'

export const SvgImage = ({ uri, width, height }: SvgImageProps) => (
  <Image source={{ uri }} resizeMode="contain" style={{ width, height }} />
)
