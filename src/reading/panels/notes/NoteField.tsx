/*
 * Shows a note in a multiline input of fixed height and holds no text of its own: changes go out
 * through `setText` and come back as `text`.
 */
import { StyleSheet } from 'react-native'
import { TextInputFromEnd } from '#/ui/text/TextInputFromEnd'

interface NoteFieldProps {
  text: string
  setText: (text: string) => void
  placeholder: string
  autoFocus: boolean
}

export const NoteField = ({ text, setText, placeholder, autoFocus }: NoteFieldProps) => (
  <TextInputFromEnd
    multiline
    autoFocus={autoFocus}
    placeholder={placeholder}
    value={text}
    onChangeText={setText}
    style={styles.field}
  />
)

const styles = StyleSheet.create({ field: { height: 240, marginTop: 12 } })
