import { createCipheriv, createHash, randomBytes } from 'node:crypto'

/**
 * ChaCha20-Poly1305. `data` is nonce, cipher text and tag; `password` is the key. Both are in
 * Base64. A chunk's key is always the same, so an app may fetch it twice and keep parts of either answer.
 */
export function encipher(bytes: Uint8Array): { data: string; password: string } {
  const key = createHash('sha256').update(bytes).digest()
  const nonce = randomBytes(12)
  const cipher = createCipheriv('chacha20-poly1305', key, nonce, { authTagLength: 16 })
  const data = Buffer.concat([nonce, cipher.update(bytes), cipher.final(), cipher.getAuthTag()])
  return { data: data.toString('base64'), password: key.toString('base64') }
}
