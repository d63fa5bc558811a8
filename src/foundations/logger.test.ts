/*
 * Checks prefixes, minimum levels and the written form of log lines by catching what reaches the
 * console. Tests steer the logger through `build`, which takes the place of the environment flags,
 * and read the outcome from `lines`; both are shared and reset before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { AccountGoneError } from '#/foundations/accountWork'
import { makeLogger } from '#/foundations/logger'

/**
 * Vitest moves `vi.mock` above the imports, so the object its factory returns has to be hoisted
 * too.
 */
const build = vi.hoisted(() => ({
  isDevOrTest: true,
  isDeployPreview: false,
  isMobile: true,
  logLevelPreference: 'warn' as string | undefined,
}))
vi.mock('#/foundations/build/environmentFlags', () => build)

const lines: unknown[][] = []
const levels = ['debug', 'info', 'warn', 'error'] as const

beforeEach(() => {
  // Emptied in place, since the console spies push into this very array.
  lines.length = 0
  Object.assign(build, { isDevOrTest: true, logLevelPreference: 'warn' })
  for (const method of [...levels, 'log'] as const) {
    vi.spyOn(console, method).mockImplementation((...values) => void lines.push(values))
  }
})

// A bare name stays whole. A path shrinks to its file name without the last extension, but
// `models` and `index` keep their folder, as they would say little alone.
test.each([
  ['database', '[database]'],
  ['reading/panels', '[reading/panels]'],
  ['/shared/utils/urls.ts', '[urls]'],
  ['/shared/networkDetector.platform.ts', '[networkDetector.platform]'],
  ['/shared/foreground/models.ts', '[foreground/models]'],
  ['/database/internals/migration/index.ts', '[migration/index]'],
])('a logger made with %s prints as %s', (name, prefix) => {
  expect(makeLogger(name).prefix).toBe(prefix)
})

// An unset or unknown level acts like `warn`, and even `none` lets errors through. Plain `log`
// prints at `debug` alone, and without the prefix.
test.each([
  ['debug', ['debug', 'info', 'warn', 'error', 'log']],
  ['info', ['info', 'warn', 'error']],
  ['none', ['error']],
  [undefined, ['warn', 'error']],
  ['loud', ['warn', 'error']],
])('the minimum level %s lets through %s', (minimum, printed) => {
  build.logLevelPreference = minimum
  const logger = makeLogger('x')
  for (const level of levels) {
    logger[level](level)
  }
  logger.log('log')
  expect(lines).toEqual(printed.map((text) => [text === 'log' ? 'log' : `[x] ${text}`]))
})

test('a release prints only for loggers that were made to', () => {
  build.isDevOrTest = false
  // `shouldLog` isn't enough in a release, not even for an error.
  makeLogger('x', { shouldLog: true }).error('lost')
  makeLogger('x', { shouldPrintLogsInProduction: true }).error('found')
  expect(lines).toEqual([['[x] found']])
})

test('extra values are written into the line, long lists as their length', () => {
  const logger = makeLogger('x')
  const ids = Array.from({ length: 500 }, (_, index) => index)
  const cyclic: Record<string, unknown> = {}
  cyclic.self = cyclic
  logger.warn('Loaded', { ids, few: [1, 2], name: 'a', nothing: undefined })
  // An object that contains itself has no JSON form, so it is expected as a second console value
  // instead of inside the line.
  logger.warn('Odd', cyclic)
  expect(lines).toEqual([
    ['[x] Loaded: ids=500, few=[1,2], name="a", nothing=undefined'],
    ['[x] Odd', cyclic],
  ])
})

test('a method taken off its logger says so', () => {
  // Destructuring loses `this`; the call must fail with a clear message rather than print nothing.
  const { warn } = makeLogger('x')
  expect(() => warn('lost')).toThrow('this is not an instanceof CorvalenLogger')
})

test('what follows from the end of an account is not printed, however it is called', () => {
  const logger = makeLogger('syncing')
  // The error comes once as text under `error` and once as an object under `err` beside another
  // value, so neither key nor form may matter.
  logger.error('Too late', { error: String(new AccountGoneError()) })
  logger.error('Too late', { err: new AccountGoneError(), state: {} })
  expect(lines).toEqual([])
})
