import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { allowedParentRouteNamesOfDocumentOmbrel } from '#/reading/opening/documentNavigation'
import { useDocumentOmbrelCurrentActiveRouteContext } from '#/reading/opening/overlay'

/** Whether the route in front is one that documents lie over. */
export function useIsDocumentOmbrelTopOfStack(): boolean {
  const navigation = useNavigation()
  const activeRoute = useDocumentOmbrelCurrentActiveRouteContext()
  const [isOnTop, setIsOnTop] = useState(true)
  useEffect(
    () =>
      navigation.addListener('state', ({ data }) => {
        const route = data.state.routes[0]
        if (route?.name !== 'LoggedInRootContainer') {
          return
        }
        const { index, routes } = route.state ?? {}
        const name = index === undefined ? undefined : routes?.[index]?.name
        if (name) {
          activeRoute.value = name
        }
        // A stack that nobody has moved in yet tells no state: it stands at the tabs.
        setIsOnTop(name === undefined || allowedParentRouteNamesOfDocumentOmbrel.includes(name))
      }),
    [navigation],
  )
  return isOnTop
}
