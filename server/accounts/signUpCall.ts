/*
 * Answers an app's sign-up call: checks the fields, creates the account, fills its library with
 * the first settings and returns the id of a new session. Refusals are lists of messages under the
 * names of the fields, with status 400. A repeated call with the same address and password gets a
 * session as long as `onboardedAt` is `null`.
 */
import { Hono } from 'hono'
import type { RequestEnv, ServerContext } from '../serverContext'
import { AddressTakenError, isAddress } from './accounts'
import { startNewLibrary } from './startNewLibrary'

export const SHORTEST_PASSWORD = 8

const TAKEN = 'An account with this e-mail address exists already.'

export function signUpCall(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()

  calls.post('/api/mobile_signup/', async (c) => {
    const fields = await c.req.parseBody()
    const firstName = String(fields['first_name'] ?? '').trim()
    const email = String(fields['email'] ?? '').trim()
    // Not trimmed like the others: spaces at its ends are part of the password.
    const password = String(fields['password1'] ?? '')

    // The answer to the first try may have been lost. An account in use is signed in to, not up for.
    const made = await server.accounts.checkPassword(email, password)
    if (made && server.libraryOf(made.id).state.onboardedAt === null) {
      return c.json({ sessionid: server.accounts.startSession({ accountId: made.id }) })
    }

    const errors: Record<string, string[]> = {}
    if (!firstName) {
      errors['first_name'] = ['Please tell us your first name.']
    }
    if (!isAddress(email)) {
      errors['email'] = ['Enter a valid e-mail address.']
    } else if (server.accounts.findByEmail(email)) {
      errors['email'] = [TAKEN]
    }
    if (password.length < SHORTEST_PASSWORD) {
      errors['password1'] = [`The password needs at least ${SHORTEST_PASSWORD} characters.`]
    }
    // Answered after all the checks, so that one reply names every field at fault.
    if (Object.keys(errors).length > 0) {
      return c.json(errors, 400)
    }

    try {
      const account = await server.accounts.create({ email, password, firstName })
      startNewLibrary(server.libraryOf(account.id))
      return c.json({ sessionid: server.accounts.startSession({ accountId: account.id }) })
    } catch (error) {
      // A second tap on the button, while the first is on its way.
      if (error instanceof AddressTakenError) {
        // `create` looks for the address again once the password is hashed, so a call that passed
        // the check above can still end here.
        return c.json({ email: [TAKEN] }, 400)
      }
      throw error
    }
  })

  return calls
}
