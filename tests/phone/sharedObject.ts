/** The native events that the app waits for never come about in a test. */
export class EventEmitter {
  addListener() {
    return { remove() {} }
  }
  removeListener() {}
  removeAllListeners() {}
  emit() {}
  listenerCount() {
    return 0
  }
}

export class NativeModule extends EventEmitter {}

/** What native code and the app hold in common, like an open request. */
export class SharedObject extends EventEmitter {
  release() {}
}

export class SharedRef extends SharedObject {}
