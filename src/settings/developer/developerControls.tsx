/*
 * Gives the database tools their shared heading, monospaced text field and button, so that both
 * screens look and behave alike.
 */
import { StyleSheet, type TextInputProps } from 'react-native'
import { MOBILE_FONTS } from '#/foundations/layout/typography'
import { Font } from '#/foundations/screenEnums'
import { ActionButton } from '#/ui/settings-rows/ActionButton'
import { ThemedText } from '#/ui/text/ThemedText'
import { ThemedTextInput } from '#/ui/text/ThemedTextInput'

/** What the two database tools are made of. */

const LINE_HEIGHT = 18

export const Heading = ({ children }: { children: string }) => (
  <ThemedText role="heading" size={15} style={styles.heading}>
    {children}
  </ThemedText>
)

/**
 * The height follows from the line count: 10 lines give 10 * 18 + 20 = 200, one line gives 38 and
 * a single-line input. Autocorrection and capitals are off because they would damage JSON. Props
 * may override those defaults, but the style comes last and replaces a caller's own.
 */
export const CodeField = ({ lines, ...props }: TextInputProps & { lines: number }) => (
  <ThemedTextInput
    multiline={lines > 1}
    autoCapitalize="none"
    autoCorrect={false}
    spellCheck={false}
    {...props}
    style={[styles.field, { height: lines * LINE_HEIGHT + 20 }]}
  />
)

export const ToolButton = (props: { text: string; onPress: () => void }) => (
  <ActionButton {...props} style={styles.button} />
)

const styles = StyleSheet.create({
  heading: { marginTop: 20, fontWeight: '600' },
  field: {
    marginTop: 8,
    fontFamily: MOBILE_FONTS.shared[Font.RobotoMono],
    fontSize: 13,
    lineHeight: LINE_HEIGHT,
  },
  button: { marginTop: 12, paddingHorizontal: 16, paddingVertical: 10 },
})
