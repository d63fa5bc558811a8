import { createRange } from '#/content-frame/ranges/ranges'
import { getTextNodesInRange } from '#/content-frame/ranges/textNodes'

/**
 * Moves one end of the range inwards over all white space, also that of neighbouring elements.
 * False when the end already stands at something else, or nothing else is in the range.
 */
export function contractRangeIfPossible(range: Range, endToMove: 'start' | 'end'): boolean {
  const texts = getTextNodesInRange(range).map((node) => {
    const from = node === range.startContainer ? range.startOffset : 0
    const to = node === range.endContainer ? range.endOffset : node.length
    return { node, from, text: node.data.slice(from, to) }
  })
  const isStart = endToMove === 'start'
  const part = texts.filter(({ text }) => /\S/.test(text)).at(isStart ? 0 : -1)
  if (!part) {
    return false
  }
  const before = range.cloneRange()
  if (isStart) {
    range.setStart(part.node, part.from + part.text.search(/\S/))
  } else {
    range.setEnd(part.node, part.from + part.text.trimEnd().length)
  }
  // A boundary that only changed its node has passed no white space.
  const passed = isStart
    ? createRange(
        { node: before.startContainer, offset: before.startOffset },
        { node: range.startContainer, offset: range.startOffset },
      )
    : createRange(
        { node: range.endContainer, offset: range.endOffset },
        { node: before.endContainer, offset: before.endOffset },
      )
  return !passed.collapsed && passed.toString() !== ''
}
