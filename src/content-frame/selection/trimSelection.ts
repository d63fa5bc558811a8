import { isImageElement } from '#/content-frame/dom'
import { isHighlightElement, removeWordJoiners } from '#/content-frame/highlights/markup'
import { contractRangeIfPossible } from '#/content-frame/ranges/contractRange'
import { isTextNode } from '#/foundations/documents/documentPredicates'

type End = 'start' | 'end'

const GRABBABLE = new Set('!"$%\'().;?[]`{}\u201C\u201D\u2018\u2019')
const CROSSABLE_TAGS = new Set(['B', 'EM', 'A', 'SPAN', 'STRONG', 'I', 'U'])
/** One or two words are taken as they are selected. */
const FEWEST_GAPS_TO_GRAB = 2

const getText = (range: Range) => removeWordJoiners(range.toString())

const getBoundary = (range: Range, end: End) =>
  end === 'start'
    ? { node: range.startContainer, offset: range.startOffset }
    : { node: range.endContainer, offset: range.endOffset }

const setBoundary = (range: Range, end: End, node: Node, offset: number) =>
  end === 'start' ? range.setStart(node, offset) : range.setEnd(node, offset)

/** White space next to a picture belongs to the picture's place. */
function touchesImage(range: Range, end: End): boolean {
  const { node, offset } = getBoundary(range, end)
  const neighbour = end === 'start' ? offset + 1 : offset - 1
  return [node, node.childNodes[offset], node.childNodes[neighbour]].some(isImageElement)
}

function trim(range: Range, end: End): Range {
  const text = getText(range)
  const isLoose = end === 'start' ? /^\s/.test(text) : /\s$/.test(text)
  if (!isLoose || touchesImage(range, end)) {
    return range
  }
  const trimmed = range.cloneRange()
  const rest = contractRangeIfPossible(trimmed, end) ? getText(trimmed) : ''
  return rest !== '' && rest.includes(text.trim()) ? trimmed : range
}

/** The nearest text beside the element that the node stands in, when text runs on across its edge. */
function getTextAcrossInlineEdge(node: Text, end: End): Text | undefined {
  const parent = node.parentElement
  if (!parent || !CROSSABLE_TAGS.has(parent.tagName)) {
    return undefined
  }
  const step = (from: Node) => (end === 'start' ? from.previousSibling : from.nextSibling)
  for (let sibling = step(parent); sibling; sibling = step(sibling)) {
    if (isTextNode(sibling)) {
      return sibling as Text
    }
  }
  return undefined
}

/** Takes in a full stop, a bracket or a quotation mark that touches the end of the range. */
function grabPunctuation(range: Range, end: End): Range {
  const { node, offset } = getBoundary(range, end)
  const gaps = getText(range).match(/\s+/g)?.length ?? 0
  const isGrabbing =
    gaps >= FEWEST_GAPS_TO_GRAB &&
    isTextNode(node) &&
    !isHighlightElement(node.parentElement) &&
    !touchesImage(range, end)
  if (!isGrabbing) {
    return range
  }
  const isStart = end === 'start'
  const text = node as Text
  const grabbing = range.cloneRange()

  const across =
    offset === (isStart ? 0 : text.length) ? getTextAcrossInlineEdge(text, end) : undefined
  const nextCharacter = across?.data.at(isStart ? -1 : 0)
  if (across && nextCharacter && nextCharacter !== ' ') {
    setBoundary(grabbing, end, across, isStart ? across.length - 1 : 1)
    return grabPunctuation(grabbing, end)
  }

  let grabbed = offset
  while (GRABBABLE.has(text.data[isStart ? grabbed - 1 : grabbed] ?? '')) {
    grabbed += isStart ? -1 : 1
  }
  setBoundary(grabbing, end, text, grabbed)
  return grabbing
}

/** The range without white space at its ends, and with the punctuation that touches them. */
export function trimRange(range: Range): Range {
  const trimmed = trim(trim(range, 'start'), 'end')
  return grabPunctuation(grabPunctuation(trimmed, 'start'), 'end')
}
