import type { StateFetchMeta, UserEvent } from '#/foundations/stateTypes'
import { keyValueStore } from '#/platform/keyValueStore'

/**
 * Changes that the server had not accepted when the local data went, because the session had ended
 * or the data could not be read any more. They wait for the account that made them, and outlive the
 * clearing of everything else.
 */
const store = keyValueStore('keptUpdates')

const ACCOUNT_KEY = 'account'
const HAS_DATA_KEY = 'hasData'
const getKeyPrefix = (accountId: string): string => `${JSON.stringify(accountId)}:`
const getLastFetchKey = (accountId: string): string => `lastFetch:${accountId}`

/** A start must work where nothing more can be written. */
async function note(key: string, text: string): Promise<void> {
  if ((await store.get(key)) !== text) {
    await store.set(key, text)
  }
}

/** Whose changes the device is collecting now. */
export const rememberAccount = (accountId: string): Promise<void> => note(ACCOUNT_KEY, accountId)

/** Before anything is downloaded: whose it is becomes known only later, with the profile. */
export const noteAccountOnDevice = (): Promise<void> => note(HAS_DATA_KEY, 'true')

/** True from an account's first start until its data has been cleared after a sign-out. */
export const isAccountOnDevice = async (): Promise<boolean> =>
  Boolean(await store.get(HAS_DATA_KEY))

export async function forgetAccount(): Promise<void> {
  await store.remove(ACCOUNT_KEY)
  await store.remove(HAS_DATA_KEY)
}

/** Neither the library nor a profile has told whose the changes are. */
export class UnknownAccountError extends Error {
  override name = 'UnknownAccountError'
}

/** `lastFetch`: when the library was brought up to date that the changes were made to. */
export async function keepUpdates(
  events: UserEvent[],
  lastFetch: StateFetchMeta | null,
): Promise<void> {
  const accountId = (await store.get(ACCOUNT_KEY)) ?? lastFetch?.profile_id
  if (!accountId) {
    throw new UnknownAccountError('Nobody knows whose changes these are')
  }
  // That of older ones, which are still waiting, holds for all.
  if (lastFetch && !(await store.get(getLastFetchKey(accountId)))) {
    await store.set(getLastFetchKey(accountId), JSON.stringify(lastFetch))
  }
  for (const event of events) {
    await store.set(getKeyPrefix(accountId) + event.id, JSON.stringify(event))
  }
}

/** Also true while nobody knows yet whose they are. */
export async function hasKeptUpdates(): Promise<boolean> {
  const accountId = await store.get(ACCOUNT_KEY)
  const prefix = accountId ? getKeyPrefix(accountId) : '"'
  return (await store.keys()).some((key) => key.startsWith(prefix))
}

/** Hands the account its changes, and forgets them once `queue` has them. */
export async function returnKeptUpdates(
  accountId: string,
  queue: (events: UserEvent[], lastFetch: StateFetchMeta | null) => Promise<void>,
): Promise<void> {
  const keys = (await store.keys()).filter((key) => key.startsWith(getKeyPrefix(accountId))).sort()
  const lastFetch = await store.get(getLastFetchKey(accountId))
  if (keys.length > 0) {
    const texts = await Promise.all(keys.map((key) => store.get(key)))
    await queue(
      texts.map((text) => JSON.parse(text!)),
      lastFetch ? JSON.parse(lastFetch) : null,
    )
  }
  for (const key of lastFetch ? [...keys, getLastFetchKey(accountId)] : keys) {
    await store.remove(key)
  }
}
