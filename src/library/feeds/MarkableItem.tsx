/*
 * Draws a row with an image, a name and a sign for being marked or not. It keeps no state: a press
 * only calls onPress, and the look changes when the parent passes another isMarked. Screen readers
 * get the same state, as the row is a checkbox with the name as its label.
 */
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { AddCircleIcon, CheckCircleIcon } from '#/ui/icons/icons'
import { ListItem } from '#/ui/list/ListItem'
import { SvgIcon } from '#/ui/SvgIcon'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/** With the line below it. */
export const MARKABLE_ITEM_HEIGHT = 49

interface MarkableItemProps {
  name: string
  image: ReactNode
  isMarked: boolean
  onPress: () => void
}

/** A row that is in or out. */
export function MarkableItem({ name, image, isMarked, onPress }: MarkableItemProps) {
  // The mark shows both in the shape of the icon and in its colour, so it doesn't depend on colour
  // alone.
  const { iconInteractive, iconSecondary } = useTheme()
  return (
    <ListItem role="checkbox" aria-checked={isMarked} aria-label={name} onPress={onPress}>
      {image}
      <SheetThemedText size={17} numberOfLines={1} ellipsizeMode="tail" style={styles.name}>
        {name}
      </SheetThemedText>
      <SvgIcon
        svg={isMarked ? CheckCircleIcon : AddCircleIcon}
        color={isMarked ? iconInteractive : iconSecondary}
      />
    </ListItem>
  )
}

const styles = StyleSheet.create({
  name: { flex: 1, marginHorizontal: 12 },
})
