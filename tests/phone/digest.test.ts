/*
 * Follows the daily digest from being switched on to being opened by a notification. The first
 * test prepares the account on the server before the phone starts, the second checks that the
 * digest takes the place of an open document.
 */
import { test } from 'vitest'
import { serveApp } from '../app'
import { startPhone, startWithLastText } from './phone'

test('without a push service the digest is switched on, shows its documents and saves one', async () => {
  const server = await serveApp({ appFolder: undefined })
  const { controls, account } = server
  const settings = controls.readState(account.email)['settings'] as object
  // The other settings are spread in again, so that only the digest counts as not yet chosen.
  controls.changeState(account.email, {
    settings: { ...settings, digest: undefined },
    filteredViews: {},
  })
  const phone = await startPhone(server)
  await phone.tap('Home')
  await phone.tap('Enable daily digest')
  await phone.tap('Daily Digest')
  await phone.sees(/Review Feed\s+1 \/ 5/)
  await phone.sees('Preview')
  await phone.tap('Save to Later')
  await phone.sees('Moved to Later')
  await phone.tap('Exit')
  await phone.seesNo('Exit')
})

test('a tapped notification brings the digest to the front, also where reading would go on', async () => {
  const server = await serveApp({ appFolder: undefined })
  startWithLastText(server)
  const phone = await startPhone(server)
  await phone.tap('Library')
  // The notification is tapped once with the app running and once as what starts it. Each round
  // ends in the library, where the next begins.
  for (const startsApp of [false, true]) {
    await phone.tap('A Queue Is a Promise')
    await phone.sees('Table of contents')
    phone.tapNotification('Your daily digest', 'Twelve documents wait for you', { startsApp })
    await phone.sees('Exit')
    await phone.seesNo('Table of contents')
    await phone.tap('Exit')
    await phone.tap('Library')
  }
})
