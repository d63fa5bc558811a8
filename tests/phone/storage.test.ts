/*
 * Restarts the app on storage that is full or damaged, and checks that documents still open while
 * the expected error is let through by its message.
 */
import { test } from 'vitest'
import { serveApp } from '../app'
import { startPhone } from './phone'

const title = 'A Queue Is a Promise'

test('without room the app opens what it has, and says what it cannot save', async () => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }))
  await phone.sees(title)
  phone.device.expectedErrors = /disk is full/
  phone.device.sqlite.storage.isFull = true
  // The first start had room and stored the document, so this one has something to open.
  phone.restart()
  await phone.tap('Library')
  await phone.tap('Document actions')
  await phone.tap('Mark as seen')
  await phone.sees('Not saved: no storage left')
  await phone.sees(title)
})

test('damaged settings keep nobody out, and begin anew', async () => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }))
  await phone.sees(title)
  phone.device.sqlite.damage('fast-nativeSettings')
  phone.device.expectedErrors = /not a database/
  phone.restart()
  await phone.tap('Library')
  await phone.sees(title)

  // The second restart has no expected error, to show that the damage doesn't outlast the first.
  phone.device.expectedErrors = undefined
  phone.restart()
  await phone.sees(title)
})
