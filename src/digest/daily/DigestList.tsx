/*
 * Shows the digest as a vertical pager with one card per entry and an end card after them. Two
 * kinds of numbers are in use: a page is an index into `data`, while a place is a position in the
 * whole digest, with gone documents counted, and is what progress is stored by. Scrolling drives
 * the current page, the header and the end picture; coming to rest goes through snapping to
 * `settleOn`, which stores the progress and moves the focus. Web views follow the visible pages
 * with a delay.
 */
import { debounce } from 'lodash-es'
import { useEffect, useMemo, useRef, useState } from 'react'
import { FlatList, StyleSheet, View, type ViewToken } from 'react-native'
import { DigestListItem } from '#/digest/cards/DigestListItem'
import { LastItem } from '#/digest/cards/endCards'
import { DailyDigestTitleCard } from '#/digest/daily/DailyDigestTitleCard'
import { type DigestEntries, getStep, TITLE_CARD } from '#/digest/daily/digestEntries'
import { EndPicture } from '#/digest/daily/EndPicture'
import { useSettling } from '#/digest/daily/useSettling'
import { PagerFrame } from '#/digest/pager/PagerFrame'
import { PagerPage } from '#/digest/pager/PagerPage'
import { END_CARD_EXTRA, ITEM_BOTTOM_MARGIN } from '#/digest/pager/pageGeometry'
import { usePager } from '#/digest/pager/usePager'
import { useSnapping } from '#/digest/pager/useSnapping'
import { useTheme } from '#/ui/theming'
import { passOverTouches } from '#/ui/window/TouchGuard'

/**
 * It shares `data` with the document ids and serves as a list key, so it must differ from all of
 * them.
 */
const END_CARD = 'last-item'
/** So many pages before and after the visible ones have their web view. */
const PAGES_AT_HAND = 3
/** Pages that are passed over in a hurry get none. */
const VISIBILITY_REST_MS = 200
const TURNING_MS = 800
/** In pages before the end card. */
const END_PICTURE_REACH = 0.8

interface DigestListProps {
  /** Both are read once: the pages stay as they are while a person works through them. */
  digest: DigestEntries
  /** Of `digest.places`. */
  startPlace: number
  /** Until then, the pages are blank. */
  animationFinished: boolean
}

/** The pager of the daily digest. */
export function DigestList({ animationFinished, ...first }: DigestListProps) {
  const [digest] = useState(first.digest)
  const { entries, places } = digest
  // The stored place may belong to a document that is gone; the next page still there is taken.
  // With places 0, 2, 4, 5, a stored 1 opens page 1, at place 2. The cap at the last place means
  // that something is always found: a stored 9 opens the end card.
  const [startPage] = useState(() =>
    places.findIndex((it) => it >= Math.min(first.startPlace, places.at(-1)!)),
  )
  // The end card's index is therefore `entries.length`, and `places` has exactly one number for
  // each item here.
  const data = useMemo(() => [...entries, END_CARD], [entries])

  const list = useRef<FlatList<string>>(null)
  const [isNearEnd, setIsNearEnd] = useState(startPage === entries.length)
  const { height, pitch, page, getRestingPage, putBack, turnTo, listProps } = usePager(list, {
    startPage,
    // With ten entries the picture shows from 9.2 pages on.
    onScroll: (place) => setIsNearEnd(place >= entries.length - END_PICTURE_REACH),
  })
  // The end card rests further down than a page would. With three entries and a pitch of 850, the
  // offsets are 0, 850, 1700 and 2550 plus the extra. Snapping and `getItemLayout` share these
  // numbers, so the list stops where it believes its items to be.
  const offsets = useMemo(
    () => data.map((entry, index) => index * pitch + (entry === END_CARD ? END_CARD_EXTRA : 0)),
    [data, pitch],
  )
  const settleOn = useSettling(digest)
  const snapping = useSnapping(list, offsets, {
    onTurn: putBack,
    onSettle: (offset) => settleOn(getRestingPage(offset)),
  })
  const { isViewable, onViewableItemsChanged } = useViewablePages(startPage)
  const { step, title, counter } = getStep(page, digest)

  const renderCard = (item: string, index: number) => {
    if (item === END_CARD) {
      return <LastItem height={height} />
    }
    if (item === TITLE_CARD) {
      // Leaving the page turns `animate` off, which resets the card for the next time.
      return (
        <DailyDigestTitleCard
          height={height}
          currentStep={1}
          animate={page === index}
          onContinuePress={() => {
            // The buttons of the next card come beneath the finger.
            passOverTouches(TURNING_MS)
            turnTo(index + 1)
          }}
        />
      )
    }
    return animationFinished ? (
      <DigestListItem
        id={item}
        height={height}
        viewable={isViewable(index)}
        isDailyDigest
        currentDailyDigestStep={step}
      />
    ) : (
      <BlankPage height={height} />
    )
  }

  // The arrows end with the list: none back from page 0, none onward from the end card.
  return (
    <PagerFrame
      title={title}
      counter={counter}
      shownPage={data[page]}
      isOverDocument={page < entries.length && entries[page] !== TITLE_CARD}
      onPrevious={page > 0 ? () => turnTo(page - 1) : undefined}
      onNext={page < entries.length ? () => turnTo(page + 1) : undefined}
    >
      <EndPicture isRevealed={isNearEnd} />
      <FlatList
        {...listProps}
        {...snapping}
        ref={list}
        data={data}
        keyExtractor={String}
        renderItem={({ item, index }) => <PagerPage id={item}>{renderCard(item, index)}</PagerPage>}
        getItemLayout={(_, index) => ({
          index,
          offset: offsets[index]!,
          length: pitch + (index === entries.length ? END_CARD_EXTRA : 0),
        })}
        initialScrollIndex={startPage}
        initialNumToRender={2}
        windowSize={10}
        onViewableItemsChanged={onViewableItemsChanged}
      />
    </PagerFrame>
  )
}

/**
 * Tells which pages are near enough to the visible ones to have their web view. Before the list
 * has reported anything, the start page and its neighbours count as visible: from a start at 5,
 * pages 1 to 9 qualify.
 */
function useViewablePages(startPage: number) {
  const [visible, setVisible] = useState([startPage - 1, startPage, startPage + 1])
  // FlatList doesn't allow this handler to change after mounting, so it is made once. The debounce
  // also needs a lasting function to hold its timer.
  const onViewableItemsChanged = useMemo(
    () =>
      debounce(
        ({ viewableItems }: { viewableItems: ViewToken[] }) =>
          setVisible(viewableItems.flatMap(({ index }) => index ?? [])),
        VISIBILITY_REST_MS,
      ),
    [],
  )
  // A report still waiting at unmount is dropped.
  useEffect(() => onViewableItemsChanged.cancel, [onViewableItemsChanged])
  const isViewable = (index: number) => visible.some((it) => Math.abs(it - index) <= PAGES_AT_HAND)
  return { isViewable, onViewableItemsChanged }
}

/**
 * Keeps the height and bottom margin of a card, so that the list has its full layout while the
 * screen slides in.
 */
function BlankPage({ height }: { height: number }) {
  const { ombrelBackground } = useTheme()
  return (
    <View style={{ height, marginBottom: ITEM_BOTTOM_MARGIN }}>
      <View style={[styles.blank, { backgroundColor: ombrelBackground }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  blank: { flex: 1, marginHorizontal: 4, marginVertical: 16, borderRadius: 28 },
})
