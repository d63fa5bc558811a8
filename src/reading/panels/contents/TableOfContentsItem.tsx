/*
 * Draws one row of the table of contents: an indented heading and, if it has children, a button
 * that folds or unfolds them. The row keeps no state of its own. A press on the row hands its node
 * to the parent, and a press on the button hands over the index, by which the parent keeps its
 * folds.
 */
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { DisplayTheme } from '#/foundations/screenEnums'
import { capitalizeFirstLetter } from '#/foundations/text/text'
import type { TocNode } from '#/reading/panels/contents/tocNodes'
import { IconButton } from '#/ui/IconButton'
import { ChevronRightIcon } from '#/ui/icons/icons'
import { ListItem } from '#/ui/list/ListItem'
import { SvgIcon } from '#/ui/SvgIcon'
import { MaxFontSizeMultiplier } from '#/ui/text/fontScale'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

/**
 * `index` is the heading's place among all nodes, not its row in the visible list. A row can be
 * both first and last, and then has all four corners rounded.
 */
interface TableOfContentsItemProps {
  node: TocNode
  index: number
  isActive: boolean
  isUnfolded: boolean
  isFirst: boolean
  isLast: boolean
  onPress: (node: TocNode) => void
  toggleBranch: (index: number) => void
}

/**
 * `memo` spares rows whose props are unchanged, which works as long as the parent passes stable
 * callbacks and the same node objects.
 */
export const TableOfContentsItem = memo(function TableOfContentsItem({
  node,
  index,
  isActive,
  isUnfolded,
  isFirst,
  isLast,
  onPress,
  toggleBranch,
}: TableOfContentsItemProps) {
  const styles = useStyleWithTheme(makeStyles)
  const theme = useTheme()
  const { id, headingLevel, headingDisplay } = node.item
  // Headings below the top level get a capital first letter; those of level 1 are shown as they
  // come.
  const text = headingLevel > 1 ? capitalizeFirstLetter(headingDisplay) : headingDisplay
  // Each level indents by 16: level 1 by 0, level 3 by 32. The indent follows the heading's own
  // level rather than its depth in the tree, so a skipped level leaves a wider step. Line breaks
  // in a heading become spaces, which leaves the two-line limit to the layout. The test id carries
  // "active-" for the current heading.
  return (
    <ListItem
      testID={`tocItem-${isActive ? 'active-' : ''}${id}`}
      aria-current={isActive}
      onPress={() => onPress(node)}
      style={[styles.row, isFirst && styles.first, isLast && styles.last]}
    >
      <View style={[styles.heading, { marginLeft: (headingLevel - 1) * 16 }]}>
        <ThemedText numberOfLines={2} style={[styles.text, isActive && styles.activeText]}>
          {text.replaceAll('\n', ' ')}
        </ThemedText>
      </View>
      {node.hasChildren ? (
        <IconButton
          aria-label={isUnfolded ? 'Fold' : 'Unfold'}
          aria-expanded={isUnfolded}
          hitSlop={10}
          style={styles.fold}
          onPress={(event) => {
            // The row would take the press as one of its own.
            event.stopPropagation()
            // Passes the index alone; whether this folds or unfolds is decided by the parent's
            // set.
            toggleBranch(index)
          }}
        >
          <SvgIcon
            svg={ChevronRightIcon}
            color={theme.iconTertiary}
            width={20}
            height={20}
            style={isUnfolded && styles.unfolded}
          />
        </IconButton>
      ) : null}
    </ListItem>
  )
})

/**
 * In high contrast the active heading gets a border besides its colour, and `alignSelf` keeps that
 * border around the text instead of the full width. The greatest row height grows with the largest
 * text scale allowed.
 */
const makeStyles = (theme: Theme, isHighContrast: boolean) =>
  StyleSheet.create({
    row: {
      height: 'auto',
      maxHeight: 150 * MaxFontSizeMultiplier.BASE,
      paddingVertical: 12,
      backgroundColor: theme.type === DisplayTheme.Dark ? '#232B34' : '#F2F3F3',
    },
    first: { borderTopLeftRadius: 12, borderTopRightRadius: 12 },
    last: { borderBottomLeftRadius: 12, borderBottomRightRadius: 12 },
    heading: { flex: 1 },
    text: { fontSize: 17, lineHeight: 22 },
    activeText: {
      color: theme.textInteractive,
      ...(isHighContrast && {
        alignSelf: 'flex-start',
        padding: 4,
        borderWidth: 1,
        borderRadius: 5,
        borderColor: theme.borderSecondary,
      }),
    },
    fold: { marginLeft: 8, paddingVertical: 0, paddingHorizontal: 0 },
    unfolded: { transform: [{ rotate: '90deg' }] },
  })
