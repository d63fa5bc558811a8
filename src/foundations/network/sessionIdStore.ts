import { getSecret, removeSecret, setSecret } from '#/platform/secureStore'

const KEY = 'sessionid'

let copy: string | undefined
/** Grows with every change, so that a read that began before one does not bring the old id back. */
let changes = 0

/** The signed-in user's session id, as the server issued it. */
export const sessionIdStore = {
  async set(id: string): Promise<void> {
    if (typeof id !== 'string' || id === '') {
      throw new Error('A session id must be a text')
    }
    changes += 1
    copy = id
    await setSecret(KEY, id)
  },

  async get(): Promise<string | undefined> {
    if (copy) {
      return copy
    }
    const changesBefore = changes
    const stored = (await getSecret(KEY)) ?? undefined
    if (changes === changesBefore) {
      copy = stored
    }
    return copy
  },

  async clear(): Promise<void> {
    changes += 1
    copy = undefined
    await removeSecret(KEY)
  },
}
