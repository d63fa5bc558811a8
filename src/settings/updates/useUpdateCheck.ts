import { useEffect, useState } from 'react'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { makeLogger } from '#/foundations/logger'
import { downloadUpdate, isUpdateAvailable, restartWithUpdate } from '#/platform/updates'

const logger = makeLogger('useUpdateCheck')

/** The app goes on as it is, and the next check tries again. */
const logFailure = (error: unknown) => logger.warn('No update', { error: String(error) })

/** Looks for new code and fetches it, each time that what offers it comes into sight. */
export function useUpdateCheck(isShown = true) {
  const [isChecking, setIsChecking] = useState(true)
  const [isReady, setIsReady] = useState(false)

  useEffect(() => {
    if (!isShown || isReady || isDevOrTest) {
      return
    }
    const check = async () => {
      if ((await isUpdateAvailable()) && (await downloadUpdate())) {
        setIsReady(true)
      }
    }
    setIsChecking(true)
    check()
      .catch(logFailure)
      .finally(() => setIsChecking(false))
  }, [isShown, isReady])

  const whileNotReady = isChecking ? 'Checking for bug fixes...' : 'No bug fixes available'
  return {
    isChecking,
    isReady,
    text: isReady ? 'Load latest bug fixes' : whileNotReady,
    restart: () => void restartWithUpdate().catch(logFailure),
  }
}
