import { createWithEqualityFn } from 'zustand/traditional'

type IsEqual<T> = (a: T, b: T) => boolean

export interface Store<State> {
  /** In a component: redraws it when the selected value changes, by identity unless told otherwise. */
  <Selected>(selector: (state: State) => Selected, isEqual?: IsEqual<Selected>): Selected
  getState(): State
  /** Merges the given keys over the state, or replaces it whole. */
  setState(values: Partial<State>, replace?: false): void
  setState(values: State, replace: true): void
  subscribe(listener: (state: State, previous: State) => void): () => void
  subscribe<Selected>(
    selector: (state: State) => Selected,
    listener: (selected: Selected, previous: Selected) => void,
    isEqual?: IsEqual<Selected>,
  ): () => void
}

/** A store that screens select from and other code reads and watches. Listeners run inside the write. */
export function makeStore<State extends object>(initialState: State): Store<State> {
  const store = createWithEqualityFn<State>()(() => initialState)
  const subscribeToAll = store.subscribe

  function subscribe<Selected>(
    selector: (state: State) => Selected,
    listener?: (selected: Selected, previous: Selected) => void,
    isEqual: IsEqual<Selected> = Object.is,
  ): () => void {
    if (!listener) {
      return subscribeToAll(selector)
    }
    let selected = selector(store.getState())
    return subscribeToAll((state) => {
      const previous = selected
      const next = selector(state)
      if (!isEqual(previous, next)) {
        selected = next
        listener(next, previous)
      }
    })
  }

  return Object.assign(store, { subscribe }) as Store<State>
}
