/*
 * Draws the panels that cover the page area while a PDF is loading, has failed or waits for its
 * password. They share one centred layout with an optional heading and explanation. Whoever
 * renders them decides which one is due and passes the callbacks; the only state held here is the
 * password being typed.
 */
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { PdfProblem } from '#/reading/pdf/usePdfPage'
import { Spinner } from '#/ui/progress/Spinner'
import { BottomSheetActionButton } from '#/ui/sheet/BottomSheetActionButton'
import { ThemedText } from '#/ui/text/ThemedText'
import { ThemedTextInput } from '#/ui/text/ThemedTextInput'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'
import { useKeyboardHeight } from '#/ui/window/useKeyboardHeight'

/** What stands in the place of the pages while they can't be shown. */

const PROBLEMS: Record<PdfProblem, [string, string]> = {
  'not-downloaded': [
    "Couldn't download this PDF",
    "It isn't on this device yet. Check your connection and storage, and try again.",
  ],
  'not-served': ["Couldn't download this PDF", "The server doesn't have its file right now."],
  empty: ['This PDF is empty', 'The file has no content.'],
  damaged: ["Couldn't open this PDF", "The file is damaged, or it isn't a PDF."],
  stopped: ["Couldn't show this PDF", 'Something went wrong while it was being read.'],
}

/**
 * The bottom padding equals the keyboard's height, so the centred content moves up by half of it:
 * a keyboard 300 high lifts the middle by 150. Without texts only the children are drawn, as for
 * the spinner.
 */
function Panel({ texts, children }: { texts?: [string, string]; children: ReactNode }) {
  const styles = useStyleWithTheme(makeStyles)
  return (
    <View style={[styles.panel, { paddingBottom: useKeyboardHeight() }]}>
      {texts ? (
        <>
          <ThemedText role="heading" style={styles.header}>
            {texts[0]}
          </ThemedText>
          <ThemedText style={styles.text}>{texts[1]}</ThemedText>
        </>
      ) : null}
      {children}
    </View>
  )
}

export const PdfSpinner = () => (
  <Panel>
    <Spinner size={30} />
  </Panel>
)

export function PdfProblemNotice({
  problem,
  onRetry,
  onViewAsText,
}: {
  /**
   * Selects the pair of heading and explanation from PROBLEMS. That table is a Record over
   * PdfProblem, so a new kind of problem doesn't compile until it has its texts.
   */
  problem: PdfProblem
  onRetry: () => void
  /** Absent when there is no text. */
  onViewAsText?: () => void
}) {
  const styles = useStyleWithTheme(makeStyles)
  return (
    <Panel texts={PROBLEMS[problem]}>
      <View style={styles.actions}>
        <BottomSheetActionButton text="Try again" onPress={onRetry} />
        {onViewAsText ? (
          <BottomSheetActionButton text="View as text" onPress={onViewAsText} />
        ) : null}
      </View>
    </Panel>
  )
}

/** The password goes to the engine and is kept nowhere. */
export function PdfPasswordPrompt({
  wasWrong,
  onSubmit,
}: {
  /**
   * Changes only the line under the heading. The typed password isn't reset with it, so while the
   * prompt stays mounted the reader can correct the old entry.
   */
  wasWrong: boolean
  onSubmit: (password: string) => void
}) {
  const styles = useStyleWithTheme(makeStyles)
  const [password, setPassword] = useState('')
  // Serves both the keyboard's submit key and the button. The check for an empty password matters
  // for the key, since the button is disabled in that case.
  const submit = () => password && onSubmit(password)
  const text = wasWrong ? "That password isn't right." : 'Enter its password to read it.'
  return (
    <Panel texts={['This PDF is locked', text]}>
      <ThemedTextInput
        secureTextEntry
        autoCapitalize="none"
        autoCorrect={false}
        placeholder="Password"
        value={password}
        onChangeText={setPassword}
        onSubmitEditing={submit}
        style={styles.field}
      />
      <View style={styles.actions}>
        <BottomSheetActionButton text="Unlock" disabled={!password} onPress={submit} />
      </View>
    </Panel>
  )
}

/**
 * Made per theme, as the panel's and the field's backgrounds depend on it. absoluteFill takes the
 * panel out of the layout, so it covers its parent without moving its siblings.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    panel: {
      ...StyleSheet.absoluteFill,
      alignItems: 'center',
      justifyContent: 'center',
      paddingHorizontal: 24,
      backgroundColor: theme.ombrelBackground,
      // Looks solid; but a browser draws a frame only once a second while nothing of it can show.
      opacity: 0.999,
    },
    header: { fontSize: 24, textAlign: 'center' },
    text: { marginTop: 10, textAlign: 'center' },
    actions: { flexDirection: 'row', alignItems: 'center', height: 56, marginTop: 10 },
    field: {
      width: 260,
      height: 44,
      marginTop: 20,
      paddingHorizontal: 12,
      borderRadius: 9,
      fontSize: 17,
      backgroundColor: theme.uAlpha200,
    },
  })
