import { useDrawerProgress, useDrawerStatus } from '@react-navigation/drawer'
import { DrawerActions } from '@react-navigation/native'
import { memo, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { DrawerNavigation } from '#/app/drawers/drawerNavigation'
import { FeedsDrawerContent } from '#/app/drawers/FeedsDrawerContent'
import { LibraryDrawerContent } from '#/app/drawers/LibraryDrawerContent'
import { useIsFirstScreenDrawn } from '#/app/logged-in/useIsFirstScreenDrawn'
import { globalState } from '#/store/state/globalState'
import { useAnimatedState } from '#/ui/motion/useAnimatedState'
import { useTheme } from '#/ui/theming'
import { QVSafeAreaView } from '#/ui/window/QVSafeAreaView'
import { HIDDEN } from '#/ui/window/tabOptions'
import { useBackPress } from '#/ui/window/useBackPress'

/** The drawer is out of sight by then. */
const CLOSING_TIME_MS = 400

export const DrawerContent = memo(function DrawerContent({
  navigation,
}: {
  navigation: DrawerNavigation
}) {
  const theme = useTheme()
  const isLibraryActive = globalState(({ mobileActiveTab }) => mobileActiveTab === 'library')
  const isOpen = useDrawerStatus() === 'open'
  useBackPress(isOpen, () => navigation.dispatch(DrawerActions.closeDrawer()))
  const isPulledOut = useIsPulledOut()
  const isInSight = isOpen || isPulledOut
  // Its counts are live queries: they run only while they can be seen.
  const [isFeedsDrawerMounted, setIsFeedsDrawerMounted] = useState(false)
  useEffect(() => {
    if (isInSight) {
      setIsFeedsDrawerMounted(true)
      return
    }
    const timer = setTimeout(() => setIsFeedsDrawerMounted(false), CLOSING_TIME_MS)
    return () => clearTimeout(timer)
  }, [isInSight])

  const isFirstScreenDrawn = useIsFirstScreenDrawn()
  if (!isLibraryActive && (isInSight || isFeedsDrawerMounted)) {
    return <FeedsDrawerContent navigation={navigation} />
  }
  // It stays beside the other tabs: whoever changes between them doesn't wait for it.
  if (isInSight || isFirstScreenDrawn) {
    return (
      <View style={[styles.fill, !isLibraryActive && HIDDEN]}>
        <LibraryDrawerContent navigation={navigation} />
      </View>
    )
  }
  return <QVSafeAreaView style={[styles.fill, { backgroundColor: theme.bgCanvas }]} />
})

/** Already while a finger is at it: it counts as open only once that has left. */
function useIsPulledOut(): boolean {
  const progress = useDrawerProgress()
  return useAnimatedState(() => {
    'worklet'
    return progress.value > 0
  }, false)
}

const styles = StyleSheet.create({ fill: { flex: 1 } })
