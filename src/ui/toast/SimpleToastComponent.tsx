/*
 * Draws a toast from plain data as a rounded row: a title of at most two lines and, where there is
 * a button text, a button that calls `onPress`. Without that text, a narrow spacer takes the
 * button's place and keeps some room at the right end. The colours come from the theme, which
 * reaches `makeStyles` through `useStyleWithTheme`. Pressing the button calls `onPress` and hides
 * nothing from here.
 */
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import type { SimpleToast } from '#/store/toasts'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

/** The pill of a toast. */
export function SimpleToastComponent({ title, onPress, buttonText }: SimpleToast) {
  const styles = useStyleWithTheme(makeStyles)
  return (
    <View style={styles.pill}>
      <ThemedText numberOfLines={2} style={styles.title}>
        {title}
      </ThemedText>
      {buttonText ? (
        <TouchableOpacity role="button" style={styles.button} onPress={() => onPress?.()}>
          <ThemedText style={styles.buttonText}>{buttonText}</ThemedText>
        </TouchableOpacity>
      ) : (
        <View style={styles.gap} />
      )}
    </View>
  )
}

/**
 * Two title lines of 18 and the padding of 2 above and below make 40, just `minHeight`, so one
 * line and two give a pill without a button the same height.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    pill: {
      minHeight: 40,
      paddingVertical: 2,
      borderRadius: 20,
      flexDirection: 'row',
      alignItems: 'center',
      backgroundColor: theme.toastBackground,
    },
    title: {
      flexShrink: 1,
      // A browser would make room for the longest word, such as a file's name.
      minWidth: 0,
      marginLeft: 20,
      marginRight: 12,
      color: theme.toastText,
      fontSize: 15,
      lineHeight: 18,
      fontWeight: '500',
      textAlign: 'center',
    },
    button: {
      marginRight: 4,
      borderRadius: 20,
      paddingHorizontal: 12,
      paddingVertical: 6,
      backgroundColor: theme.buttonPrimaryDefaultColorInverse,
    },
    buttonText: { color: theme.toastButtonText, fontSize: 15, fontWeight: '500' },
    gap: { width: 8 },
  })
