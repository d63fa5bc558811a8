import { AppState, type AppStateStatus } from 'react-native'

/** "active" while the app is in front. */
export const getAppState = (): AppStateStatus => AppState.currentState

/** Returns the function that ends the subscription. */
export function onAppStateChange(listener: (state: AppStateStatus) => void): () => void {
  const subscription = AppState.addEventListener('change', listener)
  // Without a screen, as in tests, there is nothing to subscribe to.
  return () => subscription?.remove()
}
