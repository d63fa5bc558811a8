/*
 * Puts the theme tiles and the rows for the focused document into the appearance sheet. The
 * document is selected here once and handed to EnhancedTextOptions, while useIsEnhancedTextMode
 * sets the height, since enhanced text brings more rows.
 */
import { StyleSheet, View } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import { SubMenu } from '#/foundations/screenEnums'
import { isTablet } from '#/platform/isTablet'
import { EnhancedTextOptions } from '#/settings/appearance/EnhancedTextOptions'
import { ThemeSelector } from '#/settings/appearance/ThemeSelector'
import { useIsEnhancedTextMode } from '#/settings/appearance/useIsEnhancedTextMode'
import { useFocusedPartialDocument } from '#/store/documentHooks'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { useTheme } from '#/ui/theming'

/** The document stays in sight and in reach behind it, so that every change can be judged at once. */
export function ReadingStyleSheet() {
  const theme = useTheme()
  const [doc] = useFocusedPartialDocument([
    'id',
    'source_specific_data',
    'category',
    'isPaginatedMode',
    'url',
  ])
  // The height below is 600 for enhanced text and 400 otherwise, plus 100 on a tablet, so 700 at
  // most. Without a document this is false, which gives the lower height.
  const isEnhanced = useIsEnhancedTextMode(doc)
  return (
    <TitledSheet
      sheet={SubMenu.StyleSettings}
      title="Customize appearance"
      openHeight={(isEnhanced ? 600 : 400) + (isTablet ? 100 : 0)}
      followsOpenHeight
      backdrop={false}
      shadow
    >
      <ThemeSelector />
      <View style={[styles.divider, { backgroundColor: theme.borderSecondary }]} />
      {doc ? <EnhancedTextOptions doc={doc} /> : null}
    </TitledSheet>
  )
}

/**
 * The negative margin extends the line past the content by the base margin on both sides.
 */
const styles = StyleSheet.create({
  divider: {
    height: StyleSheet.hairlineWidth,
    marginTop: 16,
    marginHorizontal: -Spacing.baseHorizontalMargin,
  },
})
