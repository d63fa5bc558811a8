/*
 * Builds the top row of a sign-in sheet: logo, title and subtitle on the left, a close button on
 * the right. It holds no state; closing is left to the caller through `onClose`. Its colours come
 * from `LIGHT_THEME` rather than the current theme, so they match the light background the sheets
 * set for themselves.
 */
import { StyleSheet, View } from 'react-native'
import { Logo } from '#/sign-in/drawings'
import { CloseIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { BottomSheetTopRow } from '#/ui/sheet/BottomSheetTopRow'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { LIGHT_THEME } from '#/ui/themes/themes'

interface AuthSheetHeaderProps {
  title: string
  subtitle: string
  onClose: () => void
}

/** The sheets of the signed-out screen are light, whatever theme is chosen. */
export function AuthSheetHeader({ title, subtitle, onClose }: AuthSheetHeaderProps) {
  return (
    <BottomSheetTopRow
      rightButtonIcon={<SvgIcon svg={CloseIcon} color={LIGHT_THEME.iconSecondary} />}
      onRightButtonPress={onClose}
      centerChildren={false}
      topRowStyle={styles.row}
    >
      <View style={styles.content}>
        <Logo height={40} color="black" />
        <View style={styles.texts}>
          <SheetThemedText allowFontScaling={false} style={styles.title}>
            {title}
          </SheetThemedText>
          <SheetThemedText allowFontScaling={false} style={styles.subtitle}>
            {subtitle}
          </SheetThemedText>
        </View>
      </View>
    </BottomSheetTopRow>
  )
}

/**
 * `flexShrink` on both the content and the texts lets a long subtitle wrap within the row instead
 * of pushing past the close button.
 */
const styles = StyleSheet.create({
  row: { backgroundColor: LIGHT_THEME.backgroundPrimary },
  content: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingLeft: 16,
    paddingBottom: 6,
  },
  texts: { flexShrink: 1 },
  title: { color: LIGHT_THEME.text, fontSize: 16, fontWeight: '700' },
  subtitle: { color: LIGHT_THEME.secondaryText, fontSize: 14, fontWeight: '400' },
})
