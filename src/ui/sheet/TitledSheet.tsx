import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import type { SubMenu } from '#/foundations/screenEnums'
import { setMobileSubmenuOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { BottomSheet } from '#/ui/sheet/BottomSheet'
import { BottomSheetTopRow, type BottomSheetTopRowProps } from '#/ui/sheet/BottomSheetTopRow'
import { SheetThemedText } from '#/ui/text/ThemedText'

interface TitledSheetProps extends Omit<BottomSheetTopRowProps, 'children'> {
  /** Shown while the sheet state has it open. */
  sheet: SubMenu
  title: string
  openHeight: number
  followsOpenHeight?: boolean
  scrollAllowance?: number
  /** After the sheet state has been told. */
  onClose?: () => void
  children: ReactNode
}

/** A sheet with a title and, unless told otherwise, the button "Done". */
export function TitledSheet({
  sheet,
  title,
  openHeight,
  followsOpenHeight,
  scrollAllowance,
  onClose,
  children,
  ...topRow
}: TitledSheetProps) {
  const isOpen = useMobileSubmenuOpen(sheet)
  const close = () => {
    void setMobileSubmenuOpen(sheet, false)
    onClose?.()
  }
  return (
    <BottomSheet
      isOpen={isOpen}
      openHeight={openHeight}
      followsOpenHeight={followsOpenHeight}
      scrollAllowance={scrollAllowance}
      onClose={close}
      topRowComponent={
        <BottomSheetTopRow rightButtonText="Done" onRightButtonPress={close} {...topRow}>
          <SheetThemedText size={17} style={styles.title}>
            {title}
          </SheetThemedText>
        </BottomSheetTopRow>
      }
    >
      <View style={styles.body}>{children}</View>
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  title: { fontWeight: '500' },
  body: { width: '100%', paddingHorizontal: Spacing.baseHorizontalMargin },
})
