import { ulid } from 'ulid'
import type { ServerContext } from '../serverContext'

export interface Mail {
  accountId: string
  sentAt: number
  subject: string
  text: string
  link?: string
}

/** This server sends no mail: its owner reads at `/mails/` what would have been sent. */
export function sendMail(
  server: ServerContext,
  accountId: string,
  mail: Pick<Mail, 'subject' | 'text' | 'link'>,
): void {
  server.store.write([['mails', ulid(), { accountId, sentAt: Date.now(), ...mail }]])
}
