import type { ReactNode } from 'react'
import {
  type StyleProp,
  type TextStyle,
  TouchableOpacity,
  View,
  type ViewStyle,
} from 'react-native'
import { BottomSheetActionButton } from '#/ui/sheet/BottomSheetActionButton'
import { BottomSheetStyles } from '#/ui/sheet/styles'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useStyleWithTheme } from '#/ui/theming'

export interface BottomSheetTopRowProps {
  /** A side has a button only with both its text (or icon) and its action. */
  leftButtonText?: string
  onLeftButtonPress?: () => void
  leftButtonTextStyle?: StyleProp<TextStyle>
  rightButtonText?: string
  /** Drawn instead of the right button's text, which then names it; without one it is "Close". */
  rightButtonIcon?: ReactNode
  onRightButtonPress?: () => void
  rightButtonDisabled?: boolean
  rightButtonTextStyle?: StyleProp<TextStyle>
  rightButtonTestId?: string
  topRowStyle?: StyleProp<ViewStyle>
  /** Keeps the title in the middle when only one side has a button. */
  centerChildren?: boolean
  /** A side without a button takes no room at all. */
  disablePadding?: boolean
  /** The title. */
  children?: ReactNode
}

/** Title and buttons of a sheet, for its `topRowComponent`. */
export function BottomSheetTopRow({
  leftButtonText,
  onLeftButtonPress,
  leftButtonTextStyle,
  rightButtonText = '',
  rightButtonIcon,
  onRightButtonPress,
  rightButtonDisabled = false,
  rightButtonTextStyle,
  rightButtonTestId,
  topRowStyle,
  centerChildren = true,
  disablePadding = false,
  children,
}: BottomSheetTopRowProps) {
  const styles = useStyleWithTheme(BottomSheetStyles)

  const twinOf = (text: string, side: 'left' | 'right') =>
    disablePadding ? null : (
      <BottomSheetPadding text={text} side={side} disabled={!centerChildren} />
    )

  const leftSide =
    leftButtonText && onLeftButtonPress ? (
      <BottomSheetActionButton
        text={leftButtonText}
        onPress={onLeftButtonPress}
        style={[leftButtonTextStyle, styles.leftPaddingText]}
      />
    ) : (
      twinOf(rightButtonText, 'left')
    )

  let rightSide: ReactNode
  if (onRightButtonPress && rightButtonIcon) {
    rightSide = (
      <TouchableOpacity
        role="button"
        aria-label={rightButtonText || 'Close'}
        style={styles.rightButtonIconWrapper}
        onPress={() => onRightButtonPress()}
        testID={rightButtonTestId}
      >
        {rightButtonIcon}
      </TouchableOpacity>
    )
  } else if (onRightButtonPress && rightButtonText) {
    rightSide = (
      <BottomSheetActionButton
        text={rightButtonText}
        onPress={onRightButtonPress}
        disabled={rightButtonDisabled}
        style={[rightButtonTextStyle, styles.rightPaddingText]}
        testID={rightButtonTestId}
      />
    )
  } else {
    rightSide = twinOf(leftButtonText ?? '', 'right')
  }

  return (
    <View style={[styles.topRow, topRowStyle]}>
      {leftSide}
      {children}
      {rightSide}
    </View>
  )
}

/** An invisible copy of the other side's button. It gives way before the title does. */
function BottomSheetPadding({
  text,
  disabled,
  side,
}: {
  text: string
  disabled: boolean
  side: 'left' | 'right'
}) {
  const styles = useStyleWithTheme(BottomSheetStyles)
  if (disabled) {
    return null
  }
  return (
    <View style={[styles.bottomSheetButton, { flexShrink: 1000 }]} aria-hidden>
      <SheetThemedText
        numberOfLines={1}
        style={[
          styles.bottomSheetButtonText,
          side === 'left' ? styles.leftPaddingText : styles.rightPaddingText,
          { opacity: 0 },
        ]}
      >
        {text}
      </SheetThemedText>
    </View>
  )
}
