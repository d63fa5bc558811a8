import { afterEach, beforeAll, expect, test } from 'vitest'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'

let phone: Phone

beforeAll(async () => {
  phone = await openAsPhone(await serveApp())
  await phone.sees('Add document')
})
afterEach(() => expect(phone.errors).toEqual([]))

const tab = (name: string) => phone.page.getByRole('tab', { name, exact: true })
const field = () => phone.page.getByRole('dialog').getByRole('textbox').first()
const view = (nameAndCount: RegExp) =>
  phone.page.getByRole('button').filter({ hasText: nameAndCount })

test('the title follows the name of a folder and of a feed', async () => {
  await phone.tap(tab('Feed'))
  await phone.tap('Open menu')
  await phone.tap('Science & kitchen')
  await phone.tap('View actions')
  await phone.tap('Edit folder name and description')
  await phone.type(field(), 'Pots and planets')
  await phone.page.keyboard.press('Enter')
  await phone.seesNo(field())
  await phone.glimpses('Pots and planets')
  await phone.sees(phone.page.getByRole('tab', { name: 'Unseen', selected: true }))

  await phone.tap('Open menu')
  await phone.tap(phone.page.getByRole('button', { name: /^Plain Text/ }))
  await phone.tap('Individual feed actions')
  await phone.tap('Edit feed name and description')
  await phone.type(field(), 'Plainer')
  await phone.tap('Done')
  await phone.tap(tab('Seen'))
  await phone.glimpses(phone.page.getByRole('heading', { name: 'Plainer' }))
  await phone.tap('Undo')
  await phone.glimpses(phone.page.getByRole('heading', { name: 'Plain Text' }))
})

test('a view counts what it opens, also after its query was changed', async () => {
  await phone.tap(tab('Search'))
  await phone.sees(view(/Daily digest11$/))
  await phone.tap(view(/Videos2$/))
  await phone.tap('View actions')
  await phone.tap('Edit query')
  await phone.type(field(), 'in:archive')
  await phone.tap('Save')
  await phone.sees(phone.page.getByRole('article', { name: 'Slow Water' }))
  await phone.tap(phone.page.getByRole('button', { name: 'Search', exact: true }))
  await phone.sees(view(/Videos5$/))
})
