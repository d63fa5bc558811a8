/*
 * Shows a title between two side boxes, with an optional back button on the left and the caller's
 * button on the right. The sides get the same width even when empty, because a difference between
 * them would shift the title from the middle.
 */
import { StackActions, useNavigation } from '@react-navigation/native'
import type { ReactNode } from 'react'
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import { BackIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { HeaderThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'
import { HEADER_BUTTON_TOUCH } from '#/ui/touchArea'

const MIN_SIDE_WIDTH = 30

interface SettingsHeaderProps {
  title: string
  canGoBack?: boolean
  /** The width kept on both sides, which holds the title in the middle. */
  buttonsMaxWidth?: number
  /**
   * Has to fit into the side width, 30 unless `buttonsMaxWidth` says more.
   */
  rightButton?: ReactNode
  inverseTheme?: boolean
}

export function SettingsHeader({
  title,
  canGoBack = false,
  buttonsMaxWidth,
  rightButton,
  inverseTheme = false,
}: SettingsHeaderProps) {
  const styles = useStyleWithTheme(makeStyles, inverseTheme)
  // A `buttonsMaxWidth` of 0 also falls back to the minimum.
  const sideWidth = buttonsMaxWidth || MIN_SIDE_WIDTH
  const sideStyle = { width: sideWidth, maxWidth: sideWidth }
  return (
    <View style={styles.header}>
      <View style={sideStyle}>{canGoBack ? <SettingsBackButton /> : null}</View>
      <HeaderThemedText role="heading" numberOfLines={1} style={styles.title}>
        {title}
      </HeaderThemedText>
      <View style={sideStyle}>{rightButton}</View>
    </View>
  )
}

function SettingsBackButton() {
  const theme = useTheme()
  const navigation = useNavigation()
  // Pop is a stack action, which tab navigators don't handle, so a press removes a screen from a
  // stack rather than going back to an earlier tab.
  return (
    <TouchableOpacity
      role="button"
      aria-label="Back"
      {...HEADER_BUTTON_TOUCH}
      onPress={() => navigation.dispatch(StackActions.pop())}
    >
      <SvgIcon svg={BackIcon} color={theme.iconSecondary} />
    </TouchableOpacity>
  )
}

/**
 * `flexShrink` lets a long title give way and be cut to its one line, instead of pressing on the
 * sides.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    header: {
      height: 44,
      width: '100%',
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      paddingHorizontal: Spacing.baseHorizontalMargin - 8,
    },
    title: { color: theme.text, fontSize: 17, fontWeight: '600', flexShrink: 1 },
  })
