/*
 * Answers the calls that an app makes about the account signed in: its profile, addresses,
 * preferences, session and erasure. Each route passes `signedIn` first, because `ownerOnly` and
 * the handlers read the session and the account from `c.var`. Routes that could take the account
 * over or destroy it pass `ownerOnly` next. Changes go through `server.accounts` by the account's
 * ID.
 */
import { randomUUID } from 'node:crypto'
import { Hono, type MiddlewareHandler } from 'hono'
import { deleteMailsTo, sendMail, showKeptLinks } from '../mail/sendMail'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { getProfileId, isAddress } from './accounts'
import { PASSWORD_RESET_LIFETIME } from './passwordReset'
import { startNewLibrary } from './startNewLibrary'

/** Staff may look at an account, but neither destroy it nor make it their own. */
const ownerOnly: MiddlewareHandler<RequestEnv> = async (c, next) => {
  // A session in which staff look at somebody's account names the staff account here. Returning
  // without `next` keeps the handler from running.
  if (c.var.session.staffAccountId) {
    return c.json({ error: 'Only the owner of the account can do this.' }, 403)
  }
  await next()
}

export function accountCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()
  const signedIn = requireSession(server)

  calls.get('/ombrel/api/profile_details/', signedIn, (c) => {
    const { account, session } = c.var
    // The last import address is the current one, the first the original. With `ada` and then
    // `reader7`, feeds go to `reader7@` while `original_library_email` still names `ada@`.
    const importName = account.importAddresses.at(-1)
    return c.json({
      profile_id: getProfileId(account),
      email: account.email,
      first_name: account.firstName,
      last_name: account.lastName,
      is_staff: account.isStaff,
      is_i: session.staffAccountId !== undefined,
      custom_feed_email: `${importName}@feed.ombrel.example`,
      custom_library_email: `${importName}@library.ombrel.example`,
      original_library_email: `${account.importAddresses[0]}@library.ombrel.example`,
      should_prompt_review: false,
      disable_persistent_query_cache: false,
      email_preferences: account.emailPreferences,
      harrowin_wip_features_enabled: false,
    })
  })

  calls.get('/ombrel/api/nonce_exists', signedIn, (c) => {
    const nonce = c.req.query('nonce') ?? ''
    // The account is passed along so that its own addresses, earlier ones included, don't count as
    // taken.
    return c.json({ exists: server.accounts.isImportAddressTaken(nonce, c.var.account) })
  })

  calls.get('/api/change_email', signedIn, ownerOnly, (c) => {
    const email = (c.req.query('newEmail') ?? '').trim()
    const holder = server.accounts.findByEmail(email)
    if (!isAddress(email)) {
      return c.json({ error: 'This is no e-mail address.' }, 400)
    }
    // Finding the account itself is no conflict: sending the present address again succeeds.
    if (holder && holder.id !== c.var.account.id) {
      return c.json({ error: 'Another account has this e-mail address.' }, 400)
    }
    server.accounts.change(c.var.account.id, () => ({ email }))
    return c.json({})
  })

  calls.post('/ombrel/api/reset_password/', signedIn, ownerOnly, (c) => {
    // The mail notes until when a new password may be chosen, and its text holds no link. The hour
    // is written out there, so a change of `PASSWORD_RESET_LIFETIME` needs a change of the text.
    sendMail(server, c.var.account.id, {
      subject: 'Choose a new password',
      text: 'An address for this stands here for an hour. It works once.',
      newPasswordUntil: Date.now() + PASSWORD_RESET_LIFETIME,
    })
    return c.json({})
  })

  calls.post('/ombrel/api/email_preferences_toggle/:key/:value{true|false}', signedIn, (c) => {
    const { key, value } = c.req.param()
    // The route matches only `true` and `false`, so whatever is not 'true' here is 'false'. The
    // spread keeps the other preferences.
    server.accounts.change(c.var.account.id, ({ emailPreferences }) => ({
      emailPreferences: { ...emailPreferences, [key]: value === 'true' },
    }))
    return c.json({})
  })

  calls.post('/api/clear_import_auth/', signedIn, async (c) => {
    const source = String((await c.req.parseBody())['source'])
    if (source !== 'pocket' && source !== 'instapaper') {
      return c.json({ error: 'There is no such import.' }, 400)
    }
    return c.json({})
  })

  /** The browser in which the person signed in holds the same session. */
  calls.post('/api/mobile_logout/', signedIn, (c) => {
    server.accounts.endSession(c.req.header('mobilesession')!)
    return c.json({})
  })

  /** Empties the library and keeps the account. */
  calls.post('/ombrel/delete_account', signedIn, ownerOnly, async (c) => {
    const { account } = c.var
    // No pull would tell a device what is gone: it has to begin anew.
    server.accounts.endSessionsOf(account.id)
    // Devices keep what they could not send for the profile that made it: for this one, nothing is to come back.
    server.accounts.change(account.id, () => ({ profileId: randomUUID() }))
    deleteMailsTo(server, account.id, { isAccountGone: false })
    // Started here but awaited only below, so the new library doesn't wait for the old files,
    // while the answer does.
    const erased = server.eraseLibrary(account.id)
    // Before the files are gone: apps can't read an account without settings.
    startNewLibrary(server.libraryOf(account.id))
    await erased
    return c.json({})
  })

  calls.post('/api/delete_account/', signedIn, ownerOnly, async (c) => {
    const { id } = c.var.account
    // The account goes before its files, whose erasure may take a while. Unlike the call above,
    // this one begins no new library.
    server.accounts.remove(id)
    showKeptLinks(server, id)
    deleteMailsTo(server, id, { isAccountGone: true })
    await server.eraseLibrary(id)
    return c.json({})
  })

  return calls
}
