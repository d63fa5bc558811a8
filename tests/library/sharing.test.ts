import { expect, test } from 'vitest'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { openBrowser } from '../chromium'

test('the public page sets each text from the side on which its script begins', async () => {
  const server = await serveApp()
  const { documents } = await new TestClient(server).pull()
  const { id } = Object.values(documents).find(({ title }) => title === 'مقهى الكتب المستعملة')!
  const passage = { category: 'highlight', parent: id, content: 'العم سليم', saved_at: 1 } as const
  server.controls.changeDocument(server.account.email, 'passage', passage)
  server.controls.changeDocument(server.account.email, id, { sharedAt: 1, children: ['passage'] })
  const page = await (await openBrowser()).newPage()
  await page.goto(`${server.address}/ombrel/shared/${id}`)

  const sides = await page.locator('h1, h2, blockquote').evaluateAll((elements) =>
    elements.map((element) => {
      const text = document.createRange()
      text.selectNodeContents(element.querySelector('p') ?? element)
      const [line, box] = [text.getBoundingClientRect(), element.getBoundingClientRect()]
      return line.left - box.left > box.right - line.right ? 'right' : 'left'
    }),
  )
  expect(sides).toEqual(['right', 'right', 'right', 'left', 'right'])
})
