import { setTimeout } from 'node:timers/promises'
import { ulid } from 'ulid'
import type { RunningServer } from '../../server/startServer'
import type { Point } from '../../tests/finger'
import type { Phone } from '../../tests/openAsPhone'
import type { Random } from '../endurance/random'
import {
  findAnswers,
  findFields,
  findPlaces,
  findRows,
  nameAt,
  waitUntilStill,
  watchTouchedRows,
} from './screen'
import { visit } from './visit'

export interface Walker {
  server: RunningServer
  phone: Phone
  random: Random
  isOnline: boolean
  /** How often it has touched what, by name. */
  touches: Map<string, number>
  /** What a step itself finds wrong. */
  faults: string[]
}

interface Step {
  name: string
  /** How often, beside the others. */
  weight: number
  /** Gives what was touched. */
  take(walker: Walker): Promise<string>
}

const LONG_PRESS_MS = 900
const QUICK_SWIPES = 8
/** No way in is as long. */
const LONGEST_WAY_OUT = 15
/** As if it had touched them before: new pieces of text would never end. */
const TOUCHES_OF_TEXT = 2
const TEXTS = ['tea', 'work', 'Łódź & “co”', '<b>%_', ' ', 'tag:cooking', '"']
/** The server has it, under its own address. */
const PAGE = 'samples/articles/on-keeping-a-commonplace-book'
/** The walk would be over, or what it did offline. */
const UNTOUCHED = /(Corvalen|my) Account|Discard changes/i

/**
 * Mostly a control; also any other point, such as one in a text that is being read. Of a few controls it takes
 * the one that it knows least, and so comes into rooms that lie behind others.
 */
async function choosePoint({ phone, random, touches }: Walker) {
  const places = await findPlaces(phone.page)
  const { width, height } = phone.page.viewportSize()!
  const anywhere = { x: random.below(width), y: random.below(height) }
  const isAimed = random.isTrue(0.8) && places.length > 0
  const points = isAimed ? Array.from({ length: 4 }, () => random.pick(places)) : [anywhere]
  const choices: { point: Point; touched: string }[] = []
  for (const point of points) choices.push({ point, touched: await nameAt(phone.page, point) })

  const count = (name: string) =>
    touches.get(name) ?? (name.startsWith('page') ? TOUCHES_OF_TEXT : 0)
  const allowed = choices.filter(({ touched }) => !UNTOUCHED.test(touched))
  const [choice] = allowed.toSorted((a, b) => count(a.touched) - count(b.touched))
  if (!choice) return { point: { x: width / 2, y: 1 }, touched: 'nothing' }
  touches.set(choice.touched, count(choice.touched) + 1)
  return choice
}

async function tap(walker: Walker): Promise<string> {
  const { point, touched } = await choosePoint(walker)
  await walker.phone.finger.tap(point)
  return touched
}

/** Row after row at the same place, on a slow phone: the next swipe begins before the last row is gone. */
async function swipeQuickly({ server, phone, random, faults }: Walker): Promise<string> {
  const { page, finger } = phone
  const rows = await findRows(page)
  if (rows.length === 0) return 'nowhere'
  const { y } = random.pick(rows)
  const [from, to] = random.isTrue(0.5) ? [60, 380] : [380, 60]
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const start = ulid()
  const getTouched = await watchTouchedRows(page)
  for (let swipe = 0; swipe < QUICK_SWIPES; swipe++) {
    await finger.drag({ x: from, y }, { x: to, y })
    await setTimeout(50 + random.below(250))
  }
  await session.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  await session.detach()
  const touched = await getTouched()
  await waitUntilStill(page)

  const changed = server.controls
    .events()
    .filter(({ id }) => id > start)
    .flatMap(({ dataUpdates }) => dataUpdates?.forwardPatch ?? [])
    // The place moves on in a text that is being heard.
    .filter(({ path }) => !/Position\b|source_specific_data/.test(path))
    .flatMap(({ path }) => /^\/documents\/([^/]+)/.exec(path)?.[1] ?? [])
  for (const id of new Set(changed)) {
    const title = server.controls.readDocument(server.account.email, id)?.title
    if (title && !touched.includes(title)) faults.push(`Changed without a touch: ${title}`)
  }
  return touched.join(', ')
}

const touchNothing = (act: Promise<void>): Promise<string> => act.then(() => '')

export function setOnline(walker: Walker, isOnline: boolean): Promise<string> {
  walker.isOnline = isOnline
  return touchNothing(walker.phone.page.context().setOffline(!isOnline))
}

async function reload(walker: Walker): Promise<string> {
  // A browser loads the app itself from the server.
  await setOnline(walker, true)
  await walker.phone.page.reload()
  await walker.phone.page.locator('[role=tab], [role=dialog]').first().waitFor()
  return ''
}

export const STEPS: Step[] = [
  { name: 'tap', weight: 60, take: tap },
  {
    name: 'hold',
    weight: 8,
    async take(walker) {
      const { finger } = walker.phone
      const { point, touched } = await choosePoint(walker)
      if (touched.startsWith('page')) {
        await finger.longPress(point, () => setTimeout(LONG_PRESS_MS))
      } else {
        await finger.down(point)
        await setTimeout(LONG_PRESS_MS)
        await finger.up()
      }
      return touched
    },
  },
  {
    name: 'swipe',
    weight: 12,
    async take(walker) {
      const { random, phone } = walker
      const { point: from, touched } = await choosePoint(walker)
      const way = 60 + random.below(300)
      const [direction, x, y] = random.pick([
        ['left', -way, 0],
        ['right', way, 0],
        ['up', 0, -way],
        ['down', 0, way],
      ] as const)
      await phone.finger.drag(from, { x: from.x + x, y: from.y + y })
      return `${direction} from ${touched}`
    },
  },
  { name: 'swipe quickly', weight: 3, take: swipeQuickly },
  {
    name: 'type',
    weight: 12,
    async take(walker) {
      const { phone, random } = walker
      const fields = await findFields(phone.page)
      if (fields.length === 0) return `nowhere, so taps ${await tap(walker)}`
      const field = random.pick(fields)
      const touched = await nameAt(phone.page, field)
      const address = new URL(PAGE, phone.page.url()).href
      const text = /link|url/i.test(touched) ? address : random.pick(TEXTS)
      await phone.finger.tap(field)
      await phone.page.keyboard.insertText(text)
      if (random.isTrue(0.5)) await phone.page.keyboard.press('Enter')
      return `${JSON.stringify(text)} into ${touched}`
    },
  },
  { name: 'back', weight: 10, take: ({ phone }) => touchNothing(phone.back()) },
  {
    name: 'back out',
    weight: 2,
    async take(walker) {
      const { phone, faults } = walker
      const tab = phone.page.getByRole('tab', { name: 'Account' })
      for (let press = 0; press < LONGEST_WAY_OUT; press++) {
        if (await phone.canReach(tab)) return `after ${press}`
        // A question wants an answer first.
        const [answer] = await findAnswers(phone.page)
        await (answer ? phone.finger.tap(answer) : phone.back())
        await setTimeout(600)
      }
      faults.push('Back leads nowhere')
      return ''
    },
  },
  { name: 'offline', weight: 2, take: (walker) => setOnline(walker, false) },
  { name: 'online', weight: 4, take: (walker) => setOnline(walker, true) },
  {
    name: 'turn',
    weight: 2,
    async take({ phone: { page } }) {
      const { width, height } = page.viewportSize()!
      await page.setViewportSize({ width: height, height: width })
      return `to ${height} x ${width}`
    },
  },
  {
    name: 'leave and return',
    weight: 2,
    take: ({ phone }) => touchNothing(phone.leaveAndReturn()),
  },
  { name: 'reload', weight: 2, take: reload },
  {
    name: 'visit',
    weight: 4,
    async take(walker) {
      await reload(walker)
      return visit(walker)
    },
  },
]
