import { beforeAll, expect, test } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import type { Start, Step } from './place'
import { PLACES } from './places'

/** `npm run tour` names a folder for a picture of each place. */
const pictureFolder = process.env['TOUR_PICTURES']

const EMAILS: Record<Start, string | null | undefined> = {
  'signed out': null,
  'new account': 'new@ombrel.example',
  'sample account': undefined,
  'staff account': 'staff@ombrel.example',
}

let server: RunningServer
let phone: Phone
/** From the start to where the phone is; empty after a row that failed, or has no way back. */
let trail: string[] = []

const getTrail = (name: string): string[] =>
  name in PLACES ? [...getTrail(PLACES[name]!.from), name] : [name]

function getShown(name: string) {
  const { shows } = PLACES[name]!
  return typeof shows === 'function' ? shows(phone) : shows
}

async function walk(steps: Step[]): Promise<void> {
  for (const step of steps) {
    await (typeof step === 'function' ? step(phone) : phone.tap(step))
  }
}

async function start(holder: Start): Promise<void> {
  await phone?.page.context().close()
  const email = EMAILS[holder]
  const account = email === null ? null : { ...server.account, ...(email && { email }) }
  phone = await openAsPhone(server, { account })
}

async function enter(name: string): Promise<void> {
  await walk(PLACES[name]!.way)
  await phone.sees(getShown(name))
}

async function leave(name: string): Promise<void> {
  const { from, back } = PLACES[name]!
  await (back ? walk(back) : phone.back())
  await phone.cannotReach(getShown(name))
  if (from in PLACES) await phone.sees(getShown(from))
}

async function takePictures(name: string): Promise<void> {
  for (const colorScheme of ['dark', 'light'] as const) {
    await phone.page.emulateMedia({ colorScheme })
    // Nothing is judged here: colours and pictures get a moment to arrive.
    await phone.page.waitForTimeout(600)
    await phone.page.screenshot({ path: `${pictureFolder}/${name}, ${colorScheme}.png` })
  }
}

/** Each place before those that lie behind it. */
const inOrder = (from: string): string[] =>
  Object.keys(PLACES)
    .filter((name) => PLACES[name]!.from === from)
    .flatMap((name) => [name, ...inOrder(name)])

async function visit(name: string): Promise<void> {
  const goal = getTrail(name)
  const here = trail
  trail = []
  const turn = here.findIndex((place, index) => place !== goal[index])
  const toLeave = turn < 0 ? [] : here.splice(turn).reverse()
  if (here.length === 0 || toLeave.some((place) => PLACES[place]!.back === null)) {
    await start(goal[0] as Start)
    here.splice(0, here.length, goal[0]!)
  } else {
    for (const place of toLeave) await leave(place)
  }
  for (const place of goal.slice(here.length)) await enter(place)
  if (pictureFolder) await takePictures(name)

  // The way back from a place with others behind it is gone after the last of them.
  const isLeft = inOrder(name).length === 0 && PLACES[name]!.back !== null
  if (isLeft) await leave(name)
  expect(phone.errors).toEqual([])
  trail = isLeft ? goal.slice(0, -1) : goal
}

/** What lies behind these places is toured by files of their own, side by side. */
const PARTS = ['Account screen', 'Article', 'Feed screen', 'Search screen'] as const

/** Of one part, or of all that is in none. */
export function takeTour(part?: (typeof PARTS)[number]): void {
  beforeAll(async () => {
    server = await serveApp()
    trail = []
  })
  const isInPart = (name: string) => PARTS.find((one) => getTrail(name).includes(one)) === part
  test.each(Object.keys(EMAILS).flatMap(inOrder).filter(isInPart))('%s', visit)
}
