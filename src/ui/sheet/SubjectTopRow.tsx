/*
 * Draws the head of a sheet: an icon, a title of up to two lines and a close button, with a border
 * below. It doesn't close anything itself; the caller's `onClose` has to do that.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import { IconButton } from '#/ui/IconButton'
import { CloseIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

interface SubjectTopRowProps {
  /**
   * Drawn as given, so the caller sets its size and colour.
   */
  icon: ReactNode
  title: string
  isBold?: boolean
  onClose: () => void
}

/** The head of a sheet of actions, which shows what they act on. */
export function SubjectTopRow({ icon, title, isBold = false, onClose }: SubjectTopRowProps) {
  const theme = useTheme()
  // The border colour depends on the theme, so it is added here and not in the styles below, which
  // are made once.
  return (
    <View style={[styles.row, { borderBottomColor: theme.borderSecondaryAlpha }]}>
      {icon}
      <SheetThemedText numberOfLines={2} style={[styles.title, isBold && styles.bold]}>
        {title}
      </SheetThemedText>
      <IconButton secondary aria-label="Close" style={styles.close} onPress={onClose}>
        <SvgIcon svg={CloseIcon} color={theme.iconSecondary} />
      </IconButton>
    </View>
  )
}

/**
 * `flex: 1` lets the head fill the sheet's top row, which lays its children out in a row.
 */
const styles = StyleSheet.create({
  row: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    paddingTop: 12,
    paddingBottom: 8,
    paddingLeft: Spacing.baseHorizontalMargin,
    borderBottomWidth: 1,
  },
  // A browser would make room for the longest word.
  title: { flex: 1, minWidth: 0, marginLeft: 12, fontSize: 13, lineHeight: 18 },
  bold: { fontWeight: '600' },
  close: { paddingVertical: 10 },
})
