/*
 * Draws the square picture of a feed, or a general feed icon when it has no image address.
 */
import { Image, StyleSheet, View } from 'react-native'
import { FeedIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { useTheme } from '#/ui/theming'

/**
 * The size includes the border of 1 on each side, so the icon gets size - 2: a box of 24 leaves 22
 * inside. The image needs no such sum, as it fills the box by percentage.
 */
export function FeedImage({ url, size = 24 }: { url: string | undefined; size?: number }) {
  const { iconSecondary, borderSecondaryAlpha } = useTheme()
  return (
    <View style={[styles.box, { width: size, height: size, borderColor: borderSecondaryAlpha }]}>
      {url ? (
        <Image source={{ uri: url }} resizeMode="cover" style={styles.image} />
      ) : (
        <SvgIcon svg={FeedIcon} color={iconSecondary} width={size - 2} height={size - 2} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  box: {
    borderRadius: 4,
    borderWidth: 1,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
  },
  image: { width: '100%', height: '100%' },
})
