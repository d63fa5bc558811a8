/*
 * Lays out a drawer as a single list whose header holds the close button and the caller's
 * children, so the fixed parts and the rows scroll together. Whether the drawer is open steers the
 * rest: a closed page is made inert, and the app's close event leads to a dispatch just while the
 * drawer is open. How a row looks is left to the caller's renderRow.
 */
import { useDrawerStatus } from '@react-navigation/drawer'
import { DrawerActions } from '@react-navigation/native'
import { type ReactElement, type ReactNode, useEffect, useRef } from 'react'
import { FlatList, StyleSheet, View } from 'react-native'
import type { DrawerNavigation } from '#/app/drawers/drawerNavigation'
import { ForegroundEventName } from '#/foundations/foregroundEventName'
import { Spacing } from '#/foundations/layout/spacing'
import { useAppEvent } from '#/foundations/useAppEvent'
import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'
import { CloseDrawerButton } from '#/ui/CloseDrawerButton'
import { keepFieldFocus } from '#/ui/text/keepFieldFocus'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'
import { useHeldFocus } from '#/ui/window/focus'
import { passOverTouches } from '#/ui/window/TouchGuard'
import { useInert } from '#/ui/window/useInert'

interface DrawerPageProps<Row> {
  navigation: DrawerNavigation
  /** What stands above the long list. */
  children: ReactNode
  /**
   * The id of a row is its key in the list, so ids must not repeat. An empty array leaves the
   * header standing alone.
   */
  rows: Row[]
  /**
   * The position counts within rows and takes no notice of the header. Of three rows, index 0 is
   * first and index 2 last; a single row is both.
   */
  renderRow: (row: Row, position: { isFirst: boolean; isLast: boolean }) => ReactElement
}

/** The frame of both drawers: all of it scrolls as one, of the long list only a part is drawn. */
export function DrawerPage<Row extends { id: string }>({
  navigation,
  children,
  rows,
  renderRow,
}: DrawerPageProps<Row>) {
  const styles = useStyleWithTheme(makeStyles)
  const { top, bottom } = useSafeAreaInsets()
  const page = useRef<View>(null)
  const isOpen = useDrawerStatus() === 'open'
  useInert(page, !isOpen)
  // Nothing happens on opening. The function is handed back as the cleanup, so it runs when an
  // open drawer closes or unmounts.
  useEffect(() => (isOpen ? passOverTouches : undefined), [isOpen])
  useHeldFocus(page, isOpen)
  useAppEvent(ForegroundEventName.CloseDrawer, () => {
    if (isOpen) {
      navigation.dispatch(DrawerActions.closeDrawer())
    }
  })
  // The header is passed as an element, not as an inline component, which would be mounted anew on
  // each render and cost a search field in it its focus. Taps count as "handled" so that a row can
  // be pressed at once while the keyboard is up.
  return (
    <View {...keepFieldFocus} ref={page} style={[styles.page, { paddingTop: top }]}>
      <FlatList
        data={rows}
        keyExtractor={({ id }) => id}
        renderItem={({ item, index }) =>
          renderRow(item, { isFirst: index === 0, isLast: index === rows.length - 1 })
        }
        ListHeaderComponent={
          <>
            <CloseDrawerButton navigation={navigation} />
            {children}
          </>
        }
        contentContainerStyle={[styles.content, { paddingBottom: bottom + 20 }]}
        windowSize={6}
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
      />
    </View>
  )
}

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    page: { flex: 1, backgroundColor: theme.bgCanvas },
    content: { paddingHorizontal: Spacing.baseHorizontalMargin },
  })
