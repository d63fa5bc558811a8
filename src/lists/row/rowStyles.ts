/*
 * Builds the style sheet of a list row from the theme and the font scale. The row has a fixed
 * height, so the boxes that hold its text get heights or limits multiplied by the same scale,
 * while paddings and margins stay constant. Title and tag figures come from the shared title
 * style, so that what is drawn agrees with what was measured.
 */
import { StyleSheet } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import { selfContained } from '#/lists/row/selfContained'
import { TAG_GAP, TAG_PADDING, TAG_TEXT, TITLE_TEXT } from '#/lists/row/titleStyle'
import { interfaceFont } from '#/ui/text/interfaceFont'
import type { Theme } from '#/ui/themes/themes'

/** At font scale 1. */
export const BASE_ROW_HEIGHT = 162
export const ROW_SEPARATOR_HEIGHT = 6

const PADDING_TOP = 12
const SOURCE_ROW_HEIGHT = 20
/**
 * Equals half of UNSEEN_DOT_SIZE, and the dot's position relies on that. At scale 1 the dot starts
 * at 12 + 20 + 11 = 43 and has its centre at 47; the title line starts at 12 + 20 + 4 = 36 and has
 * its centre at 47 too. Changing one of the two alone moves the dot off the line's middle.
 */
const SOURCE_ROW_MARGIN = 4
const UNSEEN_DOT_SIZE = 8

/**
 * Colours and heights are fixed in the result, so a new theme or font scale needs a new call.
 */
export const makeRowStyles = (theme: Theme, fontScale: number) => {
  // Spread before the other figures of a style, so that a later fontWeight, as in the source name
  // or the title, replaces the 400.
  const text = { ...interfaceFont, fontWeight: '400' } as const
  const smallText = { ...text, color: theme.secondaryText, fontSize: 13, lineHeight: 18 }
  return StyleSheet.create({
    row: {
      ...selfContained,
      width: '100%',
      height: BASE_ROW_HEIGHT * fontScale,
      paddingTop: PADDING_TOP,
      paddingHorizontal: Spacing.baseHorizontalMargin,
      justifyContent: 'space-between',
    },
    hidden: { opacity: 0 },
    unseenDot: {
      position: 'absolute',
      left: 4,
      // In the middle of the title's first line.
      top: PADDING_TOP + (SOURCE_ROW_HEIGHT + TITLE_TEXT.lineHeight / 2) * fontScale,
      width: UNSEEN_DOT_SIZE,
      height: UNSEEN_DOT_SIZE,
      borderRadius: UNSEEN_DOT_SIZE,
      backgroundColor: theme.iconInteractive,
    },
    sourceRow: {
      height: SOURCE_ROW_HEIGHT * fontScale,
      marginBottom: SOURCE_ROW_MARGIN,
      flexDirection: 'row',
      alignItems: 'center',
    },
    sourceName: {
      flexShrink: 1,
      marginLeft: 8,
      marginRight: 12,
      ...text,
      color: theme.secondaryText,
      fontSize: 11,
      lineHeight: 20,
      fontWeight: '500',
      letterSpacing: 0.3,
      textTransform: 'uppercase',
    },
    title: { ...text, ...TITLE_TEXT, color: theme.text },
    titleRow: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      columnGap: TAG_GAP,
      maxHeight: TITLE_TEXT.lineHeight * fontScale,
      overflow: 'hidden',
    },
    content: { flex: 1, flexDirection: 'row' },
    texts: { flex: 1 },
    secondRow: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      columnGap: TAG_GAP,
      maxHeight: 2 * TITLE_TEXT.lineHeight * fontScale,
      overflow: 'hidden',
    },
    description: { ...smallText, marginTop: 4 },
    faint: { color: theme.textTertiary },
    infoRow: { flexDirection: 'row', alignItems: 'center', overflow: 'hidden', marginTop: 'auto' },
    author: { ...smallText, flexShrink: 1 },
    time: { ...smallText, flexGrow: 1, flexShrink: 0 },
    // Room for the marker, which is higher than the bar.
    tag: {
      ...text,
      ...TAG_TEXT,
      height: TAG_TEXT.lineHeight * fontScale,
      marginTop: 2,
      paddingHorizontal: TAG_PADDING,
      borderRadius: 4,
      overflow: 'hidden',
      color: theme.text,
      backgroundColor: theme.uAlpha200,
    },
    progress: { height: 13, paddingTop: 10 },
  })
}
