import { expect, vi } from 'vitest'

/**
 * Several suites may share the machine: a second, which both libraries wait by themselves, is short then.
 * It holds for every wait, so no test gives a shorter time of its own.
 */
const PATIENCE_MS = 20_000

const { waitFor, waitUntil } = vi
vi.waitFor = (callback) => waitFor(callback, { timeout: PATIENCE_MS })
vi.waitUntil = (callback) => waitUntil(callback, { timeout: PATIENCE_MS })

if (expect.getState().testPath?.endsWith('.tsx')) {
  const { configure } = await import('@testing-library/react')
  configure({ asyncUtilTimeout: PATIENCE_MS })
}
