/*
 * Runs the guarded delivery script in a bare VM context for several addresses and checks whether
 * the page's gate hears the message.
 */
import { runInNewContext } from 'node:vm'
import { expect, test } from 'vitest'
import { forOwnPage, getDeliveryScript } from './deliveryScript'

test.each([
  ['about:blank', ['news']],
  ['https://elsewhere.example/', []],
  ['blob:https://elsewhere.example/1', []],
])('a page at %s that listens for messages hears %j', (address, expected) => {
  // A `blob:` address keeps its own protocol, so the guard refuses it too.
  const heard: string[] = []
  const portalGateToForeground = { handleIncomingMessage: (text: string) => heard.push(text) }
  const page = { location: new URL(address), window: { portalGateToForeground } }
  runInNewContext(forOwnPage(getDeliveryScript('news' as unknown as object)), page)
  expect(heard).toEqual(expected)
})
