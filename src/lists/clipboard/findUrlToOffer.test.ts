/*
 * Runs findUrlToOffer against a test library with a made-up clipboard reader. The looks share one
 * remembered text, so the order of the expectations matters.
 */
import { expect, test } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import { delay } from '#/foundations/delay'
import { findUrlToOffer } from '#/lists/clipboard/findUrlToOffer'
import { keyValueStore } from '#/platform/keyValueStore'
import { globalState } from '#/store/state/globalState'

test('a copied address is offered once, and nothing else that is copied is kept', async () => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'doc', url: 'https://saved.example/' })
  const copy = (text: string) => findUrlToOffer(() => delay(5).then(() => text))

  // Both looks start before either has ended. The second waits for the first, finds the address
  // already remembered and offers nothing.
  const looks = [copy('https://new.example/a'), copy('https://new.example/a')]
  expect(await Promise.all(looks)).toEqual(['https://new.example/a', undefined])
  expect(await copy('https://saved.example/')).toBeUndefined()
  // The public page of a document, its own or another person's.
  expect(await copy('https://ombrel.example/ombrel/shared/doc')).toBeUndefined()
  expect(await copy('https://ombrel.example/ombrel/shared/other')).toBeDefined()
  expect(await copy('www.new.example')).toBeUndefined()
  expect(await copy('https://new.example/a\nhttps://new.example/b')).toBeUndefined()
  expect(await copy('https://new.example/b is worth a look')).toBeUndefined()
  expect(await copy('my password')).toBeUndefined()
  // Text that is no single address wipes the remembered one, which is why the address offered at
  // the start is offered again below.
  expect(await keyValueStore('clipboard').get('PrevClipboardText')).toBe('')
  expect(await copy('https://new.example/a')).toBe('https://new.example/a')

  // The setting is turned off last, because it silences the looks that follow.
  const { client } = globalState.getState()
  globalState.setState({ client: { ...client, askToPasteUrls: false } })
  expect(await copy('https://other.example/')).toBeUndefined()
})
