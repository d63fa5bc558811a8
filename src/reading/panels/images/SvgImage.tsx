import { SvgUri } from 'react-native-svg'
import type { SvgImageProps } from './SvgImage.types'

/** The platform's own image view knows no drawings. */
export const SvgImage = ({ uri, width, height }: SvgImageProps) => (
  <SvgUri uri={uri} width={width} height={height} />
)
