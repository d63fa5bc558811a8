import { Hono } from 'hono'
import type { RequestEnv } from '../serverContext'
import type { TestControls } from './testControls'

const names = [
  'orderFault',
  'orderJobFault',
  'clearFaults',
  'requests',
  'events',
  'clearLogs',
  'reset',
  'signIn',
  'finishJobs',
  'setPageSize',
  'changeDocument',
  'changeState',
  'readDocument',
  'readState',
] as const satisfies (keyof TestControls)[]

/** The test controls for tests in another process: POST a JSON list of arguments to the name. */
export function testControlCalls(controls: TestControls): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()
  for (const name of names) {
    calls.post(`/test-controls/${name}`, async (c) => {
      const given = await c.req.json().catch(() => [])
      const result = await (controls[name] as (...values: unknown[]) => unknown)(...given)
      return c.json((result ?? null) as object | null)
    })
  }
  return calls
}
