import { createHash, randomBytes } from 'node:crypto'
import type { RecordStore } from '../records/recordStore'
import { hashPassword, isPasswordOf } from './passwords'

export const isAddress = (email: string): boolean => /^[^\s@,]+@[^\s@,]+\.[^\s@,.]+$/.test(email)

export interface Account {
  id: string
  email: string
  firstName: string
  lastName: string
  passwordHash: string
  isStaff: boolean
  /** The part before "@" of the addresses that mail is imported from; the last one is shown. */
  importAddresses: string[]
  emailPreferences: Record<string, boolean>
  /** By sender: show their mails in their own look. */
  originalEmailViews: Record<string, boolean>
  /** Documents already sent to the reader device. */
  sentToKindle: string[]
  /** Since its library was last erased, in place of `id`. */
  profileId?: string
  /** When an app last asked for news. */
  lastVisit?: number
  /** What the clock there was behind UTC, in minutes. */
  clockOffset?: number
  /** Of the device that last saved or changed something, as browsers name them to sites. */
  languages?: string
}

/** By this apps tell whose changes wait on a device. */
export const getProfileId = ({ id, profileId }: Account): string => profileId ?? id

export interface Session {
  accountId: string
  /** The staff member who looks at the account through this session. */
  staffAccountId?: string
}

export class AddressTakenError extends Error {}

const SESSION_ID_ALPHABET = 'abcdefghijklmnopqrstuvwxyz0123456789'

export class Accounts {
  constructor(private readonly store: RecordStore) {}

  get all(): ReadonlyMap<string, Account> {
    return this.store.table('accounts')
  }

  findByEmail(email: string): Account | undefined {
    const wanted = email.trim().toLowerCase()
    return [...this.all.values()].find((account) => account.email.toLowerCase() === wanted)
  }

  /** People may go back to an address of their own. */
  isImportAddressTaken(name: string, { id }: Account): boolean {
    return [...this.all.values()].some((it) => it.id !== id && it.importAddresses.includes(name))
  }

  async create(details: {
    email: string
    password: string
    firstName: string
    lastName?: string
    isStaff?: boolean
    importAddress?: string
  }): Promise<Account> {
    const passwordHash = await hashPassword(details.password)
    if (this.findByEmail(details.email)) {
      throw new AddressTakenError()
    }
    const account: Account = {
      id: randomText(12),
      email: details.email.trim(),
      firstName: details.firstName,
      lastName: details.lastName ?? '',
      passwordHash,
      isStaff: details.isStaff ?? false,
      importAddresses: [details.importAddress ?? randomText(10)],
      emailPreferences: { weekly_digest: true, product_updates: false },
      originalEmailViews: {},
      sentToKindle: [],
    }
    this.store.write([['accounts', account.id, account]])
    return account
  }

  change(id: string, edit: (account: Account) => Partial<Omit<Account, 'id'>>): void {
    const account = this.all.get(id)
    if (account) {
      this.store.write([['accounts', id, { ...account, ...edit(account) }]])
    }
  }

  /** @param languages Of the device that asks for something. */
  noteLanguages(account: Account, languages: string | undefined): void {
    if (languages && languages !== account.languages) {
      this.change(account.id, () => ({ languages }))
    }
  }

  /** Ends its sessions too. */
  remove(id: string): void {
    this.endSessionsOf(id)
    this.store.write([['accounts', id]])
  }

  async checkPassword(email: string, password: string): Promise<Account | undefined> {
    const account = this.findByEmail(email)
    return account && (await isPasswordOf(account.passwordHash, password)) ? account : undefined
  }

  /** Letters and digits only: the apps put the id into addresses as it is. */
  startSession(session: Session): string {
    const id = randomText(40)
    this.store.write([['sessions', keyOfSession(id), session]])
    return id
  }

  endSession(id: string): void {
    this.store.write([['sessions', keyOfSession(id)]])
  }

  /** Signs every device out of the account, but for the one that holds `exceptId`. */
  endSessionsOf(accountId: string, exceptId?: string): void {
    const kept = exceptId && keyOfSession(exceptId)
    this.store.write(
      [...this.store.table<Session>('sessions')]
        .filter(
          ([, session]) => session.accountId === accountId || session.staffAccountId === accountId,
        )
        .filter(([key]) => key !== kept)
        .map(([key]): [string, string] => ['sessions', key]),
    )
  }

  findSession(id: string | undefined): Session | undefined {
    return id ? this.store.table<Session>('sessions').get(keyOfSession(id)) : undefined
  }
}

/** Who reads the data folder can't sign in with what is in it. */
function keyOfSession(id: string): string {
  return createHash('sha256').update(id).digest('hex')
}

function randomText(length: number): string {
  return Array.from(randomBytes(length), (byte) => SESSION_ID_ALPHABET[byte % 36]).join('')
}
