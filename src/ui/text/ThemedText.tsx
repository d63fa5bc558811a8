/*
 * Draws a text in the theme's colours, or a block in its place while it loads. ThemedText composes
 * one style for both cases: textColor chooses the colour, and the caller's style is laid on last.
 * The variants at the end differ from it only in how far the system's text-size setting may
 * enlarge them.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, type TextProps, type TextStyle, View } from 'react-native'
import { MaxFontSizeMultiplier } from '#/ui/text/fontScale'
import { interfaceFont } from '#/ui/text/interfaceFont'
import type { Theme } from '#/ui/themes/themes'
import { useTheme } from '#/ui/theming'

export interface ThemedTextProps extends TextProps {
  secondary?: boolean
  tertiary?: boolean
  error?: boolean
  size?: number
  /** Draws a block of the size that the text will have. */
  loading?: boolean
}

export function ThemedText({
  secondary = false,
  tertiary = false,
  error = false,
  size,
  loading = false,
  style,
  children,
  maxFontSizeMultiplier = MaxFontSizeMultiplier.BASE,
  ...rest
}: ThemedTextProps) {
  const theme = useTheme()
  // Later entries win, so the caller's style can replace even the themed colour. A size of 0
  // counts as none.
  const composedStyle = [
    styles.text,
    { color: textColor(theme, { secondary, tertiary, error }) },
    size ? { fontSize: size } : undefined,
    style,
  ]
  if (loading) {
    return <LoadingThemedText style={composedStyle}>{children}</LoadingThemedText>
  }
  return (
    <Text {...rest} style={composedStyle} maxFontSizeMultiplier={maxFontSizeMultiplier}>
      {children}
    </Text>
  )
}

export function textColor(
  theme: Theme,
  { secondary, tertiary, error }: { secondary: boolean; tertiary: boolean; error: boolean },
): string {
  // The flags may be set together: error beats tertiary, and tertiary beats secondary.
  if (error) {
    return theme.textError
  }
  if (tertiary) {
    return theme.textTertiary
  }
  return secondary ? theme.secondaryText : theme.text
}

/**
 * The children are laid out but invisible, and their extent gives the block its own. The hiding
 * style comes last, or an opacity from the caller could show the text.
 */
function LoadingThemedText({
  style,
  children,
}: {
  style: TextProps['style']
  children?: ReactNode
}) {
  const theme = useTheme()
  return (
    <View style={[styles.loadingBlock, { backgroundColor: theme.backgroundTertiary }]}>
      <Text
        style={[style, styles.loadingText]}
        maxFontSizeMultiplier={MaxFontSizeMultiplier.BASE}
        aria-hidden
      >
        {children}
      </Text>
    </View>
  )
}

/**
 * The multiplier stands before the props, so a caller can still give another.
 */
export function ThemedTextXS(props: ThemedTextProps) {
  return <ThemedText maxFontSizeMultiplier={MaxFontSizeMultiplier.XS} {...props} />
}

/** Every text inside a bottom sheet. */
export const SheetThemedText = ThemedTextXS

/** Titles of screens and settings. */
export const HeaderThemedText = ThemedTextXS

const styles = StyleSheet.create({
  text: { ...interfaceFont, fontWeight: '400' } satisfies TextStyle,
  loadingBlock: { borderRadius: 4, marginVertical: 1, overflow: 'visible' },
  loadingText: { opacity: 0 },
})
