// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { usePager } from '#/digest/pager/usePager'
import { useSnapping } from '#/digest/pager/useSnapping'
import { useMarkAsSeen } from '#/digest/useMarkAsSeen'
import { markDocumentAsFirstOpened } from '#/documents/documentActions'

vi.mock('@react-navigation/native', () => ({ useIsFocused: () => true }))
vi.mock('#/documents/documentActions', () => ({ markDocumentAsFirstOpened: vi.fn() }))

// Vitest calls a function that beforeEach returns as a cleanup; void makes sure that nothing is
// returned.
beforeEach(() => void vi.useFakeTimers())
// The hooks are unmounted while the fake timers still stand, so that timers cleared on unmounting
// are cleared by the same clock that set them.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

/** A pager whose cards have a letter each. */
function openPager(letters: string) {
  // The cards carry no firstOpenedAt, so the hook skips none of them as opened before. The set
  // keeps the order of the first marking: by rest, and within one rest by place in the list. That
  // is why '1' comes last in 'abcdefg1' although it stands near the top.
  const toCards = (ids: string) => [...ids].map((id) => ({ id }))
  const seen = new Set<string>()
  vi.mocked(markDocumentAsFirstOpened).mockImplementation(async (id) => void seen.add(id))
  const scroller = document.createElement('div')
  const list = { current: { scrollToOffset: vi.fn(), getScrollableNode: () => scroller } }
  const { result, rerender } = renderHook(
    (cards) => {
      const markAsSeen = useMarkAsSeen(cards)
      const pager = usePager(list, {
        cards,
        onScroll: (place, lastPage) => markAsSeen(lastPage, Math.round(place)),
      })
      const { movedPage, pitch } = pager
      useSnapping(
        list,
        cards.map((_, index) => index * pitch),
        { movedPage },
      )
      return pager
    },
    { initialProps: toCards('') },
  )
  const scrollTo = (page: number) => {
    const { listProps, pitch } = result.current
    // Places are given in pages and multiplied by the current pitch, so the tests don't depend on
    // how high a page is.
    const nativeEvent = { contentOffset: { x: 0, y: page * pitch } }
    act(() => listProps.onScroll({ nativeEvent } as Parameters<typeof listProps.onScroll>[0]))
  }
  /** A finger turns one page at a time. */
  const turnTo = (page: number) => {
    // The starting page is read once, because the current one changes with every step. From 1 to 4
    // this tells 2, 3 and 4; where the page is reached already, it tells nothing.
    const { page: from } = result.current
    for (let at = from; at !== page; ) scrollTo((at += Math.sign(page - from)))
  }
  const person = {
    change: (ids: string) => rerender(toCards(ids)),
    scrollTo,
    restOn(page: number) {
      turnTo(page)
      // Told once more, because turnTo is silent when the pager stands on that page already.
      // Running the timers then fires the debounce and also the delayed markings that it sets up.
      scrollTo(page)
      act(() => vi.runAllTimers())
      return [...seen].join('')
    },
    halveWindow: () =>
      act(() => {
        window.innerHeight /= 2
        window.dispatchEvent(new Event('resize'))
      }),
    getPage: () => result.current.page,
    /** Where the list was put last. */
    getPutPage: () => scroller.scrollTop / result.current.pitch,
    getKeptPage: () => list.current.scrollToOffset.mock.lastCall![0].offset / result.current.pitch,
  }
  person.change(letters)
  return person
}

test('what was shown or paged past is seen, not what came in above it', () => {
  const { change, restOn } = openPager('abcdefg')
  change('1abcdefg')
  expect(restOn(1)).toBe('a')
  expect(restOn(4)).toBe('abcd')
  change('21abcdefg')
  expect(restOn(6)).toBe('abcde')
  // The card on the screen is deleted elsewhere, and the next one takes its place.
  change('21abcdfg')
  expect(restOn(7)).toBe('abcdefg')
  expect(restOn(1)).toBe('abcdefg1')
})

test('posts that come in above during a glide are not seen, though the list tells its old place once more', () => {
  const { change, scrollTo, restOn } = openPager('abcdefg')
  restOn(1)
  scrollTo(1.6)
  change('123456abcdefg')
  // Place 2 is card '3' in the new list, and c has moved to 8. The jump of six pages takes '3'
  // back before the debounce can mark it.
  scrollTo(2)
  scrollTo(8)
  expect(restOn(8)).toBe('abc')
})

test('the page goes with its card, and the list with it', () => {
  const { change, restOn, scrollTo, getPage, getPutPage } = openPager('abcdefg')
  restOn(1)
  change('123abcd')
  expect([getPage(), getPutPage()]).toEqual([4, 4])
  // Who swipes before the list has followed goes on from what it shows.
  change('456123abcd')
  // In '456123abcd' place 5 is card '3', which is what gets seen; b, the card of the old page, now
  // stands at 7.
  scrollTo(5)
  change('456123abcde')
  expect(restOn(6)).toBe('ab3')
})

test('the last page stays the last when posts come in above, and gives way to more below', () => {
  const { change, restOn, getPage } = openPager('abc')
  // Three cards have the places 0 to 2, so 3 is a page behind the last card. With '12abc' that
  // page is 5, and with '12abcdef' place 5 belongs to d.
  restOn(3)
  change('12abc')
  expect(getPage()).toBe(5)
  change('12abcdef')
  expect(getPage()).toBe(5)
  expect(restOn(5)).toBe('abcd')
})

test('a glide that goes on long after the window has changed moves nobody to another card', () => {
  const { restOn, scrollTo, halveWindow, getPage, getKeptPage } = openPager('abcdefg')
  restOn(2)
  halveWindow()
  act(() => void vi.advanceTimersByTime(400))
  // These places are told after the window has changed and must not count: the page stays 2, and
  // the list is last sent to the offset of page 2.
  scrollTo(6)
  expect(restOn(6)).toBe('abc')
  expect([getPage(), getKeptPage()]).toEqual([2, 2])
})

test('a card on which a glide has ended while the window changed is seen, also if the next turn is told late', () => {
  const { restOn, scrollTo, halveWindow } = openPager('abcdefg')
  scrollTo(0.4)
  halveWindow()
  act(() => void vi.advanceTimersByTime(2000))
  // 0.4 rounds to page 0 and 1.8 to page 2, so neither report names b, which has to be seen all
  // the same.
  scrollTo(1.8)
  expect(restOn(2)).toBe('abc')
})
