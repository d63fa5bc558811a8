/*
 * Puts the storage functions of several platform modules on `window.device`, where tests call them
 * through `page.evaluate`, and declares the type of that property for them.
 */
import * as fastKeyValueStores from '#/platform/fastKeyValueStore'
import * as files from '#/platform/files'
import { keyValueStore } from '#/platform/keyValueStore'
import * as secureStore from '#/platform/secureStore'
import * as sqlite from '#/platform/sqlite'

const device = { ...fastKeyValueStores, ...files, keyValueStore, ...secureStore, ...sqlite }

export type Device = typeof device

declare global {
  interface Window {
    device: Device
  }
}

window.device = device
