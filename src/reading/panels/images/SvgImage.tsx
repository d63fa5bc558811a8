import { SvgUri, SvgXml } from 'react-native-svg'
import { base64ToBytes } from '#/platform/files/base64'
import type { SvgImageProps } from './SvgImage.types'

/** The platform's own image view knows no drawings. */
export function SvgImage({ uri, ...size }: SvgImageProps) {
  const [, content] = uri.split(';base64,')
  // The library itself would read every byte of it as a letter.
  return content ? (
    <SvgXml xml={new TextDecoder().decode(base64ToBytes(content))} {...size} />
  ) : (
    <SvgUri uri={uri} {...size} />
  )
}
