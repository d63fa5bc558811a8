/**
 * Shared by both variants of SvgImage, so that callers can use either.
 */
export interface SvgImageProps {
  uri: string
  width: number
  height: number
}
