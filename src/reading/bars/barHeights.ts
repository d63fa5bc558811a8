import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'

/** Heights of the bars above and below the text. The long form is that of books. */

const LEAST_INSET = 16

export const useReadingViewNavBarHeight = (isLongForm = false): number =>
  getNavBarHeight(useSafeAreaInsets().top, isLongForm)

export const useReadingViewBottomMenuHeight = (isLongForm = false): number =>
  getBottomMenuHeight(useSafeAreaInsets().bottom, isLongForm)

export const getNavBarHeight = (topInset: number, isLongForm: boolean): number =>
  isLongForm ? 24 + Math.max(Math.max(topInset, LEAST_INSET) + 4, 28) : Math.max(topInset, 24)

export const getBottomMenuHeight = (bottomInset: number, isLongForm: boolean): number =>
  Math.max(bottomInset, LEAST_INSET) + (isLongForm ? 32 : 16)

/** The page keeps its text clear of both bars, whichever it has. */
const SPACE_BESIDE_BARS = 12

export function usePageMargins(): { top: number; bottom: number } {
  const top = useReadingViewNavBarHeight(true) + SPACE_BESIDE_BARS
  const bottom = useReadingViewBottomMenuHeight(true) + SPACE_BESIDE_BARS
  return { top, bottom }
}
