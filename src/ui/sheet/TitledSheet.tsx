/*
 * Ties a BottomSheet to the entry of the sheet state that `sheet` names, and gives it a title row
 * and padded content. Opening is read from that state, and closing writes to it, which then brings
 * the panel down through `isOpen`. Props not taken out here go on to BottomSheetTopRow, after the
 * defaults for "Done", so they win over them.
 */
import type { ReactNode } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import type { SubMenu } from '#/foundations/screenEnums'
import { setMobileSubmenuOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { BottomSheet, type BottomSheetProps } from '#/ui/sheet/BottomSheet'
import { BottomSheetTopRow, type BottomSheetTopRowProps } from '#/ui/sheet/BottomSheetTopRow'
import { SheetThemedText } from '#/ui/text/ThemedText'

/** Between two buttons, a longer title has no room on a narrow phone. */
const LONG_TITLE = 22
/**
 * Both limits are strict: in a window 390 wide, a title of 23 characters is drawn at size 15, one
 * of 22 at size 17. At a width of 400, both get 17.
 */
const NARROW_WINDOW = 400

interface TitledSheetProps
  extends Omit<BottomSheetTopRowProps, 'children'>,
    Pick<BottomSheetProps, 'backdrop' | 'shadow' | 'disablePanHandlers' | 'holdsTyped'> {
  /** Shown while the sheet state has it open. */
  sheet: SubMenu
  title: string
  /** Stays in sight while the rest scrolls. */
  belowTitle?: ReactNode
  openHeight: number
  followsOpenHeight?: boolean
  scrollAllowance?: number
  /**
   * Handed on to BottomSheet, which goes back to the start of the content when it changes.
   */
  contentKey?: string
  /** After the sheet state has been told. */
  onClose?: () => void
  /**
   * Lists directly among these still get the sheet's position, since the walk in
   * BottomSheetWrapper goes through the body view.
   */
  children: ReactNode
}

/** A sheet with a title and, unless told otherwise, the button "Done". */
export function TitledSheet({
  sheet,
  title,
  belowTitle,
  backdrop,
  shadow,
  disablePanHandlers,
  holdsTyped,
  openHeight,
  followsOpenHeight,
  scrollAllowance,
  contentKey,
  onClose,
  children,
  ...topRow
}: TitledSheetProps) {
  const isOpen = useMobileSubmenuOpen(sheet)
  const isTight = useWindowDimensions().width < NARROW_WINDOW && title.length > LONG_TITLE
  // Serves both the default button and the panel's `onClose`, which may come repeatedly and also
  // on mounting closed. The caller's `onClose` must therefore bear being repeated.
  const close = () => {
    void setMobileSubmenuOpen(sheet, false)
    onClose?.()
  }
  return (
    <BottomSheet
      isOpen={isOpen}
      label={title}
      backdrop={backdrop}
      shadow={shadow}
      disablePanHandlers={disablePanHandlers}
      holdsTyped={holdsTyped}
      openHeight={openHeight}
      followsOpenHeight={followsOpenHeight}
      scrollAllowance={scrollAllowance}
      contentKey={contentKey}
      onClose={close}
      topRowComponent={
        <View style={styles.top}>
          <BottomSheetTopRow rightButtonText="Done" onRightButtonPress={close} {...topRow}>
            <SheetThemedText size={isTight ? 15 : 17} numberOfLines={1} style={styles.title}>
              {title}
            </SheetThemedText>
          </BottomSheetTopRow>
          {belowTitle}
        </View>
      }
    >
      <View style={styles.body}>{children}</View>
    </BottomSheet>
  )
}

/**
 * The title may shrink, so a long one is cut to its line before it pushes the buttons out.
 */
const styles = StyleSheet.create({
  top: { width: '100%' },
  title: { flexShrink: 1, fontWeight: '500', textAlign: 'center' },
  body: { width: '100%', paddingHorizontal: Spacing.baseHorizontalMargin },
})
