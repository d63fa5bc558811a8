/*
 * Draws a titled sheet with two groups of choices, the sort directions below the title and the
 * sort keys as its content. It holds no state: the selected items follow from the props, and a
 * press is only reported through `onChange`, so a mark moves when the caller passes new current
 * values. Keys and orders are generic strings, which lets lists of documents and tables share the
 * sheet.
 */
import { StyleSheet } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import type { SubMenu } from '#/foundations/screenEnums'
import { List } from '#/ui/list/List'
import { ChoiceItem } from '#/ui/sheet/ChoiceItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

interface Choice<Value extends string> {
  value: Value
  label: string
}

interface SortSheetProps<Key extends string, Order extends string> {
  sheet: SubMenu
  title: string
  scrollAllowance: number
  keys: Choice<Key>[]
  /**
   * An empty array removes the whole group of directions.
   */
  currentKey: Key
  /** None where the key has no direction. */
  orders: Choice<Order>[]
  currentOrder: Order
  /**
   * Each press reports one field and never both, so a caller can merge the change into a rule or
   * tell the two apart with `'key' in change`.
   */
  onChange: (change: { key: Key } | { order: Order }) => void
}

/** By what a list is sorted, and above it, always in sight, in which direction. */
export function SortSheet<Key extends string, Order extends string>({
  sheet,
  title,
  scrollAllowance,
  keys,
  currentKey,
  orders,
  currentOrder,
  onChange,
}: SortSheetProps<Key, Order>) {
  return (
    <TitledSheet
      sheet={sheet}
      title={title}
      openHeight={600}
      scrollAllowance={scrollAllowance}
      belowTitle={
        orders.length > 0 ? (
          <List style={styles.orders}>
            {orders.map(({ value, label }) => (
              <ChoiceItem
                key={value}
                label={label}
                isSelected={value === currentOrder}
                onPress={() => onChange({ order: value })}
              />
            ))}
          </List>
        ) : null
      }
    >
      <List>
        {keys.map(({ value, label }) => (
          <ChoiceItem
            key={value}
            label={label}
            isSelected={value === currentKey}
            onPress={() => onChange({ key: value })}
          />
        ))}
      </List>
    </TitledSheet>
  )
}

const styles = StyleSheet.create({
  orders: { marginHorizontal: Spacing.baseHorizontalMargin },
})
