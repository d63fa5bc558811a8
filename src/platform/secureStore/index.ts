/*
 * Passes each call straight to expo-secure-store without options of its own; failures there reach
 * the caller as rejections.
 */
import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store'
import type { SecureStore } from './types'

export const getSecret: SecureStore['getSecret'] = (key) => getItemAsync(key)
export const setSecret: SecureStore['setSecret'] = (key, secret) => setItemAsync(key, secret)
export const removeSecret: SecureStore['removeSecret'] = (key) => deleteItemAsync(key)
