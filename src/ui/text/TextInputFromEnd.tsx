import { type ComponentProps, useRef, useState } from 'react'
import type { TextInput } from 'react-native'
import { SheetThemedTextInput } from '#/ui/text/ThemedTextInput'

interface Selection {
  start: number
  end: number
}

/**
 * One goes on writing where the text ends; from the first move on the cursor is the writer's. A text that others
 * change takes it along.
 */
export function TextInputFromEnd({
  onChangeText,
  ...props
}: ComponentProps<typeof SheetThemedTextInput> & { value: string }) {
  const { value } = props
  const end = { start: value.length, end: value.length }
  const field = useRef<TextInput & Partial<HTMLTextAreaElement>>(null)
  const latestSelection = useRef<Selection>(end)
  const [shown, setShown] = useState<{ text: string; selection?: Selection }>({
    text: value,
    selection: end,
  })
  let { selection } = shown
  if (value !== shown.text) {
    const { start, end } = latestSelection.current
    // A browser doesn't report every move of the cursor, but its field knows.
    const { selectionStart, selectionEnd } = field.current ?? {}
    selection = {
      start: followPlace(selectionStart ?? start, shown.text, value),
      end: followPlace(selectionEnd ?? end, shown.text, value),
    }
    latestSelection.current = selection
    setShown({ text: value, selection })
  }
  return (
    <SheetThemedTextInput
      {...props}
      ref={field}
      selection={selection}
      onChangeText={(text) => {
        setShown({ text })
        onChangeText?.(text)
      }}
      onSelectionChange={({ nativeEvent }) => {
        latestSelection.current = nativeEvent.selection
        setShown((current) => (current.selection ? { text: current.text } : current))
      }}
    />
  )
}

/** Where a place in a text is after others have written before, behind or around it. */
export function followPlace(place: number, before: string, after: string): number {
  const shorter = Math.min(before.length, after.length)
  let [start, end] = [0, 0]
  while (start < shorter && before[start] === after[start]) start++
  while (end < shorter && before.at(-1 - end) === after.at(-1 - end)) end++
  const fromEnd = before.length - place
  const staysBehind = fromEnd <= end && (start <= end || place > start)
  return staysBehind ? after.length - fromEnd : Math.min(place, start)
}
