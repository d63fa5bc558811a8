import { SENTENCE } from './measureText'
import { getLength } from './partsOfSite'

const NAMES = /^data-(.*-)?(count|counter|end|number|stop|target|to|value)$/
const NUMBER = /^(?!0*$)\d[\d.,]*$/
/** On a box, it may say which of several that is. */
const RANK = /^data-(number|value)$/
const PLACE_NAMES = /count|number|value/

/** Some count up as the reader comes near, and until then are 0 or not there. */
export function showLateNumbers(document: ParentNode): void {
  // A cell may have a number to be sorted by, and a line of code its own.
  for (const counter of document.querySelectorAll('body :not(td, th, pre *)')) {
    const { name = '', value: number } =
      [...counter.attributes].find(({ name, value }) => NAMES.test(name) && NUMBER.test(value)) ??
      {}
    const isPlace = (part: Element) =>
      part.childElementCount === 0 &&
      /^0?[%+]?$/.test(part.textContent!.trim()) &&
      (PLACE_NAMES.test(part.className) || (part === counter && part.textContent!.includes('0')))
    const place =
      number &&
      getLength(counter) < SENTENCE &&
      [counter, ...(RANK.test(name) ? [] : counter.querySelectorAll('span'))].find(isPlace)
    if (place) {
      place.textContent = number + place.textContent!.trim().replace('0', '')
    }
  }
}
