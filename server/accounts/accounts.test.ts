/*
 * Checks accounts over HTTP against a running test server: signing in and up, staff in another's
 * place, passwords, import addresses and erasure. Steps of a browser go through `open`, which
 * returns a cookie to hand to the next step; calls of the app go through `TestClient` or carry a
 * `mobilesession` header. Both can stand for one session: `signIn` ends on a page whose link holds
 * the session ID, and `sessionIn` takes it out for the app's calls.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { provideTestServer, TestClient } from '../testClient'

const host = provideTestServer()
const END = '/auth_is_done?ombrel=1'

interface Profile {
  email: string
  is_i: boolean
  custom_feed_email: string
}

/**
 * Takes a path or a whole address, so that a `location` can be opened as it came. Redirects are
 * not followed, which lets tests look at them. With a form it posts, naming the server's own
 * origin as a browser would. The cookie returned is the new one without its attributes
 * (`name=value; Path=/` gives `name=value`), or else the one passed in, so steps can be chained.
 */
async function open(path: string, cookie = '', form?: Record<string, string>) {
  const { address } = host.server
  const response = await fetch(path.startsWith('http') ? path : address + path, {
    redirect: 'manual',
    headers: { cookie, ...(form && { origin: address }) },
    ...(form && { method: 'POST', body: new URLSearchParams(form) }),
  })
  return {
    status: response.status,
    location: response.headers.get('location') ?? '',
    cookie: response.headers.get('set-cookie')?.split(';')[0] ?? cookie,
    text: await response.text(),
  }
}

/**
 * Posts the form, then opens the page it redirects to with the new cookie. The result is the
 * closing page together with that cookie. It works for accounts that share the test account's
 * password.
 */
async function signIn(email: string) {
  const path = `/accounts/login?hideAmazon=true&mobile=true&next=${encodeURIComponent(END)}`
  const signedIn = await open(path, '', { email, password: host.server.account.password })
  return await open(signedIn.location, signedIn.cookie)
}

/**
 * Gives an empty text when the page holds no such link, so the call that follows goes out without
 * a session and the test fails there.
 */
const sessionIn = (text: string) => text.match(/doneauth\?sessionid=([a-z0-9]+)/)?.[1] ?? ''

/**
 * Sends only the header, as the app does, and no cookie. The status isn't checked: a refusal shows
 * as a profile without the expected fields.
 */
async function profileOf(sessionId: string): Promise<Profile> {
  const response = await fetch(`${host.server.address}/ombrel/api/profile_details/`, {
    headers: { mobilesession: sessionId },
  })
  return (await response.json()) as Profile
}

test('signing in ends with a link that carries a session', async () => {
  const done = await signIn(host.server.account.email)
  expect(done.text).toContain('hasOnboarded=True')
  expect(await profileOf(sessionIn(done.text))).toMatchObject({
    email: host.server.account.email,
    is_i: false,
  })
  // The counterpart to the account above: this one has not been through the introduction, and the
  // link says so.
  expect((await signIn('new@ombrel.example')).text).toContain('hasOnboarded=False')
})

test('signing out of the app ends the session for the browser too', async () => {
  const { text, cookie } = await signIn(host.server.account.email)
  const headers = { mobilesession: sessionIn(text) }
  await new TestClient(host.server).fetch('/api/mobile_logout/', { method: 'POST', headers })
  // The app signed out with the header alone, yet the browser's cookie now leads to the login
  // page, since both held one session.
  for (const path of ['/export.json', END]) {
    expect((await open(path, cookie)).location).toContain('/accounts/login')
  }
})

test('what is for one person alone stays in no browser', async () => {
  const { text, cookie } = await signIn(host.server.account.email)
  const calls = ['/ombrel/api/profile_details/', '/ombrel/api/state/']
  for (const path of [END, '/mails/', ...calls]) {
    const headers = { cookie, mobilesession: sessionIn(text) }
    const response = await fetch(host.server.address + path, { headers })
    // The path is part of the comparison so that a failure names the page it happened on.
    expect([path, response.status, response.headers.get('cache-control')]).toEqual([
      path,
      200,
      'no-store',
    ])
  }
})

test('a wrong password, and a form from another site, sign nobody in', async () => {
  const { email, password } = host.server.account
  const wrong = await open('/accounts/login', '', { email, password: 'wrong' })
  // `open` falls back to the cookie passed in, here none, so an empty one shows that the answer
  // set no cookie.
  expect(wrong).toMatchObject({ status: 403, cookie: '' })
  // The password is right this time, so only the foreign origin can be the reason for the refusal.
  const foreign = await fetch(`${host.server.address}/accounts/login`, {
    method: 'POST',
    headers: { origin: 'https://elsewhere.example' },
    body: new URLSearchParams({ email, password }),
  })
  expect(foreign.status).toBe(403)
})

test('staff look at an account and come back to their own', async () => {
  const acquire = `/impersonate/acquire?email=${encodeURIComponent(host.server.account.email)}&next=${encodeURIComponent(END)}`
  const customer = await signIn(host.server.account.email)
  // Neither a customer, even for their own account, nor somebody without a session may take an
  // account's place.
  expect((await open(acquire, customer.cookie)).status).toBe(403)
  expect((await open(acquire)).status).toBe(403)

  const staff = await signIn('staff@ombrel.example')
  const acquired = await open(acquire, staff.cookie)
  const looking = await open(acquired.location, acquired.cookie)
  expect(await profileOf(sessionIn(looking.text))).toMatchObject({
    email: host.server.account.email,
    is_i: true,
  })
  // Releasing needs the cookie of the borrowed session, not the first staff cookie; the answer
  // leads back to the staff account.
  const released = await open(
    `/impersonate/release?next=${encodeURIComponent(END)}`,
    acquired.cookie,
  )
  const back = await open(released.location, released.cookie)
  expect(await profileOf(sessionIn(back.text))).toMatchObject({
    email: 'staff@ombrel.example',
    is_i: false,
  })
})

// The second column is what follows the server's address. Another site's address leaves nothing of
// itself. `/.//elsewhere.example/` is normalised to a path with two slashes at its start, which a
// browser would read as another host if it stood alone, so the test expects the whole address in
// front.
test.each([
  ['/dailyreview', '/dailyreview'],
  ['{origin}/pocket_auth_start/?isMobileOmbrel=1', '/pocket_auth_start/?isMobileOmbrel=1'],
  ['https://elsewhere.example/', ''],
  ['//elsewhere.example/', ''],
  ['/.//elsewhere.example/', '//elsewhere.example/'],
])('a page opened for "%s" leads to the own address', async (next, path) => {
  const { address, controls, account } = host.server
  const target = encodeURIComponent(next.replace('{origin}', address))
  const opened = await open(`/mwebview?next=${target}&sidqv=${controls.signIn(account.email)}`)
  expect(opened.location).toBe(address + path)
})

test('the daily review keeps the lines of a highlight, and names its document as the owner does', async () => {
  const client = new TestClient(host.server)
  const documents = {
    poem: { category: 'article', title: 'ferry.html', overrides: { title: 'The Ferry' } },
    stanza: {
      category: 'highlight',
      parent: 'poem',
      content: 'It leaves at six,and nobody is on it',
      html: '<li>It leaves at six,<br onclick="run()">and nobody is on it</li>',
    },
  }
  // The object's keys serve as IDs, which is how the highlight finds its parent `poem`.
  await client.push(
    Object.entries(documents).map(([id, fields]) => {
      return { op: 'add', path: `/documents/${id}`, value: { id, saved_at: 1, ...fields } }
    }),
  )
  const { cookie } = await signIn(host.server.account.email)
  const { text } = await open('/dailyreview', cookie)
  // The break can only come from `html`, since `content` has lost it. The `onclick` has to go, and
  // the lone list item gets a list around it.
  expect(text).toContain('<ul><li>It leaves at six,<br />and nobody is on it</li></ul>')
  expect(text).toContain('>The Ferry<')
})

test('a picture in a text signs nobody in, and a page in a frame does', async () => {
  const { address, controls } = host.server
  const { cookie } = await signIn('staff@ombrel.example')
  const other = controls.signIn('edge@ombrel.example')
  for (const path of [
    `/mwebview?next=/&sidqv=${other}`,
    '/impersonate/acquire?email=edge@ombrel.example',
  ]) {
    // `sec-fetch-dest` is how a browser says what it loads an address for. A picture in a text
    // would call these addresses with the reader's cookie, and must not change who is signed in.
    const setsCookie = async (target: string) => {
      const headers = { cookie, 'sec-fetch-dest': target }
      const answer = await fetch(address + path, { headers, redirect: 'manual' })
      return answer.headers.has('set-cookie')
    }
    // Images, embeds and background requests must all go without a new cookie; the next line
    // demands one for both a page and a frame.
    expect(await Promise.all(['image', 'embed', 'empty'].map(setsCookie))).not.toContain(true)
    expect(await Promise.all(['document', 'iframe'].map(setsCookie))).not.toContain(false)
  }
})

test('signing up gives a session, or says what is wrong with which field', async () => {
  const path = '/api/mobile_signup/'
  const refused = await open(path, '', {
    first_name: '',
    email: host.server.account.email,
    password1: 'x',
  })
  expect(refused.status).toBe(400)
  // One answer names all three fields at once, not just the first that is wrong. The address is
  // refused because it is in use.
  expect(Object.keys(JSON.parse(refused.text))).toEqual(['first_name', 'email', 'password1'])

  const fields = { first_name: 'Ida', email: 'ida@mail.example', password1: 'a long one' }
  const { sessionid } = JSON.parse((await open(path, '', fields)).text) as { sessionid: string }
  expect(await profileOf(sessionid)).toMatchObject({ email: 'ida@mail.example' })

  const client = new TestClient(host.server, 'ida@mail.example')
  expect(await client.pull()).toMatchObject({ onboardedAt: null, documents: {} })
  // Run twice on purpose: the second run must add nothing, so three documents are expected below
  // and not six.
  await client.runJob('set-up-new-space')
  await client.runJob('set-up-new-space')
  const urls = Object.values((await client.pull()).documents).map(({ url }) => url)
  expect(urls).toHaveLength(3)
  expect(urls.every((url) => url?.startsWith(`${host.server.address}/p/`))).toBe(true)
})

test('an import address changes unless somebody else has it, and the old one stays its owner’s', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const client = new TestClient(host.server)
  await client.runJob('update-import-email-address', { nonce: 'reader7' })
  expect((await client.get<Profile>('/ombrel/api/profile_details/')).custom_feed_email).toMatch(
    /^reader7@/,
  )
  await expect(client.runJob('update-import-email-address', { nonce: 'noor' })).rejects.toThrow()
  const other = new TestClient(host.server, 'edge@ombrel.example')
  // `reader7` is the owner's present address and `ada` an earlier one: free for the owner, taken
  // for others. `noor` belongs to somebody else, so it is taken for both, and `free1` is free for
  // both.
  for (const [nonce, existsForOwner, existsForOther] of [
    ['reader7', false, true],
    ['ada', false, true],
    ['noor', true, true],
    ['free1', false, false],
  ]) {
    const path = `/ombrel/api/nonce_exists?nonce=${nonce}`
    expect(await client.get(path)).toEqual({ exists: existsForOwner })
    expect(await other.get(path)).toEqual({ exists: existsForOther })
  }
})

test('erasing the content keeps the account; deleting the account ends its sessions', async () => {
  const client = new TestClient(host.server, 'edge@ombrel.example')
  // Makes sure that there is something to erase, or the empty library below would prove nothing.
  expect(Object.keys((await client.pull()).documents).length).toBeGreaterThan(5)
  const otherDevice = new TestClient(host.server, 'edge@ombrel.example')
  // Not awaited, so that the next steps can look at the server while the erasure may still be
  // going on.
  const erased = client.post('/ombrel/delete_account', '')
  // Asks every millisecond, to see the other device signed out as early as possible.
  await expect
    .poll(async () => (await otherDevice.fetch('/ombrel/api/state/')).status, { interval: 1 })
    .toBe(401)
  // A device that signs in again before the erasure has been answered must already find settings.
  // Only after the answer is the library expected to be empty.
  const signedInAgain = new TestClient(host.server, 'edge@ombrel.example')
  expect((await signedInAgain.pull()).settings?.documentLocations).toBeDefined()
  expect((await erased).status).toBe(200)
  expect((await signedInAgain.pull()).documents).toEqual({})
  expect((await signedInAgain.post('/api/delete_account/', '')).status).toBe(200)
  expect((await signedInAgain.fetch('/ombrel/api/state/')).status).toBe(401)
})

test.each([
  ['POST', '/ombrel/delete_account'],
  ['POST', '/api/delete_account/'],
  ['POST', '/ombrel/api/reset_password/'],
  ['GET', '/api/change_email?newEmail=mine@ombrel.example'],
])('staff in somebody’s place are refused %s %s', async (method, path) => {
  const { address, account } = host.server
  const { cookie } = await signIn('staff@ombrel.example')
  const acquired = await open(`/impersonate/acquire?email=${account.email}`, cookie)
  // The app's session is taken while staff stand in the owner's place, so the calls are refused
  // for that and not for want of a session.
  const mobilesession = sessionIn((await open(END, acquired.cookie)).text)
  const answer = await fetch(address + path, { method, headers: { mobilesession } })
  expect(answer.status).toBe(403)
  // The session still works and the address is unchanged, so the refused call did nothing.
  expect(await profileOf(mobilesession)).toMatchObject({ email: account.email })
})

test('staff in somebody’s place don’t find the link for a new password among the mails', async () => {
  const { email } = host.server.account
  await new TestClient(host.server).post('/ombrel/api/reset_password/', '')
  const { cookie } = await signIn('staff@ombrel.example')
  const acquired = await open(`/impersonate/acquire?email=${email}`, cookie)
  const mails = await open('/mails/', acquired.cookie)
  // Shows that staff did reach the owner's mails; without this, a login page would pass the next
  // check too.
  expect(mails.text).toContain(`Mails to ${email}`)
  expect(mails.text).not.toContain('/accounts/password/')
})

test('a new password signs out every device but the one that it was chosen on', async () => {
  const { email, password } = host.server.account
  const here = await signIn(email)
  const otherDevice = new TestClient(host.server)
  const otherAccount = new TestClient(host.server, 'staff@ombrel.example')
  await otherDevice.post('/ombrel/api/reset_password/', '')
  const readLinks = async () =>
    (await open('/mails/', here.cookie)).text.match(/\/accounts\/password\/\w+/g) ?? []
  // Both are read before a password is chosen. Once the first has been used, the second must be
  // refused and the mails must offer none.
  const [link, secondLink] = [(await readLinks())[0]!, (await readLinks())[0]!]
  // The password is the same as before, yet choosing it signs out the other device like any new
  // one.
  expect((await open(link, here.cookie, { password })).status).toBe(200)
  expect((await open(secondLink, here.cookie)).status).toBe(404)
  expect(await readLinks()).toEqual([])

  expect((await otherDevice.fetch('/ombrel/api/state/')).status).toBe(401)
  // Sessions of other accounts stay as they are.
  expect((await otherAccount.fetch('/ombrel/api/state/')).status).toBe(200)
  expect(await profileOf(sessionIn(here.text))).toMatchObject({ email })
})

test('who forgot the password finds a link at the terminal, and nobody learns who has an account', async () => {
  const { email, password } = host.server.account
  const shown = vi.spyOn(console, 'log').mockImplementation(() => {})
  const { isTTY } = process.stdout
  // `isTTY` belongs to the whole process, so it is put back even if the test fails.
  onTestFinished(() => {
    process.stdout.isTTY = isTTY
  })
  const login = `/accounts/login?next=${encodeURIComponent(END)}`
  const [path = ''] = (await open(login)).text.match(/\/accounts\/forgotten[^"]*/) ?? []

  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // First a known address without a terminal, then an unknown one with a terminal: neither may
  // print a link.
  process.stdout.isTTY = false
  await open(path, '', { email })
  process.stdout.isTTY = true
  const unknown = await open(path, '', { email: 'nobody@ombrel.example' })
  expect(shown).not.toHaveBeenCalled()
  // Status, redirect, cookie and text are compared as a whole, so nothing in the answer tells a
  // known address from an unknown one.
  expect(await open(path, '', { email })).toEqual(unknown)
  expect(unknown.text).toContain(`href="${login}"`)

  const [link] = String(shown.mock.lastCall).match(/http\S+/)!
  // The mails can be read only after signing in, and even there the link from the terminal must
  // not show.
  expect((await open('/mails/', (await signIn(email)).cookie)).text).not.toContain(link)
  expect((await open(link, '', { password: 'a new one' })).status).toBe(200)
  expect((await open(login, '', { email, password: 'a new one' })).status).toBe(302)
  // The link has been used once and is worth nothing now, although the password sent is a valid
  // one.
  expect((await open(link, '', { password })).status).toBe(404)
})

test('who got no answer to a sign-up signs up again, but for no account in use and no other password', async () => {
  const form = { first_name: 'Una', email: 'una@ombrel.example', password1: 'long enough' }
  const signUp = async (password1 = form.password1) =>
    (await open('/api/mobile_signup/', '', { ...form, password1 })).status
  expect(await signUp()).toBe(200)
  expect(await signUp()).toBe(200)
  expect(await signUp('another one')).toBe(400)
  // Setting `onboardedAt` marks the account as in use. From then on even the right password gets
  // no second answer to the sign-up.
  await new TestClient(host.server, form.email).push([
    { op: 'replace', path: '/onboardedAt', value: 1 },
  ])
  expect(await signUp()).toBe(400)
})

// Letters beyond ASCII are allowed on both sides of the @; a dot at the end or a comma is not.
test.each([
  ['märta@müller.example', 200],
  ['ida@mail.example.', 400],
  ['ida,@mail.example', 400],
])(
  'the address %s is answered with %i, and one that is taken can sign in',
  async (email, status) => {
    const form = { first_name: 'Ida', email, password1: 'long enough' }
    expect((await open('/api/mobile_signup/', '', form)).status).toBe(status)
    const page = (await open('/accounts/login', '')).text
    // A browser would refuse or change it.
    expect(page).not.toContain('type="email"')
    const fields = { email, password: form.password1 }
    // Signing in with the same fields must agree with the sign-up: 302 after 200, and 403 after
    // 400, as a refused sign-up leaves no account.
    expect((await open('/accounts/login', '', fields)).status).toBe(status === 200 ? 302 : 403)
  },
)

test('a second tap on "sign up" makes no second account', async () => {
  const form = { first_name: 'Ida', email: 'ida@ombrel.example', password1: 'long enough' }
  // Both are sent at once, unlike the repeated sign-up above, which waits for the first answer and
  // gets 200 again. Either may win, so the statuses are sorted before they are compared.
  const answers = await Promise.all([1, 2].map(() => open('/api/mobile_signup/', '', form)))
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 400])
})
