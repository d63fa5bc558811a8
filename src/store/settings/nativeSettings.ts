import { fastKeyValueStore } from '#/platform/fastKeyValueStore'

const store = fastKeyValueStore('nativeSettings')

/** The few settings that are needed before the library has loaded, or outside of the app's screens. */
export const userDefaults = {
  get: store.get,
  set: store.set,
  clear: store.clear,
  setObjectForKey(key: string, value: object): void {
    store.set(key, JSON.stringify(value))
  },
}
