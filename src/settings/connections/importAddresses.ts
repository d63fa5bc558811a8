import { create } from 'zustand'
import { queueJob } from '#/documents/create/queueJob'
import { JobType } from '#/foundations/documents/documentEnums'
import type { StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { updateState } from '#/store/state/updateState'
import { createToast } from '#/store/toasts'

/** The two addresses that mail is imported from share the name before their "@". */

export const SHORTEST_NAME = 2

/** The name that is being chosen, until its screen is left; undefined: nothing typed yet. */
export const useEditedName = create<string | undefined>(() => undefined)

export function splitAddress(address = ''): { name: string; domain: string } {
  const at = address.indexOf('@')
  return at < 0
    ? { name: '', domain: '' }
    : { name: address.slice(0, at), domain: address.slice(at) }
}

export const reduceToName = (typed: string): string =>
  typed.replace(/[^a-zA-Z0-9]/g, '').toLowerCase()

/** What the server said of one name. */
export interface NameCheck {
  name: string
  exists: boolean
}

/** An answer counts only for the very name that was asked about. */
export function judgeName(name: string, currentName: string, check: NameCheck | undefined) {
  const isCheckedAndNew = check?.name === name && name !== currentName
  return {
    isTaken: isCheckedAndNew && check.exists,
    canSave: isCheckedAndNew && !check.exists && name.length >= SHORTEST_NAME,
  }
}

export async function updateImportEmailAddresses(
  nonce: string,
  options: StateUpdateOptionsWithoutEventName,
): Promise<void> {
  await updateState(
    ({ client: { profile } }) => {
      for (const key of ['custom_library_email', 'custom_feed_email'] as const) {
        if (profile?.[key]) {
          profile[key] = nonce + splitAddress(profile[key]).domain
        }
      }
    },
    { ...options, eventName: 'update-import-email-address' },
  )
  await queueJob({ jobType: JobType.UpdateImportEmailAddress, jobArguments: { nonce }, options })
  createToast({ category: 'success', content: 'Import email address is updated' })
}
