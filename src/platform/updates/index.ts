/*
 * Wraps expo-updates for the app and turns its null values into undefined. In a build with updates
 * disabled, the running update is an empty object.
 */
import * as ExpoUpdates from 'expo-updates'
import type { Updates } from './types'

export const getRunningUpdate: Updates['getRunningUpdate'] = () =>
  ExpoUpdates.isEnabled
    ? {
        channel: ExpoUpdates.channel || undefined,
        createdAt: ExpoUpdates.createdAt ?? undefined,
        id: ExpoUpdates.updateId ?? undefined,
        revisionId: (ExpoUpdates.manifest as { revisionId?: string } | null)?.revisionId,
      }
    : {}

/**
 * With updates disabled this is false without asking for an update, as the right side is not
 * evaluated.
 */
export const isUpdateAvailable: Updates['isUpdateAvailable'] = async () =>
  ExpoUpdates.isEnabled && (await ExpoUpdates.checkForUpdateAsync()).isAvailable

export const downloadUpdate: Updates['downloadUpdate'] = async () =>
  (await ExpoUpdates.fetchUpdateAsync()).isNew

export const restartWithUpdate: Updates['restartWithUpdate'] = () => ExpoUpdates.reloadAsync()
