import { expect, test } from 'vitest'
import { idOf } from '../../server/sample-library/sampleShelf'
import { serveApp } from '../app'
import { startPhone } from './phone'
import { isWebView } from './screen'

test('a new screen shows the document that was open but no sheet, and follows a new link', async () => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }))
  await phone.tap('Library actions')
  await phone.sees('Sort documents')
  await phone.makeScreenAnew()
  await phone.tap('Library')
  await phone.sees('Library actions')
  expect(phone.texts()).not.toContain('Sort documents')

  await phone.tap('A Queue Is a Promise')
  await (await phone.webPage()).getByText('A queue makes four promises').dblclick()
  await phone.sees('Note')
  const canPullSidebar = () => phone.takesDrag(isWebView, { x: -200, y: 0 })
  // The handles of the highlight are there to be dragged.
  await expect.poll(canPullSidebar).toBe(false)
  await phone.makeScreenAnew()
  expect(await phone.getOffset(isWebView)).toEqual({ x: 0, y: 0 })
  await phone.seesNo('Note')
  await expect.poll(canPullSidebar).toBe(true)
  await (await phone.webPage()).locator('qv-highlight').first().tap()
  await phone.sees('Note')
  phone.back()
  await phone.seesNo(isWebView)

  await phone.makeScreenAnew(`tallvane:///read/${idOf('The Surveyor’s Apprentice')}`)
  await phone.sees(isWebView)
})
