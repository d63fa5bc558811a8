/*
 * Hashes with the browser's Web Crypto and spells the bytes in hexadecimal.
 */
import type { Sha256 } from './types'

export const sha256: Sha256 = async (text) => {
  const hash = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))
  // Padding keeps two digits for each byte: 10 becomes 0a, not a.
  return Array.from(new Uint8Array(hash), (byte) => byte.toString(16).padStart(2, '0')).join('')
}
