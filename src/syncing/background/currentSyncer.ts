import type { StateSyncer } from '#/syncing/background/stateSyncer/StateSyncer'

/** The one syncer of this run of the app. */
let stateSyncer: StateSyncer | undefined

export const setStateSyncer = (syncer: StateSyncer): void => {
  stateSyncer = syncer
}

/** Absent until the background has started. */
export const findStateSyncer = (): StateSyncer | undefined => stateSyncer

export function getStateSyncer(): StateSyncer {
  if (!stateSyncer) {
    throw new Error('stateSyncer does not exist yet!')
  }
  return stateSyncer
}
