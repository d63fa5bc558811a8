import {
  type NavigationProp,
  type ParamListBase,
  StackActions,
  useRoute,
} from '@react-navigation/native'
import { useEffect, useRef } from 'react'
import { useSavedFilteredViewById } from '#/store/lists/libraryHooks'
import { createToast } from '#/store/toasts'

/** Another device, or an undo, may take away the view that a screen shows. */
export function useLeaveDeletedView(
  filteredViewId: string | undefined,
  navigation: NavigationProp<ParamListBase>,
): void {
  const { key } = useRoute()
  const isThere = useSavedFilteredViewById(filteredViewId) !== undefined
  // A view that was just added elsewhere arrives after its screen.
  const wasThere = useRef(isThere)
  useEffect(() => {
    if (wasThere.current && !isThere) {
      if (navigation.isFocused()) {
        createToast({ content: 'This view no longer exists', category: 'info' })
      }
      const stack = navigation.getState()
      // Who deletes it here may have left the screen already.
      if (stack.routes.some((route) => route.key === key)) {
        navigation.dispatch({ ...StackActions.pop(), target: stack.key, source: key })
      }
    }
    wasThere.current = isThere
  }, [isThere, navigation, key])
}
