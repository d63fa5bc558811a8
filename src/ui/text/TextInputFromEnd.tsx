import { type ComponentProps, useState } from 'react'
import { SheetThemedTextInput } from '#/ui/text/ThemedTextInput'

/** One goes on writing where the text ends; from the first move on the cursor is the writer's. */
export function TextInputFromEnd(
  props: ComponentProps<typeof SheetThemedTextInput> & { value: string },
) {
  const [selection, setSelection] = useState<{ start: number } | undefined>({
    start: props.value.length,
  })
  return (
    <SheetThemedTextInput
      {...props}
      selection={selection}
      onSelectionChange={() => setSelection(undefined)}
    />
  )
}
