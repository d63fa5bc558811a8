import { useState } from 'react'
import { useAnimatedReaction } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

/** What a worklet reads from shared values, as state: the component is drawn again only when it changes. */
export function useAnimatedState<Value extends boolean | string>(
  read: () => Value,
  initialValue: Value,
): Value {
  const [state, setState] = useState(initialValue)
  useAnimatedReaction(read, (value, previousValue) => {
    if (value !== previousValue) {
      scheduleOnRN(setState, value)
    }
  })
  return state
}
