/*
 * Creates the sample accounts with their libraries and fills them according to the wanted kind.
 * Only the main account depends on the kind; the edge cases are filled in each time.
 */
import { startNewLibrary } from '../accounts/startNewLibrary'
import type { ServerContext } from '../serverContext'
import { fillEdgeCases } from './fillEdgeCases'
import { fillSampleLibrary } from './fillSampleLibrary'
import { generateLibrary } from './generateLibrary'

const password = 'reading-corner'

/** The accounts of a fresh server. The terminal names the first. */
export const sampleAccounts = {
  main: { email: 'ada@ombrel.example', password, firstName: 'Ada', lastName: 'Lindqvist' },
  /** May look at other accounts. */
  staff: { email: 'staff@ombrel.example', password, firstName: 'Sam', lastName: 'Okoye' },
  /** Has not been onboarded. */
  newcomer: { email: 'new@ombrel.example', password, firstName: 'Noor', lastName: 'Haddad' },
  /** Holds documents that are hard to show. */
  edgeCases: { email: 'edge@ombrel.example', password, firstName: 'Edge', lastName: 'Case' },
}

export type LibraryKind = 'sample' | 'empty' | { documents: number }

export async function fillServer(server: ServerContext, kind: LibraryKind): Promise<void> {
  const create = async (details: (typeof sampleAccounts)[keyof typeof sampleAccounts]) => {
    // Staff is recognised by object identity, so `create` must get the entry of `sampleAccounts`
    // itself, not a copy. Import addresses come from first names, which therefore have to differ.
    const account = await server.accounts.create({
      ...details,
      isStaff: details === sampleAccounts.staff,
      importAddress: details.firstName.toLowerCase(),
    })
    const library = server.libraryOf(account.id)
    startNewLibrary(library)
    return library
  }
  // Results keep the order of the list, whichever account is finished first. The gap skips the
  // newcomer, whose library is left as it was started.
  const [main, staff, , edgeCases] = await Promise.all([
    create(sampleAccounts.main),
    create(sampleAccounts.staff),
    create(sampleAccounts.newcomer),
    create(sampleAccounts.edgeCases),
  ])
  staff.change((draft) => draft.putMember('onboardedAt', Date.now()))
  fillEdgeCases(server, edgeCases)
  if (kind === 'sample') {
    await fillSampleLibrary(server, main)
    // Going on would replace the onboarding time of 200 days ago with the present.
    return
  }
  main.change((draft) => {
    draft.putMember('onboardedAt', Date.now())
    if (kind !== 'empty') {
      generateLibrary(draft, server.address, kind.documents)
    }
  })
}
