import { StyleSheet, View } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import { SheetCancelableThemedTextInput } from '#/ui/text/CancelableThemedTextInput'

interface FilterTagsInputProps {
  value: string
  setValue: (value: string) => void
  onSubmit: () => void
  placeholder?: string
}

/** Narrows a tag picker down, and names new tags. */
export function FilterTagsInput({
  value,
  setValue,
  onSubmit,
  placeholder = 'Filter tags',
}: FilterTagsInputProps) {
  return (
    <View style={styles.row}>
      <SheetCancelableThemedTextInput
        autoFocus
        autoCapitalize="none"
        autoCorrect={false}
        placeholder={placeholder}
        value={value}
        onChangeText={setValue}
        onSubmitEditing={onSubmit}
        // Whoever adds a tag may type the next; Enter in the empty field puts the keyboard away.
        blurOnSubmit={value === ''}
        onCancel={() => setValue('')}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { width: '100%', paddingHorizontal: Spacing.baseHorizontalMargin, paddingVertical: 12 },
})
