import type { Phone } from '../openAsPhone'

export const openTab = (phone: Phone, name: string) =>
  phone.tap(phone.page.getByRole('tab', { name, exact: true }))

/** From any tab: the settings, and then one control after the other. */
export async function inSettings(phone: Phone, ...targets: (string | RegExp)[]): Promise<void> {
  await openTab(phone, 'Account')
  for (const target of targets) await phone.tap(target)
}

export const answerAlert = (phone: Phone, name: string) =>
  phone.tap(phone.page.getByRole('alertdialog').getByRole('button', { name, exact: true }))
