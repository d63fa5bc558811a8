/*
 * Walks through the account settings of one served app in a phone-sized page, with the real server
 * answering except where a fault is ordered. The tests in the describe block share one signed-in
 * page and run in order: each begins on the screen where the one before it ended, and address
 * changes carry over to the next. Faults are ordered ahead of the request that they are meant for.
 * The three tests after the block each close the page that is left and open a new one against the
 * same server, so whatever the server has stored stays.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { beforeAll, describe, expect, test } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import { answerAlert, inSettings } from './settingsOnPhone'

let server: RunningServer
let phone: Phone

beforeAll(async () => {
  server = await serveApp()
})

/**
 * The wait sees only responses that arrive after it has begun, so it is started together with the
 * tap or the typing that sends the request. A part of the URL is enough, which also allows a typed
 * word such as "unheard".
 */
const answerTo = (path: string) =>
  phone.page.waitForResponse((response) => response.url().includes(path))

const restart = () => phone.page.waitForEvent('load')

describe('the owner of an account', () => {
  beforeAll(async () => {
    phone = await openAsPhone(server, {
      account: { ...server.account, email: 'edge@ombrel.example' },
    })
    await inSettings(phone)
  })

  test('saves only an import address that the server found free', async () => {
    const canSave = () => phone.page.getByRole('button', { name: 'Save' }).isEnabled()
    await phone.tap('Email')
    await phone.tap('Personalize email addresses')
    await phone.type('Enter email', 'N.oor')
    await phone.sees('Email address already in use')
    expect(await canSave()).toBe(false)

    // The fault is tied to "unheard", so the check of "free" still passes. Without `times` it is
    // spent after one request.
    server.controls.orderFault({
      path: '/ombrel/api/nonce_exists',
      containing: 'unheard',
      status: 500,
    })
    await phone.type('Enter email', 'free')
    await expect.poll(canSave, { timeout: 20_000 }).toBe(true)
    await Promise.all([answerTo('unheard'), phone.type('Enter email', 'unheard')])
    // The check has just failed with a 500, so the name is not known to be free and saving is off.
    // Nothing more is typed before the poll, which therefore passes only if the app repeats the
    // check by itself.
    expect(await canSave()).toBe(false)
    await expect.poll(canSave, { timeout: 20_000 }).toBe(true)

    const keyboard = await phone.page.context().newCDPSession(phone.page)
    await phone.type('Enter email', '')
    // A phone keyboard composes a word and replaces the whole composition with each letter. A
    // field that rewrites its value in the middle of this can garble the word, so the result is
    // compared only after `insertText` has committed it: "Edge-2" has to end as "edge2".
    for (const text of ['E', 'Ed', 'Edg', 'Edge', 'Edge-', 'Edge-2']) {
      const end = text.length
      await keyboard.send('Input.imeSetComposition', {
        text,
        selectionStart: end,
        selectionEnd: end,
      })
    }
    await phone.page.keyboard.insertText('Edge-2')
    await expect.poll(() => phone.find('Enter email').inputValue()).toBe('edge2')
    // The update is held for three seconds, so the profile that is fetched on returning can be
    // answered while the change is still on its way. The new address must show all the same.
    server.controls.orderFault({ path: '/ombrel/api/state/update/', delayMs: 3000 })
    await phone.tap('Save')
    await phone.sees('Import email address is updated')
    await Promise.all([answerTo('/profile_details'), phone.leaveAndReturn()])
    await phone.tap('Back')
    await phone.tap('Email')
    await phone.sees('edge2@feed.ombrel.example')
    await phone.tap('Back')
  })

  test('connects a service, and removes the connection once the server agrees', async () => {
    await phone.tap('Integrations')
    await phone.tap('Pocket')
    // The new tab can open as soon as the button is tapped, so the wait for it has to be running
    // by then.
    const [tab] = await Promise.all([
      phone.page.context().waitForEvent('page'),
      phone.tap('Connect to Pocket'),
    ])
    await tab.locator('button, a').first().click()
    await phone.page.bringToFront()
    await phone.sees('Instapaper')

    await phone.tap('Pocket')
    // The first removal gets a 500, and the button must still be there for a second tap. That one
    // reaches the server, and only then may the service be offered for connecting again.
    server.controls.orderFault({ path: '/api/clear_import_auth/', status: 500 })
    await Promise.all([answerTo('clear_import_auth'), phone.tap('Remove connection')])
    await phone.tap('Remove connection')
    await phone.sees('Connect to Pocket')
    await phone.tap('Back')
    await phone.tap('Back')
  })

  test('shares the debugging data', async () => {
    await phone.tap('Debugging')
    const [download] = await Promise.all([
      phone.page.waitForEvent('download'),
      phone.tap('Share debugging data'),
    ])
    expect(JSON.parse(await readFile(await download.path(), 'utf8'))).toHaveProperty(
      'state_syncing_updates',
    )
    await phone.tap('Back')
  })

  test('changes the address; one that is taken changes nothing and stays in its field', async () => {
    // Waits for the server's answer, be it a refusal or not, so that the checks after it don't
    // read the screen from before.
    const save = async (email: string) => {
      await phone.type('Enter email', email)
      await phone.type('Re-enter email', email)
      await Promise.all([answerTo('change_email'), phone.tap('Save')])
    }
    await phone.tap('edge@ombrel.example')
    await phone.tap('Email')
    await phone.tap('Save')
    await phone.sees('Enter your new email')
    // This address belongs to the sample account, while the phone uses the same data under another
    // address. The refusal must leave the current address alone and the rejected one in the field.
    await save(server.account.email)
    await phone.sees('Current email: edge@ombrel.example')
    expect(await phone.find('Enter email').inputValue()).toBe(server.account.email)
    expect(await phone.find('Email changed').count()).toBe(0)
    await save('Edge+new@mail.example')
    await phone.sees('Edge+new@mail.example')
  })

  test('sees the address that another device has given the account', async () => {
    // Acts in a session of its own, so the phone hears nothing of the change. `to` goes into the
    // query unescaped and must have no character like "+", which would be read as a space; the
    // address with a plus is passed only as `from`.
    const changeEmail = (from: string, to: string) =>
      fetch(`${server.address}/api/change_email?newEmail=${to}`, {
        headers: { MOBILESESSION: server.controls.signIn(from) },
      })
    await changeEmail('Edge+new@mail.example', 'edge@elsewhere.example')
    await phone.leaveAndReturn()
    await phone.sees('edge@elsewhere.example')
    await changeEmail('edge@elsewhere.example', 'edge@office.example')
    // Coming back from another window is a second way to return, and has to fetch the address just
    // as leaving the app does. Hence a second change.
    await phone.returnFromOtherWindow()
    await phone.sees('edge@office.example')
  })

  test('is mailed a link to a new password, and one to everything that was saved', async () => {
    await phone.tap('Change password')
    await phone.tap('Send password reset email')
    await phone.glimpses('Email sent')
    await phone.tap(phone.page.getByRole('dialog').getByText('Done'))
    await phone.tap('Export account data')
    await phone.tap('Export account content')
    await phone.glimpses('Download link emailed')
    await phone.tap('Back')
  })

  test('stays signed in while erasing fails, and is signed out when it is done', async () => {
    // The page's button and the one in the alert bear the same words, so each is looked up by
    // where it stands. The request goes out only after the alert.
    const erase = async () => {
      await phone.tap(phone.page.getByRole('button', { name: 'Erase Ombrel content' }))
      await Promise.all([answerTo('delete_account'), answerAlert(phone, 'Erase Ombrel content')])
    }
    await phone.tap('Delete my account')
    server.controls.orderFault({ path: '/ombrel/delete_account', status: 500 })
    await erase()
    await phone.glimpses('Oops! Failed to erase Ombrel content (code: 500)')
    await Promise.all([restart(), erase()])
    await phone.sees('Sign in')
    expect(phone.errors).toEqual([])
  })
})

// `phone` is still undefined when this test is run without the block above, hence the `?.`.
test('the settings stay under the finger when the profile comes', async () => {
  await phone?.page.context().close()
  let answer = () => {}
  // The executor runs at once, so `answer` is the real resolver before the page opens. The profile
  // request then hangs in the route until `answer()` is called.
  const isAnswered = new Promise<void>((resolve) => {
    answer = resolve
  })
  const prepare = (page: Page) =>
    page.route('**/profile_details/', async (route) => {
      await isAnswered
      await route.continue()
    })
  phone = await openAsPhone(server, { prepare })
  await inSettings(phone)
  const place = await phone.reach('Email')
  answer()
  await phone.sees(server.account.email)
  // The position was first measured without a profile. Content that pushes the row down when the
  // profile arrives makes the two differ.
  expect(await phone.reach('Email')).toEqual(place)
})

test('staff take the place of an account and leave it again', async () => {
  await phone?.page.context().close()
  phone = await openAsPhone(server, {
    account: { ...server.account, email: 'staff@ombrel.example' },
  })
  await inSettings(phone, 'Impersonate user')
  // The leading space is intended: the address has to be accepted with it.
  await phone.type('Impersonated user email address', ` ${server.account.email}`)
  await phone.tap(phone.page.getByRole('button', { name: 'Impersonate User' }))
  await Promise.all([restart(), answerAlert(phone, 'Yes')])
  await phone.sees('A Queue Is a Promise')

  await inSettings(phone, 'Stop impersonating Ada')
  // Until the page has answered, the app only knows the session that has just ended.
  server.controls.orderFault({ path: '/auth_is_done', delayMs: 2000 })
  const isRefused = phone.page.waitForResponse((response) => response.status() === 401)
  // Returning right after the alert makes the app ask the server within the two seconds of delay.
  // The 401 shows that it did so with the ended session, and this must not keep the staff account
  // from coming back.
  await Promise.all([
    restart(),
    answerAlert(phone, 'Yes').then(() => phone.leaveAndReturn()),
    isRefused,
  ])
  await inSettings(phone)
  await phone.sees('staff@ombrel.example')
  expect(phone.errors).toEqual([])
})

test('the database tools find and time real documents', async () => {
  // Every profile answer is patched, since the app may fetch it more than once. The fault is never
  // cleared, so a test added after this one would meet it too.
  server.controls.orderFault({
    path: '/ombrel/api/profile_details/',
    times: 'always',
    change: [{ op: 'replace', path: '/is_staff', value: true }],
  })
  await phone?.page.context().close()
  phone = await openAsPhone(server)
  await phone.sees('A Queue Is a Promise')
  await inSettings(phone, 'Developer options', 'Show FPS (frames per second) counter')
  await phone.glimpses(/^\d+ ?FPS/)
  await phone.tap('Database Query Explorer')
  await phone.type('enter filter query', 'title__contains:Queue')
  await phone.tap('convert filter query to mango')
  await phone.tap('Run query')
  await phone.sees('doc count: 1')
  // "null" is valid JSON, so parsing alone does not reject it.
  await phone.type('enter mango query', 'null')
  await phone.tap('Run query')
  await phone.glimpses('invalid query')
  await phone.back()

  await phone.tap('Database Query Optimizer')
  // The first digit cannot be 0, so this waits until there are documents to time.
  await phone.sees(/^Documents: [1-9]/)
  await phone.tap('Compute best indexes')
  await phone.sees('Status: done')
  const { firstQuery } = JSON.parse(await phone.find('Result').inputValue())
  expect(firstQuery.documentsFound).toBeGreaterThan(0)
  expect(firstQuery.fastestFirst).toHaveLength(16)
  expect(phone.errors).toEqual([])
})
