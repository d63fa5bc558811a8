/*
 * Draws the headings of the open document as a foldable list, or a notice if there are none.
 * Entries and the active heading's id come from global state; the tree functions turn the entries
 * into nodes, and from then on a heading is known by its index in that array. Unfolded branches,
 * visible rows and the active heading are all held as such indices, so they mean nothing once the
 * entries change. A press goes to the page or to a PDF page through different channels, and then
 * tells the caller by onHeadingClick.
 */
import { FlashList } from '@shopify/flash-list'
import { useCallback, useEffect, useMemo, useState } from 'react'
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { ForegroundEventName } from '#/foundations/foregroundEventName'
import { portalGate } from '#/page-channel/contentFrameChannel'
import { TableOfContentsItem } from '#/reading/panels/contents/TableOfContentsItem'
import {
  convertTocItemsToNodes,
  getAncestors,
  getVisibleNodes,
  type TocNode,
} from '#/reading/panels/contents/tocNodes'
import { useShownPdf } from '#/reading/pdf/shownPdf'
import { globalState } from '#/store/state/globalState'
import { TableOfContentsIcon, ThumbnailsIcon } from '#/ui/icons/icons'
import { ListCell } from '#/ui/list/ListCell'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

const LIST_PADDING = { padding: 16, paddingBottom: 66 }
/**
 * Leaves some context above the active heading when the list opens.
 */
const ROWS_ABOVE_ACTIVE = 3

interface ContentsProps {
  isVisible: boolean
  onHeadingClick: () => void
}

/** The headings of the open document; a press scrolls to one. */
export function DocumentTableOfContents(props: ContentsProps) {
  const styles = useStyleWithTheme(makeStyles)
  const theme = useTheme()
  const entries = globalState((state) => state.mobileDocumentTableOfContents)
  // Thumbnails are offered for a PDF only, and only beside a table of contents, as the notice
  // below returns first.
  const isPdf = useShownPdf() !== null
  if (entries.length === 0) {
    return (
      <View style={[styles.panel, styles.empty]}>
        <SvgIcon svg={TableOfContentsIcon} color={theme.iconTertiary} width={32} height={32} />
        <ThemedText secondary style={styles.emptyText}>
          Document does not have a table of contents
        </ThemedText>
      </View>
    )
  }
  return (
    <View style={styles.panel}>
      <View style={styles.header}>
        <ThemedText role="heading" style={styles.title}>
          Contents
        </ThemedText>
        {isPdf ? (
          <TouchableOpacity
            role="button"
            hitSlop={12}
            style={styles.thumbnails}
            onPress={() => {
              appEventEmitter.emit(ForegroundEventName.ShowPdfThumbnails)
              // Reports a heading click although none was pressed, so the caller reacts to
              // thumbnails as it does to a jump.
              props.onHeadingClick()
            }}
          >
            <SvgIcon svg={ThumbnailsIcon} color={theme.iconSecondary} width={20} height={20} />
            <ThemedText style={styles.thumbnailsText}>Thumbnails</ThemedText>
          </TouchableOpacity>
        ) : null}
      </View>
      <Headings {...props} />
    </View>
  )
}

function Headings({ isVisible, onHeadingClick }: ContentsProps) {
  const entries = globalState((state) => state.mobileDocumentTableOfContents)
  const activeId = globalState((state) => state.mobileActiveTableOfContentsHeadingId)
  // Memoised because the effects below depend on the identity of `nodes`; a new array on each
  // render would fold everything again and again.
  const nodes = useMemo(() => convertTocItemsToNodes(entries), [entries])
  // Holds the indices of branches that are open. A heading inside an open branch still stays
  // hidden if a branch further up is folded.
  const [unfolded, setUnfolded] = useState<ReadonlySet<number>>(new Set())
  const visible = useMemo(() => getVisibleNodes(nodes, unfolded), [nodes, unfolded])

  // biome-ignore lint/correctness/useExhaustiveDependencies(nodes): other headings are all folded
  useEffect(() => setUnfolded(new Set()), [nodes])
  // A part and its first chapter may lead to the same place: the reader is in the chapter.
  const activeIndex = nodes.findLastIndex(({ item }) => item.id === activeId)
  // Must stay after the effect that empties the set: when the headings change both run, in this
  // order, and the branches above the active heading are open at the end. Branches the reader
  // opened stay open as the active heading moves on. With no active heading the index is -1, which
  // has no ancestors.
  useEffect(() => {
    setUnfolded((branches) => new Set([...branches, ...getAncestors(nodes, activeIndex)]))
  }, [nodes, activeIndex])

  const scrollToHeading = useCallback(
    ({ item }: TocNode) => {
      // Compares with undefined rather than testing for truth, so a page number of 0 would still
      // count as a page.
      if (item.page === undefined) {
        portalGate.emit('scroll-to-active-heading', item.id)
      } else {
        appEventEmitter.emit(ForegroundEventName.GoToPdfPage, item.page)
      }
      onHeadingClick()
    },
    [onHeadingClick],
  )
  // Refers to no state directly, so it keeps its identity for good and the memoised rows are not
  // redrawn on its account.
  const toggleBranch = useCallback(
    (index: number) =>
      setUnfolded((branches) => {
        // A copy, because React would take the same Set object for an unchanged state.
        const others = new Set(branches)
        // `delete` returns true if the branch was open, which folds it; otherwise the index is
        // added, which unfolds it.
        return others.delete(index) ? others : others.add(index)
      }),
    [],
  )
  // It is made when it shows, at the heading being read.
  if (!isVisible) {
    // Stands after the hooks, which must run on each render. The component stays mounted while
    // hidden, so the open branches are kept and follow the reader.
    return null
  }
  // The list holds indices, not nodes, and they serve as keys too. With the active heading in row
  // 10 the list starts at row 7; in row 2, or if it is not among the rows, at row 0. `extraData`
  // makes the list redraw its rows when the active heading or the folds change while `visible`
  // does not.
  return (
    <FlashList
      CellRendererComponent={ListCell}
      initialScrollIndex={Math.max(0, visible.indexOf(activeIndex) - ROWS_ABOVE_ACTIVE)}
      data={visible}
      extraData={[activeIndex, unfolded]}
      keyExtractor={String}
      contentContainerStyle={LIST_PADDING}
      renderItem={({ item: index, index: row }) => (
        <TableOfContentsItem
          node={nodes[index]!}
          index={index}
          isActive={index === activeIndex}
          isUnfolded={unfolded.has(index)}
          isFirst={row === 0}
          isLast={row === visible.length - 1}
          onPress={scrollToHeading}
          toggleBranch={toggleBranch}
        />
      )}
    />
  )
}

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    panel: { flex: 1, paddingVertical: 48, backgroundColor: theme.backgroundElevated },
    empty: { alignItems: 'center', justifyContent: 'center', gap: 12 },
    emptyText: { width: 200, textAlign: 'center' },
    header: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      paddingHorizontal: 16,
      paddingVertical: 12,
      borderBottomWidth: 1,
      borderBottomColor: theme.borderSecondaryAlpha,
    },
    thumbnails: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    thumbnailsText: { fontSize: 13 },
    title: { fontSize: 17, lineHeight: 22, fontWeight: '500' },
  })
