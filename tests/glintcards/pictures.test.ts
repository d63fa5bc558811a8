/*
 * Takes one highlight through the designer of pictures: turning the themes by flicks and taps,
 * changing colors and shape, saving, copying, and a background that fails to load. The designer is
 * closed and opened again twice in between, and each time has to come back with the theme that was
 * on show. Every step goes on from the theme that the one before has left, so the order of the
 * flicks matters.
 */
import { readFile } from 'node:fs/promises'
import { expect, test } from 'vitest'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { openAsPhone } from '../openAsPhone'
import { tapHighlight } from '../reading/tapHighlight'

test('a highlight becomes a picture of the theme and shape that were picked last', async () => {
  const server = await serveApp()
  // The title stands in the script of the canvas page.
  const title = '</script><!-- Queues'
  const { documents } = await new TestClient(server).pull()
  const { id } = Object.values(documents).find((it) => it.title === 'A Queue Is a Promise')!
  // Changed before the phone opens, so that the app starts with this title.
  server.controls.changeDocument(server.account.email, id, { title })
  const phone = await openAsPhone(server, { permissions: ['clipboard-write'] })
  const { page } = phone
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const pictureOf = (theme: string) => page.getByLabel(`${theme} theme`).locator('img')
  const openDesigner = async () => {
    await tapHighlight(phone)
    await phone.tap('More actions')
    await phone.tap('Share as image')
  }
  await phone.tap(title)
  await openDesigner()
  await pictureOf('Classic').waitFor()

  const { y } = await phone.reach('Classic theme')
  // However hard and soon, each turns one page.
  const [left, right] = [
    { x: 20, y },
    { x: 390, y },
  ]
  await phone.finger.flick(right, left)
  await phone.sees('Scribble')
  await phone.finger.flick(right, left)
  await phone.sees('Fresh')
  await phone.finger.flick(left, right)
  await phone.sees('Scribble')
  // Faster than they are drawn.
  for (const step of ['Colors', 'waves', 'Dark mode', 'Shape', 'Portrait', 'Landscape']) {
    await phone.tap(step)
  }
  await phone.tap(button('Share'))
  // Listened for before the tap, since the download could begin before a later listener is there.
  const download = page.waitForEvent('download')
  await phone.tap('Save image')
  await phone.glimpses('Saved image to photos')
  const png = await readFile(await (await download).path())
  // A PNG holds its width at byte 16 and its height at byte 20, both big-endian. 500 units at four
  // pixels each make 2000, and 2000 / (16 / 9) is 1125.
  expect([png.readUInt32BE(16), png.readUInt32BE(20)]).toEqual([2000, 1125])
  // What was saved has to be the picture on show, so the source of that one must end in the same
  // base64.
  const isShown = (await pictureOf('Scribble').getAttribute('src'))!.endsWith(
    png.toString('base64'),
  )
  expect(isShown).toBe(true)

  await phone.back()
  await phone.seesNo('Scribble')
  await openDesigner()
  await phone.sees('Scribble')
  await phone.sees(pictureOf('Scribble'))
  for (const theme of ['Fresh', 'Modern']) {
    // Two pages on from Scribble, so that what is remembered next differs from what was remembered
    // before.
    await phone.finger.flick(right, left)
    await phone.sees(theme)
  }
  await phone.back()
  await phone.seesNo('Modern')
  await openDesigner()
  await phone.sees('Modern')
  await phone.sees(pictureOf('Modern'))
  for (const theme of ['Fresh', 'Scribble']) {
    await phone.finger.flick(left, right)
    await phone.sees(theme)
  }
  await phone.sees(pictureOf('Scribble'))
  // What shows of the next one leads there, too.
  await phone.finger.tap({ x: 402, y })
  await phone.sees('Fresh')
  await phone.finger.tap({ x: 10, y })
  await phone.sees('Scribble')
  await phone.sees(pictureOf('Scribble'))
  await phone.tap(button('Share'))
  await phone.tap('Copy')
  await phone.glimpses('Copied image to clipboard')

  // A page that can't load its background.
  const frame = await page.getByLabel('Scribble theme').locator('iframe').elementHandle()
  // From here on an image in this frame fails as soon as its src is set. The 0 at the end is the
  // result of the expression: Playwright would call a class there as if it were a function.
  await (await frame!.contentFrame())!.evaluate(
    'window.Image = class { set src(_) { this.onerror() } }; 0',
  )
  await phone.tap('Colors')
  await phone.tap('brush')
  await phone.glimpses('The picture could not be drawn')
  expect(await button('Share').isDisabled()).toBe(true)
  expect(phone.errors).toEqual([])
})
