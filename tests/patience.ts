import { expect, vi } from 'vitest'

/** Several suites may share the machine: a second, which both libraries wait by themselves, is short then. */
const PATIENCE_MS = 20_000

const { waitFor, waitUntil } = vi
const withPatience = (options?: number | object) =>
  typeof options === 'number' ? options : { timeout: PATIENCE_MS, ...options }
vi.waitFor = (callback, options) => waitFor(callback, withPatience(options))
vi.waitUntil = (callback, options) => waitUntil(callback, withPatience(options))

if (expect.getState().testPath?.endsWith('.tsx')) {
  const { configure } = await import('@testing-library/react')
  configure({ asyncUtilTimeout: PATIENCE_MS })
}
