/*
 * Draws a full-screen layer with a back button and the title of the open document, placed by the
 * shared animated offset. The layer stays mounted when nothing is open and is then hidden from
 * screen readers. The back button and the system's back press both leave through
 * `navigateAwayFromDoc`.
 */
import { useEffect } from 'react'
import { StyleSheet, useWindowDimensions } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { setOmbrelContainerMounted, useDocumentNavigation } from '#/reading/documentNavigation'
import {
  useCurrentlyReadingDocument,
  useCurrentlyReadingDocumentId,
} from '#/reading/openDocumentState'
import { useDocumentOmbrelAnimatedValueContext } from '#/reading/overlay'
import { BackButton } from '#/ui/BackButton'
import { QVSafeAreaView } from '#/ui/QVSafeAreaView'
import { ThemedText } from '#/ui/ThemedText'
import { useTheme } from '#/ui/theming'
import { useBackPress } from '#/ui/useBackPress'

/** Holds the place of the reading screen. */
export function ReadingOverlay() {
  const theme = useTheme()
  const { width } = useWindowDimensions()
  const offset = useDocumentOmbrelAnimatedValueContext()
  const document = useCurrentlyReadingDocument()
  const id = useCurrentlyReadingDocumentId()
  const { navigateAwayFromDoc } = useDocumentNavigation()
  // Passed as the effect itself, so it runs once after the first mount.
  useEffect(setOmbrelContainerMounted, [])
  // Handled just while a document is open; otherwise back presses are left to the screens below.
  useBackPress(id !== null, navigateAwayFromDoc)
  // Held between 0, covering the screen, and the width, just off its right edge: at a width of
  // 400, -30 becomes 0 and 450 becomes 400.
  const style = useAnimatedStyle(() => ({
    transform: [{ translateX: Math.min(Math.max(offset.value, 0), width) }],
  }))
  return (
    <Animated.View
      style={[styles.layer, { backgroundColor: theme.backgroundPrimary }, style]}
      aria-hidden={id === null}
    >
      <QVSafeAreaView>
        <BackButton navigation={{ pop: navigateAwayFromDoc }} />
        <ThemedText role="heading" style={styles.title}>
          {document?.title ?? id}
        </ThemedText>
      </QVSafeAreaView>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, zIndex: 100 },
  title: { margin: 16, fontSize: 24 },
})
