/*
 * Shows a saved view as its name over a sideways scrolling strip of document cards. The data hook
 * delivers the documents, the loading state and a message, which decides between the strip, an
 * error beside the name and no row at all. Widths measured by the strip are turned into a snap
 * interval and a number of pages, and the scroll offset into the current page for the dots. The
 * name and the tile at the end both open the whole view.
 */
import { memo, useState } from 'react'
import { ScrollView, StyleSheet, TouchableOpacity, useWindowDimensions, View } from 'react-native'
import { fromStart } from '#/foundations/layout/sides'
import { Spacing } from '#/foundations/layout/spacing'
import type { FilteredView } from '#/foundations/stateTypes'
import { margin } from '#/lists/home/cardMeasures'
import { DocumentCard, DocumentCardLoading } from '#/lists/home/DocumentCard'
import { getCurrentPage, getPaging } from '#/lists/home/paging'
import { useStripRef } from '#/lists/home/useStripRef'
import { useViewRowData } from '#/lists/home/useViewRowData'
import type { ListedDocument } from '#/lists/listedDocument'
import { isTablet } from '#/platform/isTablet'
import { ViewAllIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

/**
 * The limit handed to the data hook. What goes beyond it is reached by the "View all" tile.
 */
export const maxNumberOfDocumentsPerRow = isTablet ? 20 : 13
/**
 * Distance from the edge of the screen to the name and to the first cover alike.
 */
const INSET = isTablet ? 32 : Spacing.baseHorizontalMargin

interface ViewRowProps {
  view: FilteredView
  /**
   * Handed to the data hook, and while false neither messages nor dots are shown. Defaults to true
   * for use without a queue of rows.
   */
  isActive?: boolean
  onOpenView: (view: FilteredView) => void
  onOpenDocument: (document: ListedDocument) => void
  /**
   * With `onQueryError` this tells the parent that the lookup is over, which Home uses to start
   * the next row.
   */
  onQueryEnded?: () => void
  onQueryError?: () => void
}

/** The first documents of a saved view, side by side. An empty view takes no room. */
export const ViewRow = memo(function ViewRow({
  view,
  isActive = true,
  onOpenView,
  onOpenDocument,
  onQueryEnded,
  onQueryError,
}: ViewRowProps) {
  const styles = useStyleWithTheme(makeStyles)
  const { documents, areThereMoreDocumentsNotFetched, isFetching, extraMessage } = useViewRowData({
    isActive,
    maxNumberOfDocumentsPerRow,
    onQueryEnded,
    onQueryError,
    view,
  })
  // The window without the padding before the first card. With an inset of 32 and a margin of 10,
  // a window of 1024 leaves 1002.
  const visibleWidth = useWindowDimensions().width - (INSET - margin)
  // 0 until the strip has been laid out. The size callback passes width and height, and the setter
  // takes the first.
  const [contentWidth, setContentWidth] = useState(0)
  // Measured from the start of the strip by `fromStart`, which also gets the furthest possible
  // scroll: content of 1500 in a strip of 400 gives 1100.
  const [offset, setOffset] = useState(0)
  const { snapInterval, pageCount } = getPaging(visibleWidth, contentWidth)
  const currentPage = getCurrentPage(offset, visibleWidth, pageCount)
  const strip = useStripRef(snapInterval)

  // Comes after all hooks, as their number must not change between renders. The data hook goes on
  // running for a hidden row, so the row can appear once the message is gone. An inactive row
  // keeps its place, since its message isn't looked at.
  if (isActive && extraMessage?.category === 'rowEmptyMessage') {
    return null
  }
  const openView = () => onOpenView(view)
  return (
    <View>
      <View style={styles.header}>
        <TouchableOpacity role="link" style={styles.nameButton} onPress={openView}>
          <ThemedText role="heading" numberOfLines={1} ellipsizeMode="tail" style={styles.name}>
            {view.name}
          </ThemedText>
        </TouchableOpacity>
        {isActive && extraMessage?.category === 'rowErrorMessage' ? (
          <View style={styles.error}>
            <ThemedText style={styles.errorText}>{extraMessage.text}</ThemedText>
          </View>
        ) : isActive && pageCount > 1 ? (
          <PageDots pageCount={pageCount} currentPage={currentPage} />
        ) : null}
      </View>
      <ScrollView
        ref={strip}
        horizontal
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={16}
        decelerationRate={0}
        snapToInterval={snapInterval}
        snapToAlignment="start"
        contentContainerStyle={styles.cards}
        onContentSizeChange={setContentWidth}
        onScroll={({ nativeEvent: { contentOffset, contentSize, layoutMeasurement } }) =>
          setOffset(fromStart(contentOffset.x, contentSize.width - layoutMeasurement.width))
        }
      >
        {isFetching ? (
          <DocumentCardLoading />
        ) : (
          documents.map((doc) => <DocumentCard key={doc.id} doc={doc} onOpen={onOpenDocument} />)
        )}
        {areThereMoreDocumentsNotFetched ? <ViewAllTile onPress={openView} /> : null}
      </ScrollView>
    </View>
  )
})

/**
 * Comes after the cards, and only if there are documents that weren't fetched.
 */
function ViewAllTile({ onPress }: { onPress: () => void }) {
  const styles = useStyleWithTheme(makeStyles)
  const { iconSecondary } = useTheme()
  return (
    <TouchableOpacity role="link" style={styles.viewAll} onPress={onPress}>
      <View style={styles.viewAllButton}>
        <SvgIcon svg={ViewAllIcon} color={iconSecondary} />
      </View>
      <ThemedText secondary size={13}>
        View all
      </ThemedText>
    </TouchableOpacity>
  )
}

/**
 * Pages count from 0, so three pages give the keys 0, 1 and 2. Hidden from screen readers, as the
 * dots only mirror the scroll position. An error message takes their place in the header.
 */
function PageDots({ pageCount, currentPage }: { pageCount: number; currentPage: number }) {
  const styles = useStyleWithTheme(makeStyles)
  return (
    <View style={styles.dots} aria-hidden>
      {[...Array(pageCount).keys()].map((page) => (
        <View key={page} style={page === currentPage ? styles.currentDot : styles.dot} />
      ))}
    </View>
  )
}

/**
 * The strip is padded by the inset less the margin, as each card brings its own margin: 22 + 10
 * puts the first cover at 32, in line with the name.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    header: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      paddingLeft: INSET,
      paddingRight: 16,
      minHeight: 28,
    },
    nameButton: { flexShrink: 1 },
    name: { fontSize: 20, lineHeight: 26, fontWeight: '600' },
    error: {
      flexShrink: 0,
      maxWidth: '60%',
      marginLeft: 12,
      paddingHorizontal: 8,
      paddingVertical: 2,
      borderRadius: 12,
      backgroundColor: theme.red20,
    },
    errorText: { color: 'white', fontSize: 12 },
    cards: { paddingLeft: INSET - margin },
    viewAll: { width: 96, alignItems: 'center', justifyContent: 'center', gap: 8 },
    viewAllButton: {
      width: 48,
      height: 48,
      borderRadius: 24,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: theme.buttonSecondaryDefaultColor,
    },
    dots: { flexDirection: 'row', alignItems: 'center', gap: 8, marginLeft: 12 },
    dot: { width: 4, height: 4, borderRadius: 2, backgroundColor: theme.iconTertiary },
    currentDot: { width: 6, height: 6, borderRadius: 3, backgroundColor: theme.iconSecondary },
  })
