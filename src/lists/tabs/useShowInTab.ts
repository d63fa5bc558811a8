import { useNavigation } from '@react-navigation/native'
import { useClearWay } from '#/reading/opening/useClearWay'
import type { inTab } from '#/ui/routes'

/** Goes to a screen of a tab, and closes what would hide it. */
export function useShowInTab(): (route: ReturnType<typeof inTab>) => void {
  const navigation = useNavigation()
  const clearWay = useClearWay()
  return (route) => {
    clearWay()
    navigation.navigate(...route)
  }
}
