import { setTimeout } from 'node:timers/promises'
import { afterEach, expect, test, vi } from 'vitest'
import { serveSite } from '../testSite'
import { fetchFromWeb } from './fetchFromWeb'

afterEach(() => {
  vi.useRealTimers()
})

test.each([
  ['a PDF takes as long as it comes', '%PDF-1.7', true],
  ['a page has to be there soon', '<p>A page', false],
])('%s', async (_, start, isTaken) => {
  const site = await serveSite(async (_request, response) => {
    response.write(start)
    for (let part = 0; part < 2; part++) {
      await setTimeout(300)
      vi.advanceTimersByTime(10_000)
      response.write('.')
    }
    response.end()
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const size = await fetchFromWeb(site.address).then(({ bytes }) => bytes.length, String)
  site.close()
  expect(size).toEqual(isTaken ? start.length + 2 : expect.stringContaining('in time'))
})
