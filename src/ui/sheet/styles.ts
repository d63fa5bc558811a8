/*
 * Builds the styles of a bottom sheet, its backdrop and its title row from the theme and the
 * contrast setting. The backdrop's zIndex of 199 keeps it just below the container's 200, so
 * raising one means checking the other. The outline shows only in high contrast. Three shadows of
 * falling strength come from one helper, and the views that carry them need the corner radius of
 * 12 that the container has too.
 */
import { StyleSheet, type ViewStyle } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import type { Theme } from '#/ui/themes/themes'

/**
 * iOS draws a shadow from the offset, opacity and radius, Android from the elevation, so both are
 * given. The shadow falls straight down: castShadow(3, 0.2, 10, 4) moves it by 3 and blurs it by
 * 10.
 */
const castShadow = (height: number, opacity: number, radius: number, elevation: number) =>
  ({
    shadowColor: '#3C4043',
    shadowOffset: { width: 0, height },
    shadowOpacity: opacity,
    shadowRadius: radius,
    elevation,
  }) satisfies ViewStyle

/** The styles of a bottom sheet and of its title row. */
export const BottomSheetStyles = (theme: Theme, isHighContrast: boolean) =>
  StyleSheet.create({
    container: {
      position: 'absolute',
      bottom: 0,
      alignSelf: 'center',
      width: '100%',
      height: '100%',
      maxWidth: 500,
      borderTopLeftRadius: 12,
      borderTopRightRadius: 12,
      backgroundColor: theme.backgroundElevated,
      borderColor: theme.borderSecondary,
      borderWidth: isHighContrast ? 1 : 0,
      zIndex: 200,
      overflow: 'visible',
    },
    expandedDrawer: {
      position: 'absolute',
      width: '100%',
      height: '100%',
      flexDirection: 'column',
      zIndex: 1,
    },
    commonShadowStyles: {
      backgroundColor: theme.backgroundElevated,
      borderTopLeftRadius: 12,
      borderTopRightRadius: 12,
    },
    shadow1: castShadow(3, 0.2, 10, 4),
    shadow2: castShadow(1.5, 0.1, 4, 2),
    shadow3: castShadow(0, 0.05, 0, 1),
    backdrop: {
      ...StyleSheet.absoluteFill,
      backgroundColor: theme.backgroundBackdrop,
      zIndex: 199,
    },
    backdropTouch: { width: '100%', height: '100%' },

    topRow: {
      width: '100%',
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      borderBottomWidth: 1,
      borderBottomColor: theme.borderSecondaryAlpha,
    },
    bottomSheetButton: {
      paddingVertical: 16,
      paddingHorizontal: Spacing.baseHorizontalMargin,
      justifyContent: 'center',
      alignItems: 'center',
    },
    bottomSheetButtonText: { color: theme.textInteractive, fontSize: 17, fontWeight: '500' },
    leftPaddingText: { textAlign: 'left' },
    rightPaddingText: { textAlign: 'right' },
    rightButtonIconWrapper: {
      width: 32,
      height: 32,
      borderRadius: 40,
      justifyContent: 'center',
      alignItems: 'center',
      marginHorizontal: Spacing.baseHorizontalMargin,
    },
  })
