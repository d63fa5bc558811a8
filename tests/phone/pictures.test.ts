/*
 * Makes an image from a highlight in the document's web page and sends it down two ways, to the
 * photos and to another app, comparing the bytes at the end.
 */
import { expect, test } from 'vitest'
import { serveApp } from '../app'
import { startPhone } from './phone'

test('the picture of a highlight reaches Photos and other apps, and leaves no file', async () => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }))
  const { photos, shared, files } = phone.device
  await phone.tap('A Queue Is a Promise')
  await (await phone.webPage()).locator('qv-highlight').first().tap()
  await phone.tap('More actions')
  await phone.tap('Share as image')

  await phone.tap('Share')
  await phone.tap('Save image')
  await phone.sees('Saved image to photos')
  // A PNG holds its width as four bytes from byte 16, after the signature and the header chunk's
  // length and type.
  expect(photos[0]!.readUInt32BE(16)).toBe(2000)

  await phone.seesNo('Save image')
  await phone.tap('Share')
  await phone.sees('Save image')
  await phone.tap('Share')
  await phone.seesNo('Save image')
  // Compares whole contents, so sharing must hand on the very bytes that were saved.
  expect(shared.map(({ mimeType, content }) => [mimeType, content.equals(photos[0]!)])).toEqual([
    ['image/png', true],
  ])
  expect([...files.keys()].filter((name) => /data\/files\/.*\.png$/.test(name))).toEqual([])
})
