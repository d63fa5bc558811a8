import { CheckIcon } from '#/ui/icons/icons'
import { ListItem } from '#/ui/list/ListItem'
import { SvgIcon } from '#/ui/SvgIcon'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

interface ChoiceItemProps {
  label: string
  isSelected: boolean
  onPress: () => void
}

/** One of several rows of which one is marked. */
export function ChoiceItem({ label, isSelected, onPress }: ChoiceItemProps) {
  const { iconInteractive } = useTheme()
  return (
    <ListItem role="radio" aria-checked={isSelected} aria-label={label} onPress={onPress}>
      <SheetThemedText size={17}>{label}</SheetThemedText>
      {isSelected ? <SvgIcon svg={CheckIcon} color={iconInteractive} /> : null}
    </ListItem>
  )
}
