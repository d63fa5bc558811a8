import { useIsFocused } from '@react-navigation/native'
import { type RefObject, useEffect, useRef, useState } from 'react'
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native'
import { ITEM_BOTTOM_MARGIN, MIN_INSET } from '#/digest/pager/pageGeometry'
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
  const [shown, setShown] = useState<Shown>({ page: startPage, cards, isMoved: false })
  if (shown.cards !== cards) {
    setShown(followCard(shown, cards))
  }
  const { page, isMoved } = shown
  const isPutBack = useKeptPage(list, page, pitch)

  return {
    height,
    pitch,
    page,
    movedPage: isMoved ? page : undefined,
    turnTo: (target: number) =>
      list.current?.scrollToOffset({ offset: target * pitch, animated: isMotionOn() }),
    listProps: {
      scrollEventThrottle: 50,
      showsVerticalScrollIndicator: false,
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        if (!isPutBack.current) {
          const place = nativeEvent.contentOffset.y / pitch
          const nextPage = Math.round(place)
          setShown({ page: nextPage, cards, isMoved: false })
          onScroll(place, isMoved ? nextPage : page)
        }
      },
    },
  }
}

interface Shown {
  page: number
  cards: Card[]
  /** By other cards; the list has told no place since. */
  isMoved: boolean
}

/** The page after the last card goes with that one. */
function followCard({ page, cards: lastCards, isMoved }: Shown, cards: Card[]): Shown {
  const lastIndex = Math.min(page, lastCards.length - 1)
  const index = cards.findIndex(({ id }) => id === lastCards[lastIndex]?.id)
  const shift = index < 0 ? 0 : index - lastIndex
  return { page: page + shift, cards, isMoved: isMoved || shift !== 0 }
}

/** By then a list has laid its pages out anew. */
const LAYOUT_MS = 150

/** The page stays when the device is turned, and while another screen hides the list. */
function useKeptPage(list: RefObject<PagedList | null>, page: number, pitch: number) {
  const latestPage = useLiveValueRef(page)
  const isFocused = useIsFocused()
  const laidOutFor = useRef<number | null>(pitch)
  const isPutBack = useRef(false)
  useEffect(() => {
    if (isFocused && laidOutFor.current === pitch) {
      return
    }
    isPutBack.current = true
    laidOutFor.current = null
    if (isFocused) {
      const timer = setTimeout(() => {
        list.current?.scrollToOffset({ offset: latestPage.current * pitch, animated: false })
        laidOutFor.current = pitch
        isPutBack.current = false
      }, LAYOUT_MS)
      return () => clearTimeout(timer)
    }
  }, [list, pitch, isFocused])
  return isPutBack
}
