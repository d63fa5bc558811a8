import { useState } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import { useFallbackCover } from '#/lists/fallbackCovers'

/** A document's picture; another one until it is there, and where it never comes. */
export function Cover({ imageUrl }: { imageUrl: string }) {
  const FallbackCover = useFallbackCover()
  // Rows are used again for other documents: what is known holds for one address.
  const [loadedUrl, setLoadedUrl] = useState<string>()
  const isLoaded = loadedUrl === imageUrl
  return (
    <View style={styles.box}>
      {isLoaded ? null : <FallbackCover />}
      <Image
        aria-hidden
        source={{ uri: imageUrl }}
        resizeMode="cover"
        style={[styles.picture, { opacity: isLoaded ? 1 : 0 }]}
        onLoad={() => setLoadedUrl(imageUrl)}
      />
    </View>
  )
}

export const COVER_SIZE = 80
const DISTANCE = 16
/** What it takes of a row's width. */
export const COVER_WIDTH = COVER_SIZE + DISTANCE

const styles = StyleSheet.create({
  box: {
    width: COVER_SIZE,
    height: COVER_SIZE,
    marginLeft: DISTANCE,
    marginBottom: 3,
    alignSelf: 'flex-end',
    borderRadius: 4,
    overflow: 'hidden',
  },
  picture: { position: 'absolute', width: '100%', height: '100%' },
})
