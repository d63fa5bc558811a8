import { closeServers, serveApp } from '../../tests/app'
import { closeBrowsers } from '../../tests/chromium'
import { openAsPhone } from '../../tests/openAsPhone'
import { Random } from '../endurance/random'
import { findScreenFaults, waitUntilStill } from './screen'
import { Shelf } from './shelf'
import { STEPS, setOnline, type Walker } from './steps'

const RESTART = /^(nowhere, so taps )?(Logout|Clear all local data.*)$/

interface Walk {
  seed: number
  steps: number
  /** Gets a picture of each fault. */
  pictureFolder: string
}

/** Gives what was wrong, each with its step. */
export async function walk(way: Walk): Promise<string[]> {
  try {
    return await takeSteps(way)
  } finally {
    await closeBrowsers()
    await closeServers()
  }
}

async function takeSteps({ seed, steps, pictureFolder }: Walk): Promise<string[]> {
  const server = await serveApp()
  // It then notes what the app sends.
  server.controls.isInUse = true
  const phone = await openAsPhone(server)
  const { page } = phone
  // Links lead out of the app, into a tab of their own.
  page.context().on('page', (other) => void other.close())
  await phone.sees(page.getByRole('article').first())

  const random = new Random(seed)
  const shelf = new Shelf(server)
  const walker: Walker = { server, phone, random, isOnline: true, touches: new Map(), faults: [] }
  const found: string[] = []
  await shelf.findLosses()

  const names = STEPS.flatMap(({ name, weight }) => Array<string>(weight).fill(name))
  for (let step = 1; step <= steps; step++) {
    const name = random.pick(names)
    const touched = await STEPS.find((each) => each.name === name)!.take(walker)
    console.log(`${step}. ${name} ${touched}`)
    if (RESTART.test(touched)) await waitForRestart(walker)
    await waitUntilStill(page)

    shelf.noteTouch(touched, walker.isOnline)
    const faults = [
      ...walker.faults.splice(0),
      ...phone.errors.splice(0),
      ...(await findScreenFaults(page, server.address)),
      ...(await shelf.findLosses()),
    ]
    for (const fault of faults) {
      console.log(`   FAULT: ${fault}`)
      found.push(`${step}. ${name} ${touched}: ${fault}`)
    }
    if (faults.length > 0) await page.screenshot({ path: `${pictureFolder}/${seed}-${step}.png` })

    if (await phone.canReach('Sign in')) {
      await setOnline(walker, true)
      await phone.signIn(server.account)
      await phone.sees(page.getByRole('tab').first())
    }
  }
  return found
}

/** Or for the question whether unsent changes may go. The screen is empty on the way. */
export async function waitForRestart(walker: Walker): Promise<void> {
  const { page } = walker.phone
  const start = await page.evaluate(() => performance.timeOrigin)
  // A browser loads the app itself from the server.
  await setOnline(walker, true)
  await page.waitForFunction(
    (start) =>
      document.querySelector('[role=alertdialog]') ||
      (performance.timeOrigin !== start && document.querySelector('[role=tab], [role=button]')),
    start,
  )
}
