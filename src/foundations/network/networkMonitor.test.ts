/*
 * Checks which server addresses count as reachable while the device is offline. The choice is made
 * when the module loads, so each case resets the modules and imports it afresh.
 */
import { expect, test, vi } from 'vitest'

test.each([
  ['http://127.0.0.1:4100', true],
  ['http://localhost:4100', true],
  ['http://localhost.example', false],
  ['https://corvalen.example', false],
])('without any network, %s is in reach: %s', async (address, isInReach) => {
  vi.stubEnv('EXPO_PUBLIC_SERVER_BASE_URL', address)
  vi.stubGlobal('navigator', { onLine: false })
  vi.resetModules()
  const { networkMonitor } = await import('#/foundations/network/networkMonitor')
  expect((await networkMonitor.getNetworkState()).isConnected).toBe(isInReach)
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})
