/*
 * Runs the real icon switch against a made-up phone, which records switches and lets the test say
 * which icon the activity runs as.
 */
import { expect, test, vi } from 'vitest'
import type { DynamicAppIcon } from './types'

const phone = vi.hoisted(() => ({
  runningAs: null as string | null,
  switches: [] as string[],
  listeners: new Set<(state: string) => void>(),
}))
vi.mock('expo-alternate-app-icons', () => ({
  getAppIconName: () => phone.runningAs,
  setAlternateAppIcon: async (name: string) => phone.switches.push(name),
}))
vi.mock('#/platform/appState', () => ({
  onAppStateChange(listener: (state: string) => void) {
    phone.listeners.add(listener)
    return () => phone.listeners.delete(listener)
  },
}))

function leaveApp() {
  for (const listener of phone.listeners) listener('background')
}

test('one activity switches the icon once, to the last choice', async () => {
  const { setAppIcon } = await vi.importActual<DynamicAppIcon>('./index.ts')
  await setAppIcon('A')
  await setAppIcon('B')
  leaveApp()
  await setAppIcon('C')
  leaveApp()
  expect(phone.switches).toEqual(['B'])
  // Until now the phone still ran as null while the last switch was to B, so C had to wait. This
  // stands for a restart under B.
  phone.runningAs = 'B'
  leaveApp()
  expect(phone.switches).toEqual(['B', 'C'])
})
