import type { Look } from './findLooks'
import { isInline } from './measureText'

/** As in "[Pg 11]", "{xi}" and "25". */
const NUMBER = /^[^\p{L}\p{N}]*(?:p(?:age|g)?\b\.?\s*)?(?:(\d+)|[ivxlc]+)[^\p{L}\p{N}]*$/iu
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
    // Steps and days have theirs before all words, and the cents of prices are in no order.
    const isInText = numbers.some(hasWordsBefore)
    if (
      isInText &&
      counts.length >= FEWEST &&
      counts.every((it, at) => !at || it > counts[at - 1]!)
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
function hasWordsBefore(node: Node): boolean {
  for (let before = node.previousSibling; before; before = before.previousSibling) {
    if (!isInline(before)) {
      return false
    }
    if (/\p{L}/u.test(before.textContent!)) {
      return true
    }
  }
  return isInline(node.parentNode!) && hasWordsBefore(node.parentNode!)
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
