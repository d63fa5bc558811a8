import { useEffect, useRef, useState } from 'react'
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  Pressable,
  ScrollView,
} from 'react-native'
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
  const [restingIndex, setRestingIndex] = useState(current)
  useEffect(() => {
    const timer = setTimeout(() => setRestingIndex(current), SETTLING_MS)
    return () => clearTimeout(timer)
  }, [current])
  const [picture, setPicture] = useState<string>()
  const [shownPicture, setShownPicture] = useState<string>()
  useEffect(() => onPicture(picture), [onPicture, picture])

  const turnTo = (index: number, animated: boolean) =>
    list.current?.scrollTo({ x: index * pageWidth, animated })
  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const theme = GlintcardThemes[Math.round(nativeEvent.contentOffset.x / pageWidth)]
    if (theme && theme.id !== state.currentGlintCardThemeName) {
      void updateCurrentGlintcardTheme(theme.id)
    }
  }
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
      onContentSizeChange={() => turnTo(current, false)}
      style={[{ height, flexGrow: 0 }, snappingList]}
      contentContainerStyle={{ paddingHorizontal: INSET }}
    >
      {GlintcardThemes.map(({ id, variants }, index) => (
        // A mouse can't swipe.
        <Pressable
          key={id}
          aria-label={`${id} theme`}
          // A hard flick would pass the next page, if there were others to rest at.
          style={Math.abs(index - restingIndex) <= 1 && snappingPage}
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
