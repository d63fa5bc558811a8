/*
 * Lays a grid of page thumbnails over the app for the PDF being shown. An app event opens it,
 * after the gate has told the current page, and it lasts only as long as that same pdf is shown.
 * The cells get their pictures through one queue per grid, which draws a single page at a time to
 * keep requests from piling up at the gate. A tap sends the page to the gate and closes the grid.
 */
import { FlashList } from '@shopify/flash-list'
import { range } from 'lodash-es'
import { useEffect, useMemo, useState } from 'react'
import { Image, PixelRatio, Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import { ForegroundEventName } from '#/foundations/foregroundEventName'
import { useAppEvent } from '#/foundations/useAppEvent'
import { logPdfFailure } from '#/reading/pdf/pdfEvents'
import { type ShownPdf, useShownPdf } from '#/reading/pdf/shownPdf'
import { setCmdPaletteOpen } from '#/store/sheets'
import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'
import { BottomSheetActionButton } from '#/ui/sheet/BottomSheetActionButton'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'
import { useBackPress } from '#/ui/window/useBackPress'

const LEAST_CELL_WIDTH = 124
const PADDING = 8

/** Small pictures of all pages, over everything; a tap goes to one. */
export function PdfThumbnails() {
  const pdf = useShownPdf()
  const [opened, setOpened] = useState<{ pdf: ShownPdf; page: number } | null>(null)
  useAppEvent(ForegroundEventName.ShowPdfThumbnails, async () => {
    void setCmdPaletteOpen(false, { userInteraction: 'tap' })
    if (pdf) {
      // The pdf is kept with the page because another one may be shown by the time getPage
      // answers. The comparison below then keeps the outdated grid from appearing.
      setOpened({ pdf, page: await pdf.gate.methods.getPage() })
    }
  })
  return opened?.pdf === pdf ? (
    <Grid pdf={opened.pdf} currentPage={opened.page} close={() => setOpened(null)} />
  ) : null
}

function Grid({
  pdf: { gate, pageCount },
  currentPage,
  close,
}: {
  pdf: ShownPdf
  currentPage: number
  close: () => void
}) {
  const styles = useStyleWithTheme(makeStyles)
  const { top, bottom } = useSafeAreaInsets()
  const width = useWindowDimensions().width - 2 * PADDING
  // As many columns as fit: a window 390 wide leaves 374 after the padding, and 374 / 124 gives 3.
  // Below 124 there is still one column.
  const columns = Math.max(Math.floor(width / LEAST_CELL_WIDTH), 1)
  const pages = useMemo(() => range(1, pageCount + 1), [pageCount])
  // Device pixels, so 124 becomes 372 on a screen of density 3. It is based on the least width and
  // not the actual one, so a rotation alone doesn't change draw and make the thumbnails load
  // again.
  const pixels = PixelRatio.getPixelSizeForLayoutSize(LEAST_CELL_WIDTH)
  // Must stay the same function between renders. Thumbnail's effect depends on it, and a new one
  // would start a second queue beside the first.
  const draw = useMemo(
    () => oneAtATime((page) => gate.methods.getThumbnail(page, pixels)),
    [gate, pixels],
  )
  useBackPress(true, close)

  // The column count is the list's key, so a change of columns mounts the list anew. Pages count
  // from 1 but scroll indexes from 0, which makes page 12 index 11; a page in the first row needs
  // no scrolling.
  return (
    <View role="dialog" aria-label="Thumbnails" style={[styles.panel, { paddingTop: top }]}>
      <View style={styles.header}>
        <ThemedText role="heading" style={styles.title}>
          Thumbnails
        </ThemedText>
        <BottomSheetActionButton text="Done" onPress={close} />
      </View>
      <FlashList
        key={columns}
        data={pages}
        numColumns={columns}
        keyExtractor={String}
        initialScrollIndex={currentPage > columns ? currentPage - 1 : undefined}
        contentContainerStyle={{ padding: PADDING, paddingBottom: bottom + PADDING }}
        renderItem={({ item: page }) => (
          <Pressable
            role="button"
            aria-label={`Page ${page}`}
            aria-current={page === currentPage}
            style={styles.cell}
            onPress={() => {
              gate.methods.goToPage(page).catch(logPdfFailure)
              close()
            }}
          >
            <View style={[styles.frame, page === currentPage && styles.current]}>
              <Thumbnail key={page} page={page} draw={draw} />
            </View>
            <ThemedText secondary style={styles.number}>
              {page}
            </ThemedText>
          </Pressable>
        )}
      />
    </View>
  )
}

/**
 * Resolves to undefined for a page that was skipped or failed. isWanted is a function because it
 * is asked when the page's turn comes, not when it is queued.
 */
type Draw = (page: number, isWanted: () => boolean) => Promise<string | undefined>

/** Pages that were scrolled past before their turn are never drawn. */
function oneAtATime(draw: (page: number) => Promise<string>): Draw {
  let last: ReturnType<Draw> = Promise.resolve(undefined)
  return (page, isWanted) => {
    // Each call waits for the one before it and becomes the new end of the queue. The catch
    // belongs inside the chain: a rejected end would make every later page fail too.
    last = last
      .then(() => (isWanted() ? draw(page) : undefined))
      .catch((error) => void logPdfFailure(error))
    return last
  }
}

/**
 * FlashList reuses its cells for other pages. The key set in Grid mounts a fresh Thumbnail for
 * each page, so an earlier picture doesn't stand above a new number.
 */
function Thumbnail({ page, draw }: { page: number; draw: Draw }) {
  const [uri, setUri] = useState<string>()
  useEffect(() => {
    let isWanted = true
    void draw(page, () => isWanted).then(setUri)
    return () => {
      isWanted = false
    }
  }, [page, draw])
  return uri ? (
    <Image source={{ uri }} resizeMode="contain" style={StyleSheet.absoluteFill} />
  ) : null
}

/**
 * SQRT1_2, about 0.707, is the width of an upright A4 page divided by its height. Pages of other
 * shapes are fitted inside the frame by the image's contain mode.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    panel: { ...StyleSheet.absoluteFill, zIndex: 200, backgroundColor: theme.backgroundElevated },
    header: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      height: 56,
      paddingLeft: 16,
      borderBottomWidth: 1,
      borderBottomColor: theme.borderSecondaryAlpha,
    },
    title: { fontSize: 17, lineHeight: 22, fontWeight: '500' },
    cell: { padding: PADDING },
    frame: {
      aspectRatio: Math.SQRT1_2,
      overflow: 'hidden',
      borderRadius: 4,
      borderWidth: 2,
      borderColor: theme.borderSecondaryAlpha,
      backgroundColor: theme.uAlpha200,
    },
    current: { borderColor: theme.textInteractive },
    number: { marginTop: 4, fontSize: 13, textAlign: 'center' },
  })
