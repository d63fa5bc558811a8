/*
 * Draws a text on a marker colour that suits the theme. The colour sits on a nested text so that
 * it follows the words, not the whole box.
 */
import { DisplayTheme } from '#/foundations/screenEnums'
import { ThemedText } from '#/ui/text/ThemedText'
import { useThemeType } from '#/ui/theming'

/** A text as a marker pen leaves it. */
export function HighlightText({ text }: { text: string }) {
  const color = useThemeType() === DisplayTheme.Dark ? '#35351E' : '#FCF6D9'
  return (
    <ThemedText size={15} style={{ lineHeight: 22 }}>
      <ThemedText size={15} style={{ lineHeight: 22, backgroundColor: color }}>
        {text}
      </ThemedText>
    </ThemedText>
  )
}
