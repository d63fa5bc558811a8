import { monotonicFactory } from 'ulid'

/** Asking the system for one byte costs as much as asking for many, and an id takes sixteen. */
const randomBytes = new Uint8Array(1024)
let unusedBytes = 0

function randomFraction(): number {
  // Ids have to be unique, not secret, and the phone's engine has no `crypto` of its own.
  if (!globalThis.crypto?.getRandomValues) {
    return Math.random()
  }
  if (unusedBytes === 0) {
    unusedBytes = globalThis.crypto.getRandomValues(randomBytes).length
  }
  return randomBytes[--unusedBytes]! / 256
}

const nextUlid = monotonicFactory(randomFraction)

/** A new id of 26 characters, upper case; ids made later sort after ids made earlier. */
export const ulid = (): string => nextUlid()
