/*
 * Checks the reporter from start to end with a faked `fetch`, reading back the bodies that it
 * posts. The reporter's state lives in its module, so the order of the calls is what is tested.
 */
import { expect, test, vi } from 'vitest'
import {
  addBreadcrumb,
  captureException,
  captureMessage,
  setCrashContext,
  startCrashReporter,
} from '#/platform/crashReporter'

test('reports carry what led there, also those from before the start', () => {
  const post = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response())
  const reports = () => post.mock.calls.map(([, init]) => JSON.parse(String(init!.body)))

  // Holds itself and an error, neither of which plain `JSON.stringify` can put into a report.
  const circle: Record<string, unknown> = { reason: new Error('inner') }
  circle['self'] = circle
  addBreadcrumb({ category: 'start', message: 'opened' })
  captureException(new TypeError('early'), { circle })
  // Nothing is posted before the start, as no endpoint is known.
  expect(reports()).toEqual([])

  startCrashReporter({ endpoint: 'https://reports.example', release: '1.0.0' })
  setCrashContext('document', { id: 'd1' })
  captureMessage('late')

  expect(reports()).toMatchObject([
    {
      release: '1.0.0',
      error: { name: 'TypeError', message: 'early' },
      extra: { circle: { reason: { message: 'inner' }, self: '[circular]' } },
      breadcrumbs: [{ category: 'start', message: 'opened' }],
    },
    { message: 'late', contexts: { document: { id: 'd1' } } },
  ])
})
