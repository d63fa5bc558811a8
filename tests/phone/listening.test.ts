/*
 * Plays a page aloud and follows the player through interruptions, headset buttons, the end of the
 * text and a restart. Each part begins in the state that the one before left behind, so their
 * order matters.
 */
import { setTimeout } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { serveApp } from '../app'
import { startPhone } from './phone'

test('listening, with a call in between and the button of a headset', async () => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }))
  await phone.tap('A Queue Is a Promise')
  const page = await phone.webPage()
  await page.getByText('A queue makes four promises').waitFor()
  await phone.tap('Open the menu')
  await phone.tap('Listen')
  await phone.sees('Pause')
  const getMark = () => page.locator('.tts-position-indicator-start').getAttribute('style')
  await expect.poll(getMark, { timeout: 30_000 }).toContain('display: flex')

  phone.emit('remote-duck', { paused: true, permanent: false })
  await phone.seesNo('Pause')
  phone.emit('remote-duck', { paused: false, permanent: false })
  await phone.sees('Pause')
  const { player } = phone.device

  // The same interruption again, but now with a pause by hand in the middle. The end of the
  // interruption must then not start the player.
  phone.emit('remote-duck', { paused: true, permanent: false })
  await phone.seesNo('Pause')
  phone.emit('remote-pause')
  phone.emit('remote-duck', { paused: false, permanent: false })
  // That nothing resumes gives no event to wait for. Checked at once, the state would still be
  // paused even if a late resume were on its way.
  await setTimeout(1000)
  expect(player.state, 'paused by hand during a call').toBe('paused')
  phone.emit('remote-play')
  await phone.sees('Pause')
  expect(player.isWakeful).toBe(true)
  phone.emit('remote-play-pause')
  await phone.sees('Play')
  await phone.waitFor('sleep', () => !player.isWakeful)

  // Takes the focus away first, so that the check below shows that Play got it back.
  player.hasFocus = false
  phone.emit('remote-duck', { paused: true, permanent: true })
  await phone.tap('Play')
  await phone.sees('Pause')
  expect(player.hasFocus, 'other music makes way').toBe(true)

  expect(player.isWakeful).toBe(true)
  // Jumps to the end instead of waiting for the whole text to be played.
  player.clock.position = player.duration
  await phone.waitFor('sleep after the end', () => !player.isWakeful)

  phone.restart()
  await phone.waitFor('silence', () => player.state === 'none')
})
