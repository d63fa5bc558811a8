/*
 * Keeps secrets as plain texts on the Node device, so they outlive the modules and go when it is
 * wiped.
 */
import { nodeDevice } from '#/platform/nodeDevice'
import type { SecureStore } from './types'

function getSecrets(): Map<string, string> {
  // Looked up at each call: a wipe empties the outer map, and a map held from before would no
  // longer belong to it.
  const secrets = nodeDevice.texts.get('secrets') ?? new Map<string, string>()
  nodeDevice.texts.set('secrets', secrets)
  return secrets
}

export const getSecret: SecureStore['getSecret'] = async (key) => getSecrets().get(key) ?? null
export const setSecret: SecureStore['setSecret'] = async (key, secret) => {
  getSecrets().set(key, secret)
}
export const removeSecret: SecureStore['removeSecret'] = async (key) => {
  getSecrets().delete(key)
}
