/*
 * Prepares turning a page of the digest and finishing it. Both read the persistent state, tie
 * their claims to the end of the current digest and then change the progress through the store.
 */
import {
  setDailyDigestProgressDone,
  updateDailyDigestProgressIndex,
} from '#/digest/dailyDigestState'
import { delay } from '#/foundations/delay'
import { globalState } from '#/store/state/globalState'
import { getEndOfDigest } from '../listClaims'
import { describeChoice } from './choice'
import { type Prepare, STORING_MS } from './operation'

const getState = () => globalState.getState().persistent

/** How far people come in the daily digest. Another device may have got the next one meanwhile. */
export const onDigest: Record<string, Prepare> = {
  'turn page of digest': async (random) => {
    // One is added because page 0 counts as no progress in the claims.
    const page = 1 + random.below(9)
    const before = getState().dailyDigestProgress?.currentIndex || undefined
    return {
      ...describeChoice('page', getEndOfDigest(getState()), before, page),
      // The update gives no promise to wait for, so act stays open for STORING_MS before it counts
      // as done.
      act: () => {
        updateDailyDigestProgressIndex(page)
        return delay(STORING_MS)
      },
    }
  },

  'finish digest': async () =>
    getState().dailyDigestProgress && {
      ...describeChoice('finished', getEndOfDigest(getState()), undefined, true),
      act: () => {
        setDailyDigestProgressDone()
        return delay(STORING_MS)
      },
    },
}
