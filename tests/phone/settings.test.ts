/*
 * Walks through one long session in which later steps build on earlier ones: an update prompt, the
 * account settings, the drawer and feed sheet with reduced motion, the theme, the debugging file,
 * a new email address and the logout. The server's changed profile is ordered before the phone
 * starts, and the file made midway must be gone at the end.
 */
import { expect, test } from 'vitest'
import { serveApp } from '../app'
import { startPhone } from './phone'

test('the settings open, drawer and sheet work with motion off, and the debugging data is a whole file until signing out', async () => {
  const server = await serveApp({ appFolder: undefined })
  server.controls.orderFault({
    path: '/ombrel/api/profile_details/',
    change: [{ op: 'add', path: '/minimal_mobile_version_supported', value: '1.0.1' }],
  })
  const phone = await startPhone(server)
  await phone.answerAlert('New version available!', 'Update')
  // An empty list would count as found, so the list is returned only once it has a first entry.
  const [asked] = await phone.waitFor(
    'the store',
    () => phone.device.asked[0] && phone.device.asked,
  )
  expect(asked).toEqual(['another app', expect.stringContaining('details?id=app.ombrel')])
  await phone.tap('Account')
  await phone.sees('No bug fixes available')
  // Set only after the screen has said that there is nothing new, so leaving and opening it again
  // must bring up the update.
  phone.device.hasUpdate = true
  await phone.tap('Library')
  await phone.tap('Account')
  await phone.tap('Load latest bug fixes')
  await phone.seesNo('Load latest bug fixes')

  await phone.tap('Account')
  await phone.tap('E-ink mode')
  await phone.tap('Reduce motion')
  await phone.activate('Back')

  await phone.tap('Library')
  await phone.tap('Open menu')
  await phone.sees('Trash')
  await phone.tap('Close')
  await phone.seesNo('Trash')

  await phone.tap('Feed')
  // Goes sideways from x = 5 to x = 105 and stays at the same height.
  const pull = { from: { x: 5, y: 300 }, by: { x: 100, y: 0 } }
  await phone.drag('Unseen', pull, () => phone.sees('All feeds'))
  await phone.tap('Close')
  await phone.seesNo('All feeds')

  await phone.tap('Account')
  await phone.tap('Change app theme')
  await phone.tap('Dark')
  await phone.tap('Done')
  await phone.seesNo('Customize theme')

  await phone.tap('Debugging')
  await phone.tap('Share debugging data')
  const [, content] = await phone.waitFor('the file', () =>
    [...phone.device.files].find(([uri]) => /cache\/.*debuggingData-\d+\.json$/.test(uri)),
  )
  // Parsing throws on a file that was cut short, so this checks more than the one key.
  expect(JSON.parse(content.toString())).toHaveProperty('state_syncing_key_value_pairs')

  await phone.waitFor('the share sheet', () => phone.device.shared[0])
  phone.back()
  await phone.tap(server.account.email)
  await phone.tap('Email')
  // As keyboards leave it that suggest whole addresses.
  await phone.type('Enter email', 'new@mail.example ')
  // Lacks the space that ends the first entry, and the change must go through all the same.
  await phone.type('Re-enter email', 'new@mail.example')
  await phone.tap('Save')
  await phone.sees('new@mail.example')
  await phone.tap('Logout')
  await phone.sees('Sign in')
  expect([...phone.device.files.keys()].filter((uri) => uri.includes('debuggingData'))).toEqual([])
})
