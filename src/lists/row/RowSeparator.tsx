/*
 * Draws the line between two rows, with the same height constant that DocumentRowItem counts in
 * when it scrolls on by a row.
 */
import { View } from 'react-native'
import { ROW_SEPARATOR_HEIGHT } from '#/lists/row/rowStyles'
import { useTheme } from '#/ui/theming'

export function RowSeparator() {
  const { documentRowItemSeparator } = useTheme()
  return (
    <View style={{ height: ROW_SEPARATOR_HEIGHT, backgroundColor: documentRowItemSeparator }} />
  )
}
