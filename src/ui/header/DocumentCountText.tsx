import { useRef } from 'react'
import { Animated, type TextProps } from 'react-native'
import { interfaceFont } from '#/ui/text/interfaceFont'

interface DocumentCountTextProps {
  /** Null until it is counted; later the last count stays while a new one is awaited. */
  documentListLength?: number | null
  style?: Animated.WithAnimatedValue<TextProps['style']>
  maxFontSizeMultiplier?: number
}

export function DocumentCountText({
  documentListLength,
  style,
  maxFontSizeMultiplier,
}: DocumentCountTextProps) {
  const lastCount = useRef('...')
  if (documentListLength != null) {
    lastCount.current = String(documentListLength)
  }
  return (
    <Animated.Text
      style={[interfaceFont, style]}
      maxFontSizeMultiplier={maxFontSizeMultiplier}
    >{` ${lastCount.current}`}</Animated.Text>
  )
}
