/*
 * Follows one phone through list, text and picture viewer, and checks at each stage which buttons
 * are offered by role. Each sheet has to withdraw the buttons behind it and give them back when it
 * closes. The steps build on each other, so a sheet left open would spoil those after it.
 */
import { expect, test } from 'vitest'
import { serveApp } from '../app'
import { openAsPhone } from '../openAsPhone'
import { closeText, openText, pressInBars } from '../reading/byFinger'
import { getText } from '../reading/reader'
import { tapHighlight } from '../reading/tapHighlight'

test('with a sheet open, a screen reader offers the sheet and nothing behind it', async () => {
  const phone = await openAsPhone(await serveApp())
  const { page } = phone
  /** Finds only what is offered to screen readers. */
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  // Polls, as sheets come and go with a delay. Number(true) is 1, so an offered name must belong
  // to exactly one button: two of the same name fail as well.
  const expectOffered = async (names: string[], isOffered: boolean) => {
    for (const name of names)
      await expect.poll(() => button(name).count(), { message: name }).toBe(Number(isOffered))
  }

  await phone.tap('Library')
  const inList = ['Library actions', 'Add document']
  await expectOffered(inList, true)
  await phone.tap('Library actions')
  await expectOffered(['Sort documents'], true)
  await expectOffered(inList, false)
  // One sheet takes the place of the other.
  await phone.tap('Sort documents')
  await phone.sees('Date saved')
  await expectOffered(inList, false)
  await phone.back()
  await expectOffered(inList, true)
  // Focus has to return to the button that opened the first sheet, though a second sheet had
  // replaced that one.
  await expect
    .poll(() => button('Library actions').evaluate((it) => it.matches(':focus')))
    .toBe(true)

  await openText(phone, 'A Queue Is a Promise')
  await pressInBars(phone, 'Document actions')
  const inText = ['Table of contents', 'Notes and tags']
  await expectOffered(['Find in document'], true)
  await expectOffered(inText, false)
  // The text stays in sight above this one.
  await phone.tap('Appearance')
  await phone.sees('Customize appearance')
  await expectOffered(inText, false)
  await phone.back()
  await expectOffered(inText, true)
  // No sheet is open now, but the text itself still keeps the list behind it from being offered.
  await expectOffered(inList, false)

  // This sheet belongs to the text.
  await tapHighlight(phone)
  await phone.tap('More actions')
  await expectOffered(['Copy text'], true)
  await phone.back()
  await phone.seesNo('Copy text')
  await closeText(phone)

  await openText(phone, /^How Maps Learned/)
  await phone.tap(getText(page).locator('#document-text-content img').first())
  const inViewer = ['Close', 'Note', 'Tags', 'Image actions']
  await expectOffered(inViewer, true)
  await expectOffered(['Scroll to top', 'Open the menu'], false)
  const viewer = page.getByRole('dialog', { name: 'Image' })
  // `contains` is also true of the element itself, so focus may be on the dialog or on anything
  // inside it.
  expect(await viewer.evaluate((it) => it.contains(document.activeElement))).toBe(true)
  await phone.tap('Image actions')
  await phone.sees('Save to Photos')
  await expectOffered(inViewer, false)
  await phone.back()
  await expectOffered(inViewer, true)
  await phone.tap('Close')
  await expectOffered(['Open the menu'], true)
  await closeText(phone)

  await phone.tap('Later')
  await openText(phone, /^The Surveyor/)
  await expectOffered(['Open the menu'], true)
  expect(phone.errors).toEqual([])
})
