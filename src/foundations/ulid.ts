import { monotonicFactory } from 'ulid'

// Ids have to be unique, not secret, and the phone's engine has no `crypto` of its own.
const randomFraction = (): number => {
  const webCrypto = globalThis.crypto
  return webCrypto?.getRandomValues
    ? webCrypto.getRandomValues(new Uint8Array(1))[0]! / 256
    : Math.random()
}

const nextUlid = monotonicFactory(randomFraction)

/** A new id of 26 characters, upper case; ids made later sort after ids made earlier. */
export const ulid = (): string => nextUlid()
