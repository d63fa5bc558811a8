/*
 * Puts one document on a digest page in layers: a loading light at the back, then a panel with the
 * preview, a layer that opens the document when tapped, and the buttons on top. The document is
 * looked up by its id, and until it is there the card shows the light; if the lookup ends with
 * nothing, a notice takes its place. When the preview reports that it shows the document, one
 * animated value fades the preview in and the light out. That state belongs to an id, so a card
 * that is used again for another document starts its fade afresh.
 */
import { LinearGradient } from 'expo-linear-gradient'
import { memo, useCallback, useEffect, useState } from 'react'
import { Animated, Easing, StyleSheet, TouchableOpacity, View } from 'react-native'
import { CardButtons } from '#/digest/cards/CardButtons'
import { CardPreview } from '#/digest/cards/CardPreview'
import { WebviewLoadingItem } from '#/digest/cards/WebviewLoadingItem'
import type { DailyDigestStep } from '#/digest/daily/digestEntries'
import { ITEM_BOTTOM_MARGIN } from '#/digest/pager/pageGeometry'
import { DOCUMENT_IS_GONE } from '#/documents/goneDocument'
import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import { Category, DocumentLocation } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { getFormattedDurationFromNow } from '#/foundations/text/dates'
import { useTime } from '#/foundations/useTime'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { usePartialDocument } from '#/store/documentHooks'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { useNativeDriver } from '#/ui/motion/nativeDriver'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/**
 * The lookup is asked for these fields alone, yet its result is cast to a whole document below. A
 * field that the preview, the caption or the buttons come to need has to be added here, as the
 * compiler won't tell that it is missing. The id is needed to see whose fields have come.
 */
const SHOWN_FIELDS = [
  'id',
  'url',
  'category',
  'source_specific_data',
  'favicon_url',
  'site_name',
  'title',
  'author',
  'overrides',
  'generated_summary',
  'image_url',
  'summary',
  'language',
  'triage_status',
  'word_count',
  'saved_at',
  'tags',
  'published_date',
] as const

const FADE_MS = 100
/** From the card's foot. */
const CAPTION_TOP = 104

interface DigestListItemProps {
  id: string
  height: number
  /** The pager allows it a web view. */
  viewable: boolean
  /**
   * This and the step matter together: the archive pill takes the place of the tags pill in the
   * 'later' step of the daily digest.
   */
  isDailyDigest?: boolean
  currentDailyDigestStep?: DailyDigestStep
}

/** One document as a page of a digest. A list may use it again for another one. */
export const DigestListItem = memo(function DigestListItem({
  id,
  height,
  viewable,
  isDailyDigest = false,
  currentDailyDigestStep,
}: DigestListItemProps) {
  const theme = useTheme()
  const [fields, { isFetching }] = usePartialDocument(id, SHOWN_FIELDS)
  // The one before is answered until this one is there.
  const doc = fields?.id === id ? (fields as Document) : null
  // While the lookup still runs, a missing document is merely awaited and the light stays.
  const isGone = !doc && !isFetching
  // A page without a document or a web view has nothing to fade in, so the fade is held at its
  // start for it.
  const { loaded, isLoaded, onLoad } = useFade(id, viewable && doc !== null)
  // For other categories, and while there is no document, this is false, which a style array
  // passes over.
  const panelStyle = doc?.category === Category.PDF && {
    backgroundColor: theme.pdfDigestBackground,
    // The page folds this corner.
    borderTopRightRadius: isLoaded ? 0 : 40,
  }

  return (
    <View style={[styles.card, { height }]}>
      {isGone ? null : (
        <WebviewLoadingItem
          documentLoadedAnimatedValue={loaded}
          isTurning={viewable && !isLoaded}
        />
      )}
      <View style={[styles.panel, { backgroundColor: theme.backgroundElevated }, panelStyle]}>
        {viewable ? (
          <Animated.View
            style={[styles.fill, { opacity: loaded, backgroundColor: theme.ombrelBackground }]}
          >
            <CardPreview doc={doc} height={height} onLoad={onLoad} />
          </Animated.View>
        ) : null}
        {doc ? <OpeningLayer doc={doc} height={height} /> : null}
        {isGone ? (
          <ThemedText secondary size={17} style={styles.gone}>
            {DOCUMENT_IS_GONE}
          </ThemedText>
        ) : null}
      </View>
      {doc ? (
        <CardButtons
          doc={doc}
          offersArchive={isDailyDigest && currentDailyDigestStep === 'later'}
        />
      ) : null}
    </View>
  )
})

/**
 * Makes a new animated value instead of setting the old one back, so an animation still running
 * for the document before can't make the next one visible.
 */
const startFade = (id: string) => ({ id, loaded: new Animated.Value(0), isLoaded: false })

/** The preview fades in once it shows the document. */
function useFade(id: string, hasPreview: boolean) {
  const [fade, setFade] = useState(() => startFade(id))
  const { loaded, isLoaded } = fade
  // Set during the render, so React draws again before anything of the old state reaches the
  // screen. It can't loop: the new state has the present id and isn't loaded, so neither condition
  // holds the next time. The second condition covers a card whose web view is taken away, as the
  // one it gets later has to load again.
  if (fade.id !== id || (isLoaded && !hasPreview)) {
    setFade(startFade(id))
  }
  useEffect(() => {
    if (isLoaded) {
      qvAnimatedTiming(loaded, {
        toValue: 1,
        duration: FADE_MS,
        easing: Easing.ease,
        useNativeDriver,
      }).start()
    }
  }, [isLoaded, loaded])
  // A late report for a document that has since been replaced returns the same state and changes
  // nothing. The empty dependencies keep this function the same between renders, which the
  // memoized preview relies on: its effect that reports a load would run again for a new one.
  const onLoad = useCallback(
    (loadedId: string) =>
      setFade((latest) => (latest.id === loadedId ? { ...latest, isLoaded: true } : latest)),
    [],
  )
  return { loaded, isLoaded, onLoad }
}

/**
 * Covers the whole panel, so a tap on the preview opens the document, while the buttons are drawn
 * later and lie above it. The gradient reaches full colour at the caption's top or at 85% of the
 * height, whichever is higher up: at a height of 600 that is 1 - 104 / 600, about 0.83, and at 800
 * it is 0.85. It starts a fifth of the height above that.
 */
function OpeningLayer({ doc, height }: { doc: Document; height: number }) {
  // Two digits of alpha are appended to this colour for the clear end of the gradient, so it has
  // to be a hex colour of six digits.
  const { bgCanvas } = useTheme()
  const { navigateToDocById } = useDocumentNavigation()
  // Also on a low card nothing of the text shows behind the caption.
  const end = Math.min(0.85, 1 - CAPTION_TOP / height)
  // Worked out again as time passes, so the caption keeps up on a card that stays open.
  const caption = useTime(() => getCaption(doc))
  return (
    <TouchableOpacity
      role="button"
      aria-label={`Open ${getDocumentOverrideOrReal(doc, 'title') || 'document'}`}
      delayPressIn={150}
      activeOpacity={0.8}
      style={styles.fill}
      onPress={() => void navigateToDocById(doc.id, true)}
    >
      {doc.category === Category.PDF ? null : (
        <LinearGradient
          colors={[`${bgCanvas}00`, bgCanvas]}
          locations={[end - 0.2, end]}
          style={styles.fill}
        />
      )}
      <ThemedText secondary size={13} style={styles.caption}>
        {caption}
      </ThemedText>
    </TouchableOpacity>
  )
}

function getCaption({ triage_status, saved_at }: Document): string {
  return triage_status === DocumentLocation.Feed
    ? 'Tap to open'
    : `Saved ${saved_at ? getFormattedDurationFromNow(saved_at) : ''}`
}

/**
 * The caption's foot is 80 above the panel's, and so 84 above the card's. The buttons reach up to
 * 62, 14 of inset and 48 of height, which leaves 22 between them.
 */
const styles = StyleSheet.create({
  card: { marginBottom: ITEM_BOTTOM_MARGIN },
  panel: {
    position: 'absolute',
    inset: 4,
    borderRadius: 40,
    overflow: 'hidden',
    justifyContent: 'center',
  },
  fill: { position: 'absolute', inset: 0 },
  caption: { position: 'absolute', left: 0, right: 0, bottom: 80, textAlign: 'center' },
  gone: { padding: 32, textAlign: 'center' },
})
