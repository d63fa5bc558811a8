import type { SecureStore } from './types'

/**
 * A browser has no vault. The next best: secrets lie encrypted, under a key that the browser uses
 * for us but never hands out, not even to this app's own scripts.
 */
const DATABASE = 'ombrel-secrets'
const TABLE = 'secrets'
const KEY_ENTRY = 'key'

interface Sealed {
  iv: Uint8Array<ArrayBuffer>
  text: ArrayBuffer
}

function toPromise<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

let opening: Promise<IDBDatabase> | undefined

async function getTable(mode: IDBTransactionMode): Promise<IDBObjectStore> {
  if (!opening) {
    const request = indexedDB.open(DATABASE, 1)
    request.onupgradeneeded = () => request.result.createObjectStore(TABLE)
    opening = toPromise(request)
  }
  return (await opening).transaction(TABLE, mode).objectStore(TABLE)
}

let loadingKey: Promise<CryptoKey> | undefined

/** Two secrets stored at once must not each make a key: the later one would lock the other out. */
function getKey(): Promise<CryptoKey> {
  loadingKey ??= loadKey().catch((error) => {
    loadingKey = undefined
    throw error
  })
  return loadingKey
}

async function loadKey(): Promise<CryptoKey> {
  const stored = await toPromise<CryptoKey | undefined>((await getTable('readonly')).get(KEY_ENTRY))
  if (stored) return stored
  const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ])
  await toPromise((await getTable('readwrite')).put(key, KEY_ENTRY))
  return key
}

const toEntry = (key: string) => `secret:${key}`

export const getSecret: SecureStore['getSecret'] = async (key) => {
  const sealed = await toPromise<Sealed | undefined>((await getTable('readonly')).get(toEntry(key)))
  if (!sealed) return null
  const bytes = await crypto.subtle.decrypt(
    { name: 'AES-GCM', iv: sealed.iv },
    await getKey(),
    sealed.text,
  )
  return new TextDecoder().decode(bytes)
}

export const setSecret: SecureStore['setSecret'] = async (key, secret) => {
  const iv = crypto.getRandomValues(new Uint8Array(12))
  const text = await crypto.subtle.encrypt(
    { name: 'AES-GCM', iv },
    await getKey(),
    new TextEncoder().encode(secret),
  )
  await toPromise((await getTable('readwrite')).put({ iv, text } satisfies Sealed, toEntry(key)))
}

export const removeSecret: SecureStore['removeSecret'] = async (key) => {
  await toPromise((await getTable('readwrite')).delete(toEntry(key)))
}
