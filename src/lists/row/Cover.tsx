import { StyleSheet, View } from 'react-native'
import { useFallbackCover } from '#/lists/row/fallbackCovers'
import { Picture } from '#/ui/Picture'
import { useTheme } from '#/ui/theming'
import { useBrokenPicture } from '#/ui/useBrokenPicture'

/** A document's picture, or another one where it can't be had. */
export function Cover({ imageUrl }: { imageUrl: string }) {
  const { backgroundTertiary } = useTheme()
  const FallbackCover = useFallbackCover()
  const [isBroken, onError] = useBrokenPicture(imageUrl)
  return (
    <View style={[styles.box, { backgroundColor: backgroundTertiary }]}>
      {isBroken ? (
        <FallbackCover />
      ) : (
        <Picture
          // Or the picture of the document before stays until the new one is there.
          key={imageUrl}
          uri={imageUrl}
          style={styles.picture}
          onError={onError}
        />
      )}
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
  picture: { width: COVER_SIZE, height: COVER_SIZE },
})
