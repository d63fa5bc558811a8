import { makeLogger } from '#/foundations/logger'

const logger = makeLogger('listening')

/** For commands that nobody waits for; most fail only because listening has ended meanwhile. */
export const logFailure = (error: unknown): void =>
  logger.warn('A command to the player failed', { error })
