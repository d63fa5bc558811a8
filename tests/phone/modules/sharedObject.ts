type Listener = (...values: unknown[]) => void

/** What Expo's native objects tell the app with. */
export class EventEmitter {
  #listeners = new Map<string, Set<Listener>>()

  addListener(eventName: string, listener: Listener) {
    this.#listeners.set(eventName, (this.#listeners.get(eventName) ?? new Set()).add(listener))
    return { remove: () => this.removeListener(eventName, listener) }
  }
  removeListener(eventName: string, listener: Listener) {
    this.#listeners.get(eventName)?.delete(listener)
  }
  removeAllListeners(eventName: string) {
    this.#listeners.delete(eventName)
  }
  emit(eventName: string, ...values: unknown[]) {
    for (const listener of [...(this.#listeners.get(eventName) ?? [])]) listener(...values)
  }
  listenerCount(eventName: string) {
    return this.#listeners.get(eventName)?.size ?? 0
  }
}

export class NativeModule extends EventEmitter {}

/** What native code and the app hold in common, like an open request. */
export class SharedObject extends EventEmitter {
  release() {}
}

export class SharedRef extends SharedObject {}
