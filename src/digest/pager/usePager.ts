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

interface PagerOptions {
  startPage?: number
  /** With the place in pages, as a fraction. */
  onScroll: (place: number) => void
}

/** Follows which page of a list of screen-high pages shows, and turns them. */
export function usePager(
  list: RefObject<PagedList | null>,
  { startPage = 0, onScroll }: PagerOptions,
) {
  const height = usePageHeight()
  const pitch = height + ITEM_BOTTOM_MARGIN
  const [page, setPage] = useState(startPage)
  const isPutBack = useKeptPage(list, page, pitch)

  return {
    height,
    pitch,
    page,
    turnTo: (target: number) =>
      list.current?.scrollToOffset({ offset: target * pitch, animated: isMotionOn() }),
    listProps: {
      scrollEventThrottle: 50,
      showsVerticalScrollIndicator: false,
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        if (!isPutBack.current) {
          const place = nativeEvent.contentOffset.y / pitch
          setPage(Math.round(place))
          onScroll(place)
        }
      },
    },
  }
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
