import { useSyncExternalStore } from 'react'

/** Store flags that the hooks obey. The store sits above the database and hands them in at start-up. */
export interface DatabaseHookSwitches {
  areAllDatabaseHooksDisabled: boolean
  isPersistentQueryCacheDisabled: boolean
}

export interface DatabaseHookSwitchesSource {
  /** Calls the listener after each change of a switch; answers how to stop. */
  subscribe(listener: () => void): () => void
  get<Name extends keyof DatabaseHookSwitches>(name: Name): DatabaseHookSwitches[Name]
}

const defaults: DatabaseHookSwitches = {
  areAllDatabaseHooksDisabled: false,
  isPersistentQueryCacheDisabled: true,
}

let source: DatabaseHookSwitchesSource = {
  subscribe: () => () => {},
  get: (name) => defaults[name],
}

/** Called once at start-up, before the first screen shows. */
export function registerDatabaseHookSwitches(switches: DatabaseHookSwitchesSource): void {
  source = switches
}

export const useDatabaseHookSwitch = (name: keyof DatabaseHookSwitches): boolean =>
  useSyncExternalStore(source.subscribe, () => source.get(name))
