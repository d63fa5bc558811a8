import { isEmpty } from 'lodash-es'
import { makeLogger } from '#/foundations/logger'
import { partingNote } from '#/platform/partingNote'
import type { PartingNote } from '#/platform/partingNote/types'
import { globalState } from '#/store/state/globalState'
import type { GlobalState } from '#/store/state/stateTree'

const logger = makeLogger('accountNote')

/** Remembered as long as no other library opens: last words are noted down while the state of an ended session goes. */
let accountId: string | undefined

/** Absent until the library is open and it is known whose it is: then what was left can be taken up. */
export const findAccountOfNotes = ({
  persistentStateLoaded,
  client,
}: GlobalState): string | undefined =>
  persistentStateLoaded ? client.profile?.profile_id : undefined

export const useAccountOfNotes = (): string | undefined => globalState(findAccountOfNotes)

/**
 * What an account's next start has to find, even if the app ends right now; no other account finds it. What was
 * noted down before a profile had come belongs to the one that comes first.
 */
export function accountNote<T extends object>(name: string) {
  const { client, persistentStateLoaded } = globalState.getState()
  accountId = client.profile?.profile_id ?? (persistentStateLoaded ? undefined : accountId)
  const unclaimed = partingNote(name)
  const own = accountId === undefined ? unclaimed : partingNote(`${name}.${accountId}`)
  return {
    read(): T | null {
      const value = { ...parse<T>(unclaimed), ...parse<T>(own) }
      return isEmpty(value) ? null : (value as T)
    },
    /** Null removes it. */
    write(value: T | null): void {
      try {
        own.write(isEmpty(value) ? null : JSON.stringify(value))
        if (own !== unclaimed) {
          unclaimed.write(null)
        }
      } catch (error) {
        logger.warn('Something could not be noted down', { name, error })
      }
    },
  }
}

function parse<T>(note: PartingNote): T | null {
  try {
    return JSON.parse(note.read() ?? 'null')
  } catch (error) {
    logger.warn('What was noted down could not be read', { error })
    return null
  }
}
