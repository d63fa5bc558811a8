/*
 * Drives the app in a browser against a server of its own for each test, and checks what becomes
 * of selected text. The first test works with a mouse and compares the highlights that two
 * signed-in pages show. The others open the app as on a phone, where a selection can rest without
 * being a highlight yet. The last one writes a highlight straight to the server and looks only at
 * how the notebook draws it.
 */
import { expect, test } from 'vitest'
import type { Document } from '../../server/library/documentTypes'
import { idOf } from '../../server/sample-library/sampleShelf'
import { TestClient } from '../../server/testClient'
import { serveApp, signIn } from '../app'
import { openBrowser, pressEscape } from '../chromium'
import { openAsPhone } from '../openAsPhone'
import { closeText, openText, pressInBars, select } from './byFinger'
import { drag, getHighlights, getText, openDocument } from './reader'

const TITLE = 'How Maps Learned to Admit What They Don’t Know'

test('what a mouse selects stays highlighted, also on another device, until it is undone', async () => {
  const server = await serveApp()
  const page = await (await openBrowser()).newPage()
  await page.setViewportSize({ width: 412, height: 860 })
  await signIn(page, server)
  await openDocument(page, TITLE)

  const paragraph = getText(page).locator('#document-text-content p').nth(1)
  await paragraph.scrollIntoViewIfNeeded()
  const { x, y } = (await paragraph.boundingBox())!
  const selectLine = async (line: number, from = 10, lastLine = line) => {
    const top = y + 14 + line * 28
    await drag(page, { x: x + from, y: top }, { x: x + 330, y: y + 14 + lastLine * 28 })
  }
  await selectLine(0)
  await expect.poll(() => getHighlights(page)).toHaveLength(1)
  const [line] = await getHighlights(page)

  const handle = getText(page).locator('.qv-highlight-resize-handle--end > span')
  const { x: handleX, y: handleY, height } = (await handle.boundingBox())!
  const middle = handleY + height / 2
  await drag(page, { x: handleX + 7, y: middle }, { x: x + 150, y: middle + 28 })
  await expect
    .poll(async () => (await getHighlights(page))[0]?.length)
    .toBeGreaterThan(line!.length)
  // The longer highlight has to take the place of the first one and still contain its words. A
  // second highlight beside it would fail here.
  expect(await getHighlights(page)).toEqual([expect.stringContaining(line!)])

  await selectLine(3)
  await expect.poll(() => getHighlights(page)).toHaveLength(2)
  const separate = await getHighlights(page)

  // Starts 200 pixels in, amid the first highlight. The merged one must nevertheless contain all
  // of it, also the words left of where the drag began.
  await selectLine(0, 200, 3)
  await page.getByText('2 highlights merged').waitFor()
  await expect.poll(() => getHighlights(page)).toHaveLength(1)
  const [merged] = await getHighlights(page)
  expect(merged).toContain(separate[0])
  expect(merged).toContain(separate[1])

  await page.getByText('Undo').click()
  await expect.poll(() => getHighlights(page)).toEqual(separate)

  // This page signs in by itself and has made no highlights, so what it shows has come from the
  // server.
  const otherDevice = await (await openBrowser()).newPage()
  await signIn(otherDevice, server)
  await openDocument(otherDevice, TITLE)
  await expect.poll(() => getHighlights(otherDevice)).toEqual(separate)

  // The click takes the focus into the page's frame, which then hears the keys.
  await getText(otherDevice).locator('#document-text-content p').first().click()
  await pressEscape(otherDevice)
  // A trial click waits until the title could be clicked but doesn't click, so the text stays
  // closed.
  await otherDevice.getByText(TITLE).first().click({ trial: true })
}, 180_000)

test('a word that was only selected is forgotten once its document closes', async () => {
  const phone = await openAsPhone(await serveApp())
  await phone.tap('Library')
  await openText(phone, TITLE)
  await select(phone, 'vacuum')
  await phone.sees('Highlight')
  // The same document comes first, then another one: the selection may come back in neither.
  for (const next of [TITLE, 'A Queue Is a Promise']) {
    await closeText(phone)
    await openText(phone, next)
    await phone.seesNo('Highlight')
  }
})

test('who selects too much for a highlight is told so, and keeps what is selected', async () => {
  const phone = await openAsPhone(await serveApp())
  await phone.tap('Library')
  await openText(phone, TITLE)
  await select(phone, 'vacuum')
  const selected = await getText(phone.page)
    .locator('#document-text-content')
    .evaluate((content) => {
      // The sentence with its space has 11 characters, so 1000 of them make 11,000, which is over
      // the limit whatever the text itself holds.
      content.append('Much more. '.repeat(1000))
      getSelection()!.selectAllChildren(content)
      return String(getSelection())
    })
  await phone.glimpses('Highlights must be under 10,000 characters in length')
  expect(
    await getText(phone.page)
      .locator('body')
      .evaluate(() => String(getSelection())),
  ).toBe(selected)
  expect(await getHighlights(phone.page)).toEqual([])
})

test('below an English paragraph, one of Arabic has its full stop at the left in the notebook', async () => {
  const server = await serveApp()
  const { documents } = await new TestClient(server).pull()
  const { id: parent } = Object.values(documents).find((it) => it.title === TITLE)!
  const highlight = { category: 'highlight', parent, content: 'At sea.\nكلمة.', html: '' }
  const id = idOf('Two languages')
  server.controls.changeDocument(server.account.email, id, highlight as Partial<Document>)
  // The link is stored at both ends: the highlight names its parent, and the parent lists it among
  // its children.
  server.controls.changeDocument(server.account.email, parent, { children: [id] })
  const phone = await openAsPhone(server)
  await phone.tap('Library')
  await openText(phone, TITLE)
  await pressInBars(phone, 'Document info')
  await phone.tap(phone.page.getByRole('tab', { name: 'Notebook' }))
  const passage = phone.page.getByText('كلمة')
  await passage.waitFor()
  const [letter, stop] = await passage.evaluate(({ firstChild }) => {
    const text = firstChild!.textContent!
    // Counted from the end, the full stop is the last character and the letter the one before it,
    // whatever else the text node holds. Read from right to left, the stop comes after the letter
    // and so lies further left.
    return [text.length - 2, text.length - 1].map((at) => {
      const sign = new Range()
      sign.setStart(firstChild!, at)
      sign.setEnd(firstChild!, at + 1)
      return sign.getBoundingClientRect().left
    })
  })
  expect(stop).toBeLessThan(letter!)
})
