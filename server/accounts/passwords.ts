/*
 * Turns passwords into salted scrypt hashes, written as `salt:key` in hex, and checks a password
 * by deriving the key again with the stored salt.
 */
import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'

const deriveKey = promisify<string, Buffer, number, Buffer>(scrypt)
const KEY_LENGTH = 32

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  const key = await deriveKey(password, salt, KEY_LENGTH)
  return `${salt.toString('hex')}:${key.toString('hex')}`
}

export async function isPasswordOf(hash: string, password: string): Promise<boolean> {
  const [salt = '', key = ''] = hash.split(':')
  const expected = Buffer.from(key, 'hex')
  const actual = await deriveKey(password, Buffer.from(salt, 'hex'), KEY_LENGTH)
  // `timingSafeEqual` throws on buffers of different lengths, so these are compared first.
  return expected.length === actual.length && timingSafeEqual(expected, actual)
}
