/*
 * Draws the given vector drawing and passes the remaining props on unchanged. Without a drawing it
 * renders nothing, so callers can hand over an optional icon unchecked.
 */
import type { ComponentType } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'

export interface DrawingProps {
  color?: string
  width?: number | string
  height?: number | string
  style?: StyleProp<ViewStyle>
  viewBox?: string
  preserveAspectRatio?: string
}

/** A vector drawing as `#/ui/icons/drawing` makes it. */
export type Drawing = ComponentType<DrawingProps>

export type SvgIconProps = DrawingProps & { svg?: Drawing | null }

export function SvgIcon({ svg: Svg, ...rest }: SvgIconProps) {
  return Svg ? <Svg {...rest} /> : null
}
