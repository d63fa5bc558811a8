import { ulid } from 'ulid'
import type { ServerContext } from '../serverContext'

export interface Mail {
  accountId: string
  sentAt: number
  subject: string
  text: string
  link?: string
  /** Stays when the account's content is erased. */
  isKept?: boolean
  /** Until then the mail holds a link to choose a new password, which is never stored. */
  newPasswordUntil?: number
}

/** This server sends no mail: its owner reads at `/mails/` what would have been sent. */
export function sendMail(
  server: ServerContext,
  accountId: string,
  mail: Omit<Mail, 'accountId' | 'sentAt'>,
): void {
  server.store.write([['mails', ulid(), { accountId, sentAt: Date.now(), ...mail }]])
}

export const mailsTo = (server: ServerContext, accountId: string): [id: string, mail: Mail][] =>
  [...server.store.table<Mail>('mails')].filter(([, mail]) => mail.accountId === accountId)

export function deleteMailsTo(
  server: ServerContext,
  accountId: string,
  { isAccountGone }: { isAccountGone: boolean },
): void {
  server.store.write(
    mailsTo(server, accountId)
      .filter(([, { isKept }]) => isAccountGone || !isKept)
      .map(([id]) => ['mails', id]),
  )
}

/** Once a new password was chosen. */
export function endPasswordMails(server: ServerContext, accountId: string): void {
  server.store.write(
    mailsTo(server, accountId)
      .filter(([, mail]) => mail.newPasswordUntil)
      .map(([id, mail]) => ['mails', id, { ...mail, newPasswordUntil: 0 }]),
  )
}
