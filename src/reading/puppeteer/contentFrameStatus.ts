import { useSyncExternalStore } from 'react'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { makeLogger } from '#/foundations/logger'

const logger = makeLogger('contentFrameStatus')

export const ContentFrameStatus = {
  Destroyed: 'destroyed',
  Initialized: 'ready',
  Transitioning: 'transitioning',
} as const
export type ContentFrameStatus = (typeof ContentFrameStatus)[keyof typeof ContentFrameStatus]

interface ContentFrameInfo {
  status: ContentFrameStatus
  /** What the page was opened for; null while nothing is open. */
  stateAtTimeOfInitialization: { containerNodeSelector: string; docId?: string } | null
}

export const DESTROYED: ContentFrameInfo = {
  status: ContentFrameStatus.Destroyed,
  stateAtTimeOfInitialization: null,
}

/** There is one page at a time, whoever drives it. */
let contentFrameInfo = DESTROYED

export const getContentFrameInfo = (): Readonly<ContentFrameInfo> => contentFrameInfo

function setContentFrameInfo(info: ContentFrameInfo): void {
  logger.debug('setContentFrameInfo', { info })
  contentFrameInfo = info
  appEventEmitter.emit('content-frame-status-updated', info.status)
}

/** The status is also the lock: whoever finds the page in transition leaves it alone. */
export async function runContentFrameStatusChangingOperation(
  infoOnSuccess: ContentFrameInfo,
  operation: () => Promise<void>,
): Promise<void> {
  const before = contentFrameInfo
  const label = `STATUS-CHANGER [${before.status} -> ${infoOnSuccess.status}]:`
  logger.debug(`${label} start`)
  const transition: ContentFrameInfo = { ...before, status: ContentFrameStatus.Transitioning }
  setContentFrameInfo(transition)
  const finish = (info: ContentFrameInfo) => {
    // The page may have crashed meanwhile, and another one been opened.
    if (contentFrameInfo === transition) {
      setContentFrameInfo(info)
    }
  }
  try {
    await operation()
    logger.debug(`${label} success`, { info: infoOnSuccess })
    finish(infoOnSuccess)
  } catch (error) {
    logger.error(`${label} error`, { error: String(error) })
    finish(before)
    throw error
  }
}

export function onContentFrameCrashed(): void {
  setContentFrameInfo(DESTROYED)
}
appEventEmitter.on('content-frame-crashed', onContentFrameCrashed)

function subscribe(onChange: () => void): () => void {
  appEventEmitter.on('content-frame-status-updated', onChange)
  return () => appEventEmitter.off('content-frame-status-updated', onChange)
}

export const useContentFrameStatus = (): ContentFrameStatus =>
  useSyncExternalStore(subscribe, () => contentFrameInfo.status)
