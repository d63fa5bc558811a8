/*
 * Works out a row's title layout in the browser during render, with text widths from a canvas, so
 * no invisible copy has to be drawn. The title and tags are broken at the row's full width to find
 * the first line; what remains is broken again at the width beside the cover to count the later
 * lines. Results are kept until the texts, a width or the loaded fonts change.
 */
import { useMemo, useSyncExternalStore } from 'react'
import { useWindowDimensions } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import { breakIntoLines, splitTitle } from '#/lists/row/titleLayout'
import { TAG_GAP, TAG_PADDING, TAG_TEXT, TITLE_TEXT } from '#/lists/row/titleStyle'
import { interfaceFont } from '#/ui/text/interfaceFont'
import type { UseTitleLayout } from './useTitleLayout.types'

/** A browser measures texts without drawing them. */
const makeMeasure = ({ fontSize, fontWeight }: { fontSize: number; fontWeight: string }) => {
  const context = document.createElement('canvas').getContext('2d')!
  context.font = `${fontWeight} ${fontSize}px ${interfaceFont.fontFamily}`
  return (text: string) => context.measureText(text).width
}
const measureTitle = makeMeasure(TITLE_TEXT)
const measureTagName = makeMeasure(TAG_TEXT)
/**
 * Padding on both sides and one gap belong to each tag: a name 30 wide takes 30 + 8 + 5 = 43.
 */
const measureTag = (name: string) => measureTagName(name) + 2 * TAG_PADDING + TAG_GAP

/** Where the system draws scroll bars beside the list, they take some of its width. */
const scrollBarWidth = measureScrollBar()

function measureScrollBar(): number {
  const box = document.createElement('div')
  box.style.cssText = 'position: absolute; visibility: hidden; overflow: scroll; width: 100px'
  document.body.append(box)
  // The difference is the bar: 100 - 85 gives 15, and 0 where bars lie over the content.
  const width = box.offsetWidth - box.clientWidth
  box.remove()
  return width
}

/** Texts change their width when their font arrives. */
let fontCount = 0
const subscribeToFonts = (listener: () => void) => {
  const update = () => {
    // Raised before the listener is called, because React then compares the count with the last
    // one it saw. Every mounted row adds its own handler, so one event may raise it several times;
    // only the change matters.
    fontCount += 1
    listener()
  }
  document.fonts.addEventListener('loadingdone', update)
  return () => document.fonts.removeEventListener('loadingdone', update)
}

export const useTitleLayout: UseTitleLayout = ({ title, tagNames, coverWidth }) => {
  const { width: windowWidth } = useWindowDimensions()
  const fonts = useSyncExternalStore(subscribeToFonts, () => fontCount)
  // biome-ignore lint/correctness/useExhaustiveDependencies(fonts): a font that has come measures otherwise
  return useMemo(() => {
    const width = windowWidth - scrollBarWidth - 2 * Spacing.baseHorizontalMargin
    const layout = splitTitle(breakIntoLines({ title, tagNames, width, measureTitle, measureTag }))
    const otherTags = tagNames.slice(layout.topTagCount)
    // Needed since breaking an empty text still gives one line, which would be counted as a second
    // row.
    const hasOtherLines = layout.otherTitleRows !== '' || otherTags.length > 0
    const otherLines = breakIntoLines({
      title: layout.otherTitleRows,
      tagNames: otherTags,
      width: width - coverWidth,
      measureTitle,
      measureTag,
    })
    return {
      layout,
      otherLineCount: hasOtherLines ? Math.min(otherLines.length, 2) : 0,
      isMeasured: true,
      measuringCopy: null,
    }
  }, [title, tagNames, coverWidth, windowWidth, fonts])
}
