/*
 * Renders a list of rows of which one carries the mark, and reports each press to the caller. The
 * mark follows `currentValue` if there is one, and otherwise the last pressed row, which the group
 * remembers itself. A caller can thus own the choice or leave it to the group.
 */
import { type ReactNode, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { RadioOffIcon, RadioOnIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListItem } from '#/ui/list/ListItem'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/**
 * `Id` carries the caller's own union of ids through to `onChange`, so an unknown id fails to
 * compile.
 */
export interface RadioButtonItem<Id extends string = string> {
  id: Id
  text?: string
  /** Drawn where there is no text. */
  component?: ReactNode
}

interface RadioButtonGroupProps<Id extends string> {
  /**
   * Read at the first render alone; a later change to it doesn't move the mark.
   */
  initialValue?: Id
  /** When given, the mark follows it alone. */
  currentValue?: Id
  /**
   * Ids must differ, as they serve as React keys and decide which row is marked.
   */
  items: RadioButtonItem<Id>[]
  /** Also called for the item that is chosen already. */
  onChange: (id: Id) => void
  itemStyle?: StyleProp<ViewStyle>
  listStyle?: StyleProp<ViewStyle>
  checkboxStyle?: StyleProp<ViewStyle>
}

export function RadioButtonGroup<Id extends string>({
  initialValue,
  currentValue,
  items,
  onChange,
  itemStyle,
  listStyle,
  checkboxStyle,
}: RadioButtonGroupProps<Id>) {
  const theme = useTheme()
  const [pressedId, setPressedId] = useState(initialValue)
  // An empty `currentValue` counts as none, and the pressed row is used.
  const chosenId = currentValue || pressedId
  return (
    <List style={listStyle}>
      {items.map(({ id, text, component }) => {
        const isChosen = id === chosenId
        return (
          <ListItem
            key={id}
            style={itemStyle}
            canGrow={text !== undefined}
            role="radio"
            aria-checked={isChosen}
            onPress={() => {
              // Stored even when the caller owns the choice, but then the mark waits for a new
              // `currentValue`.
              setPressedId(id)
              onChange(id)
            }}
          >
            {text ? (
              <ThemedText size={17} style={styles.text}>
                {text}
              </ThemedText>
            ) : (
              component
            )}
            <View style={checkboxStyle}>
              <SvgIcon
                svg={isChosen ? RadioOnIcon : RadioOffIcon}
                color={isChosen ? theme.iconInteractive : theme.iconTertiary}
              />
            </View>
          </ListItem>
        )
      })}
    </List>
  )
}

const styles = StyleSheet.create({ text: { fontWeight: '400', lineHeight: 22 } })
