/*
 * Draws an opaque notice over the whole screen, in the colours of the current theme. It holds no
 * state and does not know when the work is done: `WaitForDatabaseInitialization` mounts it for as
 * long as a schema migration is active.
 */
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

/** Covers the screen while the local database takes on a new form. */
export function DatabaseInitialization() {
  const styles = useStyleWithTheme(makeStyles)
  // The cover is positioned absolutely and pinned just at the top left, so its width is set from
  // the window and follows a rotation.
  const { width } = useWindowDimensions()
  return (
    <View style={[styles.cover, { width }]} aria-live="polite">
      <ThemedText size={24}>Initializing database</ThemedText>
      <ThemedText style={styles.detail}>This might take a minute</ThemedText>
    </View>
  )
}

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    cover: {
      position: 'absolute',
      top: 0,
      left: 0,
      height: '100%',
      zIndex: 100,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: theme.backgroundPrimary,
    },
    detail: { marginTop: 10, textAlign: 'center' },
  })
