/*
 * Makes two calls on one `Thread` per case: the first is disturbed by a signal or never ends, and
 * the second must still be answered.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { Thread } from './Thread'
import type { answerSecondCall } from './testThread'

const folder = mkdtempSync(join(tmpdir(), 'ombrel-thread-'))
afterAll(() => rmSync(folder, { recursive: true }))

const ended = 'It takes too much time or memory.'

test.each([
  ['left alone by Ctrl-C, which reaches all processes', 'SIGINT', 'done'],
  ['given up when the system took its process away', 'SIGKILL', ended],
  ['given up when it waits for ever', 0, ended],
] as const)('work is %s, and the next call is answered', async (_, signal, result) => {
  const thread = new Thread<typeof answerSecondCall>('server/threads/testThread.ts', {
    seconds: 0.5,
    megabytes: 1000,
  })
  // The first call finds no file of this name and writes it; the second finds it and returns.
  // Named after the signal, the file of one case can't mislead another.
  const order = { note: join(folder, String(signal)), signal }
  const first = thread.call(order).catch((error: Error) => error.message)
  const second = thread.call(order)
  expect([await first, await second]).toEqual([result, 'done'])
})
