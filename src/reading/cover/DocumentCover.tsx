/*
 * Draws a book's cover in a box of given size. The picture's own size is read from the store under
 * its address; with it the cover shrinks or grows to fit, without it a drawn binding fills the box
 * while the picture loads unseen. Once loaded, the picture is measured and its size saved, which
 * changes the store and so brings the picture into view. The spine lies on top in both cases.
 */
import { isEqual } from 'lodash-es'
import { memo, useState } from 'react'
import { Image, StyleSheet, useWindowDimensions, View } from 'react-native'
import { moveAlong } from '#/foundations/layout/sides'
import { MOBILE_FONTS } from '#/foundations/layout/typography'
import { DisplayTheme } from '#/foundations/screenEnums'
import { BookSpine, EmptyCover } from '#/reading/cover/coverDrawings'
import { COVER_MARGIN, fitInto, type Size } from '#/reading/cover/coverSizes'
import { saveDocumentCoverDimensions } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'
import { ThemedText } from '#/ui/text/ThemedText'
import { useThemeType } from '#/ui/theming'

interface DocumentCoverProps {
  /**
   * Serves as the key of the picture, so another book mounts a new Image instead of reusing the
   * old one.
   */
  id: string
  /** Empty when the book has no picture. */
  imageUrl: string
  title: string
  author: string
  /**
   * Makes the outer box taller, not the cover: at 1.5 a height of 200 becomes 300, at 0.8 it stays
   * 200. The cover stands at the bottom of that box.
   */
  fontScale: number
  itemCoverMaxWidth: number
  itemCoverMaxHeight: number
}

/** A book's picture with a spine; until its size is known, a plain binding with title and author. */
export const DocumentCover = memo(function DocumentCover({
  id,
  imageUrl,
  title,
  author,
  fontScale,
  itemCoverMaxWidth: width,
  itemCoverMaxHeight: height,
}: DocumentCoverProps) {
  // Kept on the device, so that a cover seen before has its size at once.
  const natural = globalState(({ client }) => client.documentCoverDimensionsMap[imageUrl])
  // A side of 0 would make fitInto divide by zero, so such a stored size counts as unknown.
  const isReady = natural !== undefined && natural.width > 0 && natural.height > 0
  // A picture of 400 by 500 in a box of 200 by 300 is scaled by min(0.5, 0.6) and becomes 200 by
  // 250.
  const size = isReady ? fitInto(natural, { width, height }) : { width, height }
  const keepSize = () =>
    Image.getSize(
      imageUrl,
      (width, height) => {
        // Here width and height are the picture's own, hiding the box's. A size that is already
        // stored isn't written again.
        if (!isEqual({ width, height }, natural)) {
          void saveDocumentCoverDimensions(imageUrl, width, height)
        }
      },
      () => {
        // The plain binding stays.
      },
    )

  // The picture is mounted even while its size is unknown, with opacity 0, because onLoad is what
  // gets it measured.
  return (
    <View
      style={[
        styles.box,
        { width, height: height * Math.max(1, fontScale) },
        title.includes('[CHUNKED]') && styles.marked,
      ]}
    >
      <View style={[styles.shadow, size]}>
        <View style={styles.board}>
          {isReady ? null : <Placeholder title={title} author={author} />}
          {imageUrl ? (
            <Image
              key={id}
              source={{ uri: imageUrl, cache: 'force-cache' }}
              resizeMode="contain"
              style={[styles.picture, withoutGap(size), { opacity: isReady ? 1 : 0 }]}
              onLoad={keepSize}
              testID="coverPicture"
            />
          ) : null}
          <BookSpine />
        </View>
      </View>
    </View>
  )
})

/** Else a hairline of the background shows at its edges. */
const withoutGap = ({ width, height }: Size) => ({
  width: width + 1,
  height: height + 1,
  transform: [{ scale: 1.01 }, { translateX: moveAlong(-1) }, { translateY: -1 }],
})

/**
 * The text is sized by the height that layout reports, so the same binding works small in a list
 * and large on a whole screen.
 */
function Placeholder({ title, author }: Pick<DocumentCoverProps, 'title' | 'author'>) {
  const isDark = useThemeType() === DisplayTheme.Dark
  const font = globalState(({ client }) => client.ombrelSettings.mobile.font)
  const window = useWindowDimensions()
  // Stays 0 until the first layout, and with it the scale, so the text isn't drawn at a wrong size
  // first.
  const [height, setHeight] = useState(0)
  // In a window 844 high, a binding of 513 gives 513 / 644, about 0.8, and a title of about 44
  // instead of 55.
  const scale = Math.min(1, height / (window.height - 2 * COVER_MARGIN))
  // A font missing from the shared ones gives undefined, hence the cast; the title then names no
  // family.
  const fontFamily = (MOBILE_FONTS.shared as Partial<Record<string, string>>)[font]
  return (
    <View
      style={[StyleSheet.absoluteFill, { padding: 24 * scale, paddingLeft: 40 * scale }]}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
    >
      <EmptyCover isDark={isDark} />
      {scale > 0 ? (
        <>
          <ThemedText
            secondary
            numberOfLines={6}
            style={[styles.title, { fontFamily, fontSize: 55 * scale, lineHeight: 60 * scale }]}
          >
            {title}
          </ThemedText>
          <ThemedText
            tertiary
            numberOfLines={2}
            style={[styles.author, { fontSize: 32 * scale, lineHeight: 40 * scale }]}
          >
            {author}
          </ThemedText>
        </>
      ) : null}
    </View>
  )
}

/**
 * The board clips the picture, which is a little too large, and the spine to the rounded corners;
 * the shadow belongs to the view around it.
 */
const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'flex-end' },
  marked: { borderWidth: 4, borderStyle: 'dashed', borderColor: 'red' },
  shadow: { borderRadius: 4, boxShadow: '0 6px 20px rgba(0, 0, 0, 0.28)' },
  board: { flex: 1, borderRadius: 4, overflow: 'hidden' },
  picture: { position: 'absolute', top: 0, left: 0 },
  title: { textAlign: 'right', fontWeight: '500' },
  author: { marginTop: 8, textAlign: 'right' },
})
