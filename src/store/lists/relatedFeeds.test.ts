/*
 * Checks which domains reach the background and which of its errors reach the caller.
 */
import { expect, test, vi } from 'vitest'
import { backgroundGate } from '#/foundations/portalGate'
import { fetchRelatedRSSUnthrottled } from '#/store/lists/relatedFeeds'

test('a site is asked for once, also when the background puts it off', async () => {
  const loadRelatedRSSFeedsForDomains = vi.fn(async () => {
    throw new Error('Not allowed yet. Will fetch once allowed.')
  })
  backgroundGate.serve({ loadRelatedRSSFeedsForDomains })
  await fetchRelatedRSSUnthrottled(['a.example', 'b.example'])
  await fetchRelatedRSSUnthrottled(['b.example', 'c.example'])
  await fetchRelatedRSSUnthrottled(['a.example'])
  // Only c.example is new in the second call, and the third asks for nothing, although the first
  // was refused.
  expect(loadRelatedRSSFeedsForDomains.mock.calls).toEqual([
    [['a.example', 'b.example']],
    [['c.example']],
  ])

  loadRelatedRSSFeedsForDomains.mockRejectedValue(new Error('broken'))
  // A new domain is needed here, as one already asked for would return before the error.
  await expect(fetchRelatedRSSUnthrottled(['d.example'])).rejects.toThrow('broken')
})
