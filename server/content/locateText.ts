import { sumBy } from 'lodash-es'
import { parseLikeBrowser } from './contentDom'
import { sanitiseContent } from './sanitiseContent'

export interface TextPlace {
  /** Start and end, each the way up from its text through the child numbers, and an offset. */
  location: string
  /** Characters before it in the whole text. */
  offset: number
}

/**
 * Where a text stands on the page that the apps make of `html`.
 *
 * @param options.nodesBefore Top-level nodes of the chapters before, in a book.
 */
export function locateText(
  html: string,
  text: string,
  { sanitise = sanitiseContent, nodesBefore = 0 } = {},
): TextPlace | undefined {
  const root = parseLikeBrowser(sanitise(html))
  const offset = (root.textContent ?? '').indexOf(text)
  return offset < 0 ? undefined : describePlace(root, offset, offset + text.length, nodesBefore)
}

export const describePlace = (
  root: Node,
  offset: number,
  end: number,
  nodesBefore = 0,
): TextPlace => ({
  location: [
    positionAt(root, offset, { isEnd: false, nodesBefore }),
    positionAt(root, end, { isEnd: true, nodesBefore }),
  ].join(','),
  offset,
})

/** A place between two texts belongs to the earlier one when it ends a passage. */
function positionAt(
  root: Node,
  offset: number,
  { isEnd, nodesBefore }: { isEnd: boolean; nodesBefore: number },
): string {
  let rest = offset
  let path: number[] = []
  const visit = (node: Node, above: number[]): boolean => {
    if (node.nodeType === node.TEXT_NODE) {
      const length = node.textContent?.length ?? 0
      if (rest < length || (isEnd && rest === length)) {
        path = above
        return true
      }
      rest -= length
      return false
    }
    return [...node.childNodes].some((child, index) => visit(child, [index, ...above]))
  }
  visit(root, [])
  path.push((path.pop() ?? 0) + nodesBefore)
  return `${path.join('/')}:${rest}`
}

/** Characters before a place. The way leads down through the child numbers, and ends with an offset. */
export function countBefore(node: Node, [index = 0, ...path]: number[]): number {
  if (node.nodeType === node.TEXT_NODE) {
    return index
  }
  const child = node.childNodes[index]
  return (
    sumBy([...node.childNodes].slice(0, index), ({ textContent }) => textContent?.length ?? 0) +
    (child && path.length > 0 ? countBefore(child, path) : 0)
  )
}
