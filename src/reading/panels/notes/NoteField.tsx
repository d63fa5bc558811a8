import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { SheetThemedTextInput } from '#/ui/text/ThemedTextInput'

interface NoteFieldProps {
  text: string
  setText: (text: string) => void
  placeholder: string
  autoFocus: boolean
}

export function NoteField({ text, setText, placeholder, autoFocus }: NoteFieldProps) {
  // One goes on writing where the note ends; from the first move on the cursor is the writer's.
  const [selection, setSelection] = useState<{ start: number } | undefined>({ start: text.length })
  return (
    <SheetThemedTextInput
      multiline
      autoFocus={autoFocus}
      placeholder={placeholder}
      value={text}
      onChangeText={setText}
      selection={selection}
      onSelectionChange={() => setSelection(undefined)}
      style={styles.field}
    />
  )
}

const styles = StyleSheet.create({ field: { height: 240, marginTop: 12 } })
