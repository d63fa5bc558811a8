import { useIsFocused } from '@react-navigation/native'
import { type RefObject, useCallback, useLayoutEffect, useRef, useState } from 'react'
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native'
import { getSettledPage, ITEM_BOTTOM_MARGIN, MIN_INSET } from '#/digest/pager/pageGeometry'
import type { PagedList } from '#/digest/pager/snapping.types'
import { useLiveValueRef } from '#/foundations/hooks'
import { isMotionOn } from '#/store/window/animationTiming'
import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'
import { useWindowHeight } from '#/ui/window/useWindowHeight'

/** What is left of the window lies below the page, and keeps its buttons clear of the system's. */
export function usePageHeight(): number {
  const { top, bottom } = useSafeAreaInsets()
  return Math.floor(useWindowHeight() - Math.max(top, bottom, MIN_INSET))
}

interface Card {
  id: string
}

interface PagerOptions {
  startPage?: number
  /** Where they change: the page goes with its card when others come in above. */
  cards?: Card[]
  /** With the place in pages, as a fraction, and the page that showed before. */
  onScroll: (place: number, lastPage: number) => void
}

const NO_CARDS: Card[] = []

/** Follows which page of a list of screen-high pages shows, and turns them. */
export function usePager(
  list: RefObject<PagedList | null>,
  { startPage = 0, cards = NO_CARDS, onScroll }: PagerOptions,
) {
  const height = usePageHeight()
  const pitch = height + ITEM_BOTTOM_MARGIN
  const [shown, setShown] = useState<Shown>({
    place: startPage,
    isForward: true,
    cards,
    isMoved: false,
  })
  if (shown.cards !== cards) {
    setShown(followCard(shown, cards))
  }
  const { isMoved } = shown
  const page = Math.round(shown.place)
  const nextRest = getNextRest(shown)
  const kept = useKeptPage(list, nextRest, pitch, () => {
    // The end of a glide is told by nobody else.
    if (shown.place !== nextRest) {
      setShown({ ...shown, place: nextRest })
      onScroll(nextRest, page)
    }
  })

  return {
    height,
    pitch,
    page,
    movedPage: isMoved ? page : undefined,
    /** The page on which the list has come to rest. */
    getRestingPage: (offset: number) =>
      kept.isPutBack() ? getSettledPage(offset, pitch) : nextRest,
    putBack: kept.putBack,
    turnTo(target: number) {
      kept.putBack()
      list.current?.scrollToOffset({ offset: target * pitch, animated: isMotionOn() })
    },
    listProps: {
      scrollEventThrottle: 50,
      showsVerticalScrollIndicator: false,
      onTouchStart: kept.putBack,
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        if (!kept.isPutBack()) {
          kept.putBackAtRest()
        } else {
          const place = nativeEvent.contentOffset.y / pitch
          // A list tells the last place twice.
          const isForward = place === shown.place ? shown.isForward : place > shown.place
          setShown({ place, isForward, cards, isMoved: false })
          onScroll(place, isMoved ? Math.round(place) : page)
        }
      },
    },
  }
}

interface Shown {
  /** In pages, as a fraction while the list moves. */
  place: number
  isForward: boolean
  cards: Card[]
  /** By other cards; the list has told no place since. */
  isMoved: boolean
}

/** In pages: offsets come rounded to the device's pixels. */
const TOLERANCE = 0.01

/** The page that shows, or to which the list glides. */
const getNextRest = ({ place, isForward }: Shown): number =>
  isForward ? Math.ceil(place - TOLERANCE) : Math.floor(place + TOLERANCE)

/** The page after the last card goes with that one. */
function followCard(shown: Shown, cards: Card[]): Shown {
  const { place, cards: lastCards, isMoved } = shown
  const lastIndex = Math.min(Math.round(place), lastCards.length - 1)
  const index = cards.findIndex(({ id }) => id === lastCards[lastIndex]?.id)
  const shift = index < 0 ? 0 : index - lastIndex
  return { ...shown, place: place + shift, cards, isMoved: isMoved || shift !== 0 }
}

/** By then a list has laid its pages out anew, and one that glides has told so. */
const LAYOUT_MS = 150
/** By then a glide has ended. */
const GLIDE_MS = 1000

/**
 * The page stays when the device is turned, and while another screen hides the list. A glide goes on
 * to its place in the old layout, wherever the list is put meanwhile, and is not told while that lies
 * beyond the end of the new one. So the list is put back when it rests, again until no glide can be
 * left, and at once when a person moves it. Until then its offsets say nothing.
 */
function useKeptPage(
  list: RefObject<PagedList | null>,
  page: number,
  pitch: number,
  onPutBack: () => void,
) {
  const isFocused = useIsFocused()
  /** The pitch with which the list's offsets are measured, once it has been put back. */
  const laidOutFor = useRef<number | null>(pitch)
  const glideEnd = useRef(0)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const isPutBack = () => laidOutFor.current === pitch
  const putBack = () => {
    if (isFocused && !isPutBack()) {
      clearTimeout(timer.current)
      laidOutFor.current = pitch
      list.current?.scrollToOffset({ offset: page * pitch, animated: false })
      onPutBack()
    }
  }
  const latestRest = useLiveValueRef(() => {
    if (isPutBack()) {
      // A finger was faster.
      return
    }
    putBack()
    if (isFocused && performance.now() < glideEnd.current) {
      laidOutFor.current = null
      putBackAtRest()
    }
  })
  const putBackAtRest = useCallback(() => {
    clearTimeout(timer.current)
    const own = setTimeout(() => {
      // A busy list tells only before the next frame that it has moved.
      requestAnimationFrame(() => timer.current === own && latestRest.current())
    }, LAYOUT_MS)
    timer.current = own
  }, [])
  useLayoutEffect(() => {
    if (!isFocused || laidOutFor.current !== pitch) {
      glideEnd.current = performance.now() + GLIDE_MS
      laidOutFor.current = null
      putBackAtRest()
    }
  }, [pitch, isFocused, putBackAtRest])
  return { isPutBack, putBack, putBackAtRest }
}
