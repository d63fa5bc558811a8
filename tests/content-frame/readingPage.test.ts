import { afterEach, beforeAll, expect, test } from 'vitest'
import { openBrowser } from '../chromium'
import { ReadingPage } from './readingPage'

let host: ReadingPage
beforeAll(async () => {
  host = await ReadingPage.start(await openBrowser())
})
afterEach(async () => {
  await host.close()
  expect(host.problems.splice(0)).toEqual([])
})

const sentence = 'The harbour was quiet, and the boats lay on the sand until the water came back. '
const paragraphs = (count: number, name = 'p') =>
  Array.from(
    { length: count },
    (_, index) => `<p id="${name}${index}">${index}. ${sentence.repeat(3)}</p>`,
  ).join('\n')

test('an article opens, and opens again at the same line', async () => {
  await host.openArticle(paragraphs(60))
  const report = await host.scrollTo(3333)
  const top = await host.getTop('#p30')
  await host.close()

  await host.openArticle(paragraphs(60), { position: host.toReadingPosition(report) })
  expect(await host.getTop('#p30')).toBeCloseTo(top, 0)
})
