import type { Phone } from '../openAsPhone'
import { getText } from './reader'

/** The first of the open document, in the middle of the screen: at its edges the app's bars lie over the page. */
export async function tapHighlight(phone: Phone): Promise<void> {
  const highlight = getText(phone.page)
    .locator('.document-root:not(.transparent) qv-highlight')
    .first()
  await highlight.evaluate((it) => it.scrollIntoView({ block: 'center', behavior: 'instant' }))
  await phone.tap(highlight)
}
