import { StyleSheet, View } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import type { SubMenu } from '#/foundations/screenEnums'
import { setMobileSubmenuOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { List } from '#/ui/list/List'
import { BottomSheet } from '#/ui/sheet/BottomSheet'
import { BottomSheetTopRow } from '#/ui/sheet/BottomSheetTopRow'
import { ChoiceItem } from '#/ui/sheet/ChoiceItem'
import { SheetThemedText } from '#/ui/text/ThemedText'

interface Choice<Value extends string> {
  value: Value
  label: string
}

interface SortSheetProps<Key extends string, Order extends string> {
  sheet: SubMenu
  title: string
  scrollAllowance: number
  keys: Choice<Key>[]
  currentKey: Key
  /** None where the key has no direction. */
  orders: Choice<Order>[]
  currentOrder: Order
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
  const close = () => void setMobileSubmenuOpen(sheet, false)
  return (
    <BottomSheet
      isOpen={useMobileSubmenuOpen(sheet)}
      openHeight={600}
      scrollAllowance={scrollAllowance}
      onClose={close}
      topRowComponent={
        <View style={styles.top}>
          <BottomSheetTopRow rightButtonText="Done" onRightButtonPress={close}>
            <SheetThemedText size={17} style={styles.title}>
              {title}
            </SheetThemedText>
          </BottomSheetTopRow>
          {orders.length > 0 ? (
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
          ) : null}
        </View>
      }
    >
      <View style={styles.body}>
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
      </View>
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  top: { width: '100%' },
  title: { fontWeight: '500' },
  orders: { marginHorizontal: Spacing.baseHorizontalMargin },
  body: { width: '100%', paddingHorizontal: Spacing.baseHorizontalMargin },
})
