/*
 * Offers one or two buttons in a floating bar and leaves the work to the handlers passed in. The
 * Whisperkind button comes first, and is left out when that feature is off, so the height of the
 * bar varies: 52 for one button, 104 for two.
 */
import { FloatingBar, FloatingBarButton } from '#/reading/annotationBar/BarButtons'
import { HighlightIcon, WhisperkindIcon } from '#/ui/icons/icons'
import { useIsWhisperkindEnabled } from '#/whisperkind/useIsWhisperkindEnabled'

/** What can be done with a selection that doesn't become a highlight by itself. */
export function ManualHighlightBarPopover({
  onPressWhisperkind,
  onPressHighlight,
}: {
  onPressWhisperkind: () => void
  onPressHighlight: () => void
}) {
  const isWhisperkindEnabled = useIsWhisperkindEnabled()
  return (
    <FloatingBar>
      {isWhisperkindEnabled ? (
        <FloatingBarButton
          label="Invoke Whisperkind"
          icon={WhisperkindIcon}
          iconSize={32}
          onPress={onPressWhisperkind}
        />
      ) : null}
      <FloatingBarButton label="Highlight" icon={HighlightIcon} onPress={onPressHighlight} />
    </FloatingBar>
  )
}
