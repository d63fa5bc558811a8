import { CommonActions, type NavigationState } from '@react-navigation/native'

const APP = 'LoggedInRootContainer'

/**
 * Leaves the signed-out screens behind for good. Where the app lies below them already, it stays: it
 * refuses to be removed while somebody is signed in.
 */
export const enterApp = (state: NavigationState) => {
  const app = state.routes.find(({ name }) => name === APP)
  return CommonActions.reset(
    app ? { ...state, index: 0, routes: [app] } : { index: 0, routes: [{ name: APP }] },
  )
}
