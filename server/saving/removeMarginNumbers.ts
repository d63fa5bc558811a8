import { uniq } from 'lodash-es'
import type { Look } from './findLooks'
import { isInline } from './measureText'

/** As in "[Pg 11]", "{xi}" and "25", but not in "$ 25" and "25 %". */
const NUMBER =
  /^[^\p{L}\p{N}\p{Sc}]*(?:p(?:age|g)?\b\.?\s*)?(?:(\d+)|[ivxlc]+)[^\p{L}\p{N}\p{Sc}%]*$/iu
/** What they count is looked up by them. */
const VERSE = /verse/i
const FEWEST = 3

/** Of a printed book's pages, or a poem's lines. A sheet takes them out of the sentences that they stand in. */
export function removeMarginNumbers(looks: Map<Element, Look>): void {
  const groups = new Map<string, Element[]>()
  for (const [element, { position }] of looks) {
    if (position === 'absolute' && isNumber(element)) {
      const group = groups.get(element.className) ?? []
      groups.set(element.className, [...group, element])
    }
  }
  for (const numbers of groups.values()) {
    const counts = numbers
      .map((it) => Number(NUMBER.exec(it.textContent!)![1]))
      .filter((it) => !Number.isNaN(it))
    const steps = counts.slice(1).map((it, at) => it - counts[at]!)
    // Steps and days have theirs before all words, and the cents of prices are in no order.
    const isInText = numbers.some((it) => hasWordsBeside(it, 'previousSibling'))
    // At the ends of lines stand prices, years and the names of formulas, too: a poem counts by fives or tens.
    const isWithinSentences = numbers.some((it) => hasWordsBeside(it, 'nextSibling'))
    if (
      isInText &&
      counts.length >= FEWEST &&
      steps.every((it) => it > 0) &&
      (isWithinSentences || (steps[0]! > 1 && uniq(steps).length === 1))
    ) {
      for (const number of numbers) {
        empty(number)
      }
    }
  }
}

const isNumber = (element: Element): boolean =>
  isInline(element) &&
  NUMBER.test(element.textContent!) &&
  !VERSE.test(element.className) &&
  !element.closest('a[href], sub, sup') &&
  !element.querySelector('a[href], img')

/** In the same line or paragraph. */
function hasWordsBeside(node: Node, side: 'previousSibling' | 'nextSibling'): boolean {
  for (let beside = node[side]; beside; beside = beside[side]) {
    if (!isInline(beside)) {
      return false
    }
    if (/\p{L}/u.test(beside.textContent!)) {
      return true
    }
  }
  return isInline(node.parentNode!) && hasWordsBeside(node.parentNode!, side)
}

/** Contents and notes may lead to it. */
function empty(node: Node): void {
  for (const child of [...node.childNodes]) {
    if (child.nodeType === 1) {
      empty(child)
    } else {
      child.remove()
    }
  }
}
