import { type NavigationContainerRefWithCurrent, StackActions } from '@react-navigation/native'
import { useEffect } from 'react'
import { useBackPress } from '#/ui/window/useBackPress'

/** Where nothing on the screen takes it, Escape goes back a screen. Space presses what has the focus. */
export function useKeys(
  container: NavigationContainerRefWithCurrent<ReactNavigation.RootParamList>,
): void {
  useBackPress(true, () => {
    if (container.canGoBack()) {
      // Going back in general would also change tabs.
      container.dispatch(StackActions.pop())
    }
  })

  useEffect(() => {
    document.addEventListener('keydown', pressBySpace)
    return () => document.removeEventListener('keydown', pressBySpace)
  }, [])
}

/** The library that draws the controls hears this key on buttons only. */
function pressBySpace(event: KeyboardEvent): void {
  const control = event.target as HTMLElement
  if (
    event.key === ' ' &&
    control.matches('[role=checkbox], [role=radio], [role=tab], [role=menuitem]')
  ) {
    event.preventDefault()
    if (!event.repeat) {
      control.click()
    }
  }
}
