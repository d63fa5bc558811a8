import { askBeforeClosing } from '../closing'
import type { IsBuildGone, RestartApp } from './types'

export const restartApp: RestartApp = () => {
  askBeforeClosing(false)
  location.reload()
  // Nothing after the call may run on: the page is about to go.
  return new Promise(() => {})
}

/** The first script of a build is named after its contents. */
const FIRST_SCRIPT = /\/_expo\/static\/js\/web\/index-\w+\.js/

export const isBuildGone: IsBuildGone = async () => {
  const running = [...document.scripts].map(({ src }) => src).join()
  try {
    const page = await fetch('/', { cache: 'no-store', signal: AbortSignal.timeout(5000) })
    const [served] = (await page.text()).match(FIRST_SCRIPT) ?? []
    return served !== undefined && !running.includes(served)
  } catch {
    // Without a connection, a restart would end the app.
    return false
  }
}
