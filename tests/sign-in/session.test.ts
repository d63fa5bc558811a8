/*
 * Takes accounts through signing up, signing in and signing out while the connection or the server
 * fails at an awkward moment. Each test serves an app of its own, so none depends on another. A
 * test opens such a moment by going offline, by holding a request in a route or by ordering a
 * fault, acts while it lasts, and then lets things go on. What counts in the end is whose library
 * is shown, whether the session still holds, or what became of an unsaved link. Where something
 * must not happen, the test waits a second before it looks.
 */
import { setTimeout } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { sampleAccounts } from '../../server/sample-library/fillServer'
import { serveApp } from '../app'
import { openAsPhone } from '../openAsPhone'
import { answerAlert, inSettings } from '../settings/settingsOnPhone'

test('a newcomer signs up on a small phone, and Back leads neither out of onboarding nor off the sheet', async () => {
  const server = await serveApp()
  const viewport = { width: 360, height: 640 }
  const phone = await openAsPhone(server, { account: null, viewport })
  await phone.tap('Sign in')
  await phone.page.context().setOffline(true)
  await phone.tap('Sign in with your email address')
  await phone.sees(/can't reach its server/)
  await phone.page.context().setOffline(false)
  // The sign-in form is in a frame. The locator looks the frame up again at each use, so it still
  // works after the form has been loaded anew.
  const form = phone.page.frameLocator('iframe')
  await phone.tap(form.locator('input[type=password]'))
  // Also when the connection goes while the form is filled in.
  await form.locator('input[name=email]').fill('iris@ombrel.example')
  await form.locator('input[type=password]').fill('a long way home')
  await phone.page.context().setOffline(true)
  await phone.page.keyboard.press('Enter')
  await phone.sees(/can't reach its server/)
  await phone.page.context().setOffline(false)
  await phone.tap(form.locator('input[type=password]'))
  // Back is pressed while the focus is inside the frame. It may close the form but not the sheet
  // beneath it, which still says "Welcome back!".
  await phone.back()
  await phone.sees('Welcome back!')
  await phone.tap('Close')

  await phone.tap('Sign up for free')
  await phone.tap('Sign up with Email')
  await phone.type('Your first name', 'Iris')
  await phone.type('Your email address', 'iris@ombrel.example')
  await phone.type('Your password', 'a long way home')
  // The button's lower edge, its top plus its height, must lie above 640 after the last field has
  // been filled in.
  const button = (await phone.find('Sign up with Email').boundingBox())!
  expect(button.y + button.height).toBeLessThan(viewport.height)
  await phone.page.keyboard.press('Enter')

  for (const [title, way] of [
    ['Import your existing content', 'Skip'],
    ['Save to Ombrel from your desktop', 'Skip'],
    ['Save to Ombrel from your phone', 'Start reading'],
  ] as const) {
    await phone.sees(title)
    // Back must do nothing here: the way onward is tapped right after it and has to be on the
    // screen still.
    await phone.back()
    await phone.tap(way)
  }
  await phone.sees(phone.page.getByRole('article', { name: 'Getting Started with Ombrel' }))
  expect(phone.errors).toEqual([])
})

test('an account that is made late does not take the place of one that was signed in meanwhile', async () => {
  const server = await serveApp()
  const phone = await openAsPhone(server, { account: null })
  let answer = () => {}
  const isSignedIn = new Promise<void>((resolve) => {
    answer = resolve
  })
  await phone.page.route('**/api/mobile_signup/', async (route) => {
    // The server makes the account at once, but the app does not learn of it until the route is
    // released. In between, another account signs in.
    const response = await route.fetch()
    await isSignedIn
    await route.fulfill({ response })
  })
  await phone.tap('Sign up for free')
  await phone.tap('Sign up with Email')
  await phone.type('Your first name', 'Iris')
  await phone.type('Your email address', 'iris@ombrel.example')
  await phone.type('Your password', 'a long way home')
  await phone.page.keyboard.press('Enter')
  await phone.tap('Already have an account? Sign in')
  await phone.tap('Close')
  await phone.signIn(server.account)
  const maps = phone.page.getByRole('article', { name: 'How Maps Learned' })
  await phone.sees(maps)
  answer()
  // Gives the late answer time to do harm. Without the wait, the check could pass before the app
  // has handled it.
  await setTimeout(1000)
  await phone.sees(maps)
})

test("signing in never takes over what is left of another account's library", async () => {
  const server = await serveApp()
  const phone = await openAsPhone(server)
  const maps = phone.page.getByRole('article', { name: 'How Maps Learned' })
  await phone.sees(maps)
  // As when the app is ended in the middle of signing out.
  await phone.page.evaluate(() => void indexedDB.deleteDatabase('ombrel-secrets'))
  // The deletion is not awaited, because IndexedDB holds it back while a connection is open.
  // Reloading closes the page's connections.
  await phone.page.reload()

  await phone.signIn(sampleAccounts.newcomer)
  // Stops at whichever comes first, the old library or the first step for a newcomer. Waiting for
  // the newcomer's step alone would miss an old library that shows up only briefly.
  await phone.glimpses(maps.or(phone.find('Import your existing content')))
  expect(await maps.count()).toBe(0)
  await phone.sees('Import your existing content')
  await phone.back()
  await phone.tap('Skip')
  await phone.sees('Save to Ombrel from your desktop')
  await phone.tap('Skip')
  await phone.tap('Start reading')
  await phone.sees(phone.page.getByRole('article', { name: 'Getting Started with Ombrel' }))
  expect(await maps.count()).toBe(0)
})

test('a session that was ended without a connection signs nobody in, and ends once there is one', async () => {
  const server = await serveApp()
  const phone = await openAsPhone(server)
  const { page } = phone
  const END = '/auth_is_done?ombrel=1'
  // `fetch` follows redirects, and `url` is where it ended. If that is still the address asked
  // for, the server accepts the session; if it was sent elsewhere, it does not.
  const isSignedIn = () => page.evaluate(async (end) => (await fetch(end)).url.endsWith(end), END)
  await inSettings(phone, server.account.email)
  // No logout gets through until the faults are cleared. The app shows "Sign in" while the server
  // still holds the session, as the check after it confirms.
  server.controls.orderFault({
    path: '/api/mobile_logout/',
    dropConnection: 'before',
    times: 'always',
  })
  await phone.tap('Logout')
  await phone.glimpses('Sign in')
  expect(await isSignedIn()).toBe(true)

  await phone.tap('Sign in')
  await phone.tap('Sign in with your email address')
  // Sends the form straight to the address where a sign-in ends, without a password being entered.
  // The old session makes the server accept this, so the app itself has to refuse, which it does
  // with an alert.
  await page.locator('iframe').evaluate((form: HTMLIFrameElement, end) => {
    form.src = end
  }, END)
  await answerAlert(phone, 'OK')
  // Cleared before the reload, so that the app can now end the session that it could not end
  // earlier.
  server.controls.clearFaults()
  await page.reload()
  await expect.poll(isSignedIn).toBe(false)
  await phone.signIn(server.account)
  await phone.sees(page.getByRole('article', { name: 'How Maps Learned' }))
  expect(phone.errors).toEqual([])
})

test('who closes the app before the server has answered a sign-out has signed out', async () => {
  const server = await serveApp()
  const phone = await openAsPhone(server)
  await inSettings(phone, server.account.email)
  server.controls.orderFault({
    path: '/api/mobile_logout/',
    delayMs: 10_000,
    dropConnection: 'before',
    times: 'always',
  })
  const request = phone.page.waitForRequest('**/api/mobile_logout/')
  await phone.tap('Logout')
  // Reloads as soon as the request is out, long before the ten seconds are over, so the app starts
  // again without ever having had an answer.
  await request
  await phone.page.reload()
  await phone.sees('Sign in')
})

test('signing out waits for a link that is being saved, and asks once before it gives it up', async () => {
  const server = await serveApp()
  const phone = await openAsPhone(server)
  const { page } = phone
  let answer = () => {}
  await page.route('**/ombrel/api/add/', async (route) => {
    // `answer` does nothing until the request has arrived here, and then releases that request.
    await new Promise<void>((resolve) => {
      answer = resolve
    })
    await route.continue()
  })
  await phone.tap('Add document')
  await phone.type('Add link', `${server.address}/samples/articles/on-keeping-a-commonplace-book`)
  await phone.tap('Add')
  // `dispatchEvent` returns false when a listener has prevented a cancelable event, so true means
  // that the app would ask before closing.
  const asksBeforeClosing = () =>
    page.evaluate(() => !dispatchEvent(new Event('beforeunload', { cancelable: true })))
  // The link has to count as unsaved before the sign-out begins, or there would be nothing to wait
  // for.
  await expect.poll(asksBeforeClosing).toBe(true)
  await inSettings(phone, server.account.email)
  await phone.tap('Logout')
  // Two taps may lead to one question only. After it is cancelled, a second alert would show
  // within the next second.
  await phone.tap('Logout')
  await answerAlert(phone, 'Cancel')
  await setTimeout(1000)
  expect(await page.getByRole('alertdialog').count()).toBe(0)

  await phone.tap('Logout')
  await phone.glimpses('Sending your latest changes ...')
  // Set up before the request is released, so that its response cannot be missed.
  const saving = page.waitForResponse('**/ombrel/api/add/')
  answer()
  expect((await saving).ok()).toBe(true)
  await phone.glimpses('Sign in')
})

test('a link that is added as the session ends elsewhere is saved after the next sign-in, and one that failed waits', async () => {
  const server = await serveApp()
  const phone = await openAsPhone(server)
  const link = `${server.address}/samples/articles/on-keeping-a-commonplace-book`
  const add = async (url: string) => {
    await phone.tap('Add document')
    await phone.type('Add link', url)
    await phone.tap('Add')
  }
  // Once, while the session holds.
  server.controls.orderFault({ path: '/ombrel/api/add/', status: 401 })
  // The query makes this a different link from the next one, so the two can be told apart at the
  // end.
  await add(`${link}?failed`)
  await phone.glimpses(/Failed to save document/)

  server.controls.orderFault({ path: '/ombrel/api/add/', status: 401, delayMs: 1000 })
  const request = phone.page.waitForRequest('**/ombrel/api/add/')
  await add(link)
  await request
  // The delay of one second leaves time to order this before the link is refused. From then on the
  // app meets a 401 wherever it asks, so it takes the session as ended and not just the one
  // request as failed.
  server.controls.orderFault({ path: '/ombrel/api/', status: 401, times: 'always' })
  await phone.glimpses('Sign in')
  // Has to come before signing in, as the new session would be refused as well.
  server.controls.clearFaults()
  await phone.signIn(server.account)
  // The link is not entered again, so it must have been kept across the sign-in.
  await phone.sees(phone.page.getByRole('article', { name: 'On Keeping a Commonplace Book' }))
  await phone.tap('Add document')
  // The link that failed while the session held is not sent by itself. It waits in the field for
  // another try.
  expect(await phone.find('Add link').inputValue()).toBe(`${link}?failed`)
})
