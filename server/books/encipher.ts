import { createCipheriv, randomBytes } from 'node:crypto'

/**
 * ChaCha20-Poly1305. `data` is nonce, cipher text and tag; `password` is the key, a new one each
 * time. Both are in Base64.
 */
export function encipher(bytes: Uint8Array): { data: string; password: string } {
  const [key, nonce] = [randomBytes(32), randomBytes(12)]
  const cipher = createCipheriv('chacha20-poly1305', key, nonce, { authTagLength: 16 })
  const data = Buffer.concat([nonce, cipher.update(bytes), cipher.final(), cipher.getAuthTag()])
  return { data: data.toString('base64'), password: key.toString('base64') }
}
