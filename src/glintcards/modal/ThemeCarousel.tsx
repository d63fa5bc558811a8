import { useEffect, useRef, useState } from 'react'
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  Pressable,
  ScrollView,
} from 'react-native'
import { ALWAYS_FROM_LEFT } from '#/foundations/layout/sides'
import type { GlintcardHighlight } from '#/glintcards/canvas/messages'
import { useGlintcardActions, useGlintcardState } from '#/glintcards/glintcardHooks'
import { updateCurrentGlintcardTheme } from '#/glintcards/glintcardSettings'
import { HighlightCanvas } from '#/glintcards/modal/HighlightCanvas'
import { snappingList, snappingPage } from '#/glintcards/modal/snapping'
import { GlintcardThemes } from '#/glintcards/themes/themes'
import { isMotionOn } from '#/store/window/animationTiming'

/** So much shows of the pages at either side. */
const INSET = 30

/** A page in view for so long is no longer glided past. */
const SETTLING_MS = 600

interface ThemeCarouselProps {
  highlight: GlintcardHighlight
  width: number
  height: number
  /** The picture of the page in view, or none while it is drawn. */
  onPicture: (picture: string | undefined) => void
}

/** A page for each theme. The one in view is drawn first, then its neighbours. */
export function ThemeCarousel({ highlight, width, height, onPicture }: ThemeCarouselProps) {
  const state = useGlintcardState()
  const { currentGlintcardIndex, findVariantInThemeById } = useGlintcardActions(state)
  const current = Math.max(0, currentGlintcardIndex)
  const pageWidth = width - 2 * INSET
  const list = useRef<ScrollView>(null)
  const [start] = useState({ x: current * pageWidth, y: 0 })
  /** A browser begins at the first page, and must find no other to rest at on its way to the chosen one. */
  const [isPlaced, setIsPlaced] = useState(false)
  const [restingIndex, setRestingIndex] = useState<number>()
  useEffect(() => {
    if (!isPlaced) {
      return
    }
    const timer = setTimeout(() => setRestingIndex(current), SETTLING_MS)
    return () => clearTimeout(timer)
  }, [current, isPlaced])
  const [picture, setPicture] = useState<string>()
  const [shownPicture, setShownPicture] = useState<string>()
  useEffect(() => onPicture(picture), [onPicture, picture])

  const turnTo = (index: number, animated: boolean) =>
    list.current?.scrollTo({ x: index * pageWidth, animated })
  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const theme = GlintcardThemes[Math.round(nativeEvent.contentOffset.x / pageWidth)]
    // A browser tells of the last scroll once more, even after the list has gone.
    if (list.current && theme && theme.id !== state.currentGlintCardThemeName) {
      void updateCurrentGlintcardTheme(theme.id)
    }
  }
  const isRestingPlace = (index: number) =>
    restingIndex === undefined ? index === current : Math.abs(index - restingIndex) <= 1
  return (
    <ScrollView
      ref={list}
      horizontal
      disableIntervalMomentum
      snapToInterval={pageWidth}
      decelerationRate="fast"
      showsHorizontalScrollIndicator={false}
      scrollEventThrottle={16}
      contentOffset={start}
      onScroll={onScroll}
      // The next flick may come before the page has settled.
      onTouchStart={() => setRestingIndex(current)}
      onContentSizeChange={() => {
        turnTo(current, false)
        setIsPlaced(true)
      }}
      style={[{ height, flexGrow: 0 }, snappingList, ALWAYS_FROM_LEFT]}
      contentContainerStyle={{ paddingHorizontal: INSET }}
    >
      {GlintcardThemes.map(({ id, variants }, index) => (
        // A mouse can't swipe.
        <Pressable
          key={id}
          aria-label={`${id} theme`}
          // A hard flick would pass the next page, if there were others to rest at.
          style={isRestingPlace(index) && snappingPage}
          onPress={() => turnTo(index, isMotionOn())}
        >
          <HighlightCanvas
            highlight={highlight}
            theme={findVariantInThemeById(variants, state.selectedVariantForThemeMap[id])}
            aspectRatio={state.aspectRatio}
            darkMode={state.isDarkMode}
            currentFont={state.currentFont}
            width={pageWidth}
            isActive={index === current}
            isNext={
              Math.abs(index - current) === 1 && picture !== undefined && picture === shownPicture
            }
            setActiveImageBase64Value={setPicture}
            onActiveImageShown={setShownPicture}
          />
        </Pressable>
      ))}
    </ScrollView>
  )
}
