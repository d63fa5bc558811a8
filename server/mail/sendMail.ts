import { ulid } from 'ulid'
import { log } from '../log'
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

/** Whoever ordered an export and then deletes the account can't sign in to read of it any more. */
export function showKeptLinks(server: ServerContext, accountId: string): void {
  // A log file would keep the links for others.
  if (process.stdout.isTTY) {
    for (const [, { subject, link, isKept }] of mailsTo(server, accountId)) {
      if (isKept && link) {
        log.info(`${subject}: ${link}`)
      }
    }
  }
}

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
