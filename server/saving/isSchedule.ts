import { intersection } from 'lodash-es'
import { getLetters } from './findHeadline'
import { DAY } from './partsOfSite'
import { PRICE } from './tellsFacts'

const CLOCK = /(?<!\d)(\d\d?)[:.](\d\d)(?![\d.])/
const AMERICAN_DAY = /\p{L}\.? \d\d?, 20\d\d/u
/** With the day of the week and the month. */
const NUMBERS = /\d\d?:\d\d|20\d\d|(\p{L}+\.?,? )?\d[\d./-]*( \p{L}+)?/gu
/** Of a hall or a kind of ticket. Stories have longer names. */
const LONGEST_NAME = 25
const LONGEST_ROW = 300

/**
 * The dates of a play, its prices or the talks of a conference: what people keep the page for, though each of them
 * leads to its tickets or a page of its own.
 */
export function isSchedule(part: Element): boolean {
  const rows = [...part.querySelectorAll('article, li, tr')].filter((it) => it.querySelector('a'))
  return rows.length > 1 && (areTalks(rows) || (!part.querySelector('img') && areDates(rows)))
}

function areDates(rows: Element[]): boolean {
  const texts = rows.map((it) => it.textContent!)
  if (texts.some((it) => it.length > LONGEST_ROW)) {
    return false
  }
  const tells = (text: string) => [DAY, AMERICAN_DAY, PRICE].some((it) => it.test(text))
  const links = rows.map((it) => [...it.querySelectorAll('a')].map((link) => link.textContent!))
  const names = texts.map((it) => it.replace(NUMBERS, ' '))
  const words = names.map((it) => it.match(/\p{L}{4,}/gu) ?? [])
  // Other events have a name each, where those of one have a hall, "Tickets" or nothing in common.
  const isOfSame = (own: string[]) =>
    own.length === 0 || words.some((it) => it !== own && intersection(it, own).length > 0)
  return (
    texts.every(tells) &&
    // As "Tickets" does, where the names of stories differ.
    (new Set(links.flat().map(getLetters)).size === 1 || links.every((it) => it.some(tells))) &&
    names.every((it) => getLetters(it).length < LONGEST_NAME) &&
    (texts.every((it) => PRICE.test(it)) || words.filter(isOfSame).length > rows.length / 2)
  )
}

/** The first comes first, where a site begins with its latest story. Those have a day, too. */
function areTalks(rows: Element[]): boolean {
  const times = rows.map((it) => {
    const text = it.textContent!
    const time = CLOCK.exec(text)
    const hour = Number(time?.[1])
    return time && !/\d/.test(text.slice(0, time.index))
      ? // After noon, "1:00".
        (hour < 7 ? hour + 12 : hour) * 60 + Number(time[2])
      : -1
  })
  return times.every((it, at) => it >= (times[at - 1] ?? 0)) && times.at(-1)! > times[0]!
}
