import { database } from '#/database/database'
import { getAskToPasteUrl } from '#/documents/stateGetters'
import { delay } from '#/foundations/delay'
import { isOneHttpUrl } from '#/foundations/text/urls'
import { readClipboardText } from '#/platform/clipboard'
import { keyValueStore } from '#/platform/keyValueStore'

const store = keyValueStore('clipboard')
const LAST_TEXT_KEY = 'PrevClipboardText'
/** Right after its return the app may not read the clipboard yet. */
const RETURN_DELAY_MS = 100

let lastLook: Promise<unknown> = Promise.resolve()

/**
 * The copied address, unless it is in the library or was there at the last look. One look waits for the other: an app
 * that is left and opened again while it starts would offer the same address twice.
 */
export function findUrlToOffer(readText = readClipboardText): Promise<string | undefined> {
  const look = lastLook.then(() => findNewUrl(readText))
  lastLook = look.catch(() => undefined)
  return look
}

async function findNewUrl(readText: typeof readClipboardText): Promise<string | undefined> {
  if (!getAskToPasteUrl()) {
    return undefined
  }
  await delay(RETURN_DELAY_MS)
  const [lastText, copiedText] = await Promise.all([store.get(LAST_TEXT_KEY), readText()])
  // Anything else that people copy, as passwords, is not kept.
  const url = isOneHttpUrl(copiedText, false) ? copiedText.trim() : ''
  if (url === (lastText ?? '')) {
    return undefined
  }
  await store.set(LAST_TEXT_KEY, url)
  return url && !(await isOfLibrary(url)) ? url : undefined
}

/** The public page of a document has the document's id at the end of its address. */
async function isOfLibrary(url: string): Promise<boolean> {
  const selector = { $or: [{ url }, { id: url.split('/').at(-1) }] }
  return Boolean(await database.collections.documents.findOne({ selector }))
}
