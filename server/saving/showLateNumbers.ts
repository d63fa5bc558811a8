import { SENTENCE } from './measureText'
import { getLength } from './partsOfSite'

const NAMES = /^data-(.*-)?(count|counter|end|number|stop|target|to|value)$/
const NUMBER = /^(?!0*$)\d[\d.,]*$/
const PLACE_NAMES = /count|number|value/

/** Some count up as the reader comes near, and until then are 0 or not there. */
export function showLateNumbers(document: ParentNode): void {
  // A cell may have a number to be sorted by.
  for (const counter of document.querySelectorAll('body :not(td, th)')) {
    const number = [...counter.attributes].find(
      ({ name, value }) => NAMES.test(name) && NUMBER.test(value),
    )?.value
    const isPlace = (part: Element) =>
      part.childElementCount === 0 &&
      /^0?[%+]?$/.test(part.textContent!.trim()) &&
      (PLACE_NAMES.test(part.className) || (part === counter && part.textContent!.includes('0')))
    const place =
      number &&
      getLength(counter) < SENTENCE &&
      [counter, ...counter.querySelectorAll('span')].find(isPlace)
    if (place) {
      place.textContent = number + place.textContent!.trim().replace('0', '')
    }
  }
}
