import { isHighlightElement, removeWordJoiners } from '#/content-frame/highlights/markup'
import { contractRange } from '#/content-frame/ranges/contractRange'
import { isHTMLElement, isTextNode } from '#/foundations/documents/documentPredicates'

type End = 'start' | 'end'

const GRABBABLE = new Set('!"$%\'().;?[]`{}\u201C\u201D\u2018\u2019')
const CROSSABLE_TAGS = new Set(['B', 'EM', 'A', 'SPAN', 'STRONG', 'I', 'U'])
/** One or two words are taken as they are selected. */
const FEWEST_GAPS_TO_GRAB = 2

const getBoundary = (range: Range, end: End) =>
  end === 'start'
    ? { node: range.startContainer, offset: range.startOffset }
    : { node: range.endContainer, offset: range.endOffset }

const setBoundary = (range: Range, end: End, node: Node, offset: number) =>
  end === 'start' ? range.setStart(node, offset) : range.setEnd(node, offset)

const WORD_ENDERS = 'br, img, qv-highlight'

/** As the mark of a footnote is; a new line, a picture or further words are not. */
const isPartOfWord = (node: Node): boolean =>
  isHTMLElement(node) &&
  getComputedStyle(node).display === 'inline' &&
  !node.matches(WORD_ENDERS) &&
  !node.querySelector(WORD_ENDERS) &&
  !/\s/.test(node.textContent)

/** The nearest text beside the element that the node stands in, when text runs on across its edge. */
function getTextAcrossInlineEdge(node: Text, end: End): Text | undefined {
  const step = (from: Node) => (end === 'start' ? from.previousSibling : from.nextSibling)
  const parent = node.parentElement
  if (!parent || !CROSSABLE_TAGS.has(parent.tagName) || step(node)) {
    return undefined
  }
  let sibling = step(parent)
  while (sibling && isPartOfWord(sibling)) {
    sibling = step(sibling)
  }
  return isTextNode(sibling) ? sibling : undefined
}

/** An emoji is made of several code units, and is taken whole or not at all. */
function getCharacterAtEdge(text: string, end: End): string {
  if (!Intl.Segmenter) {
    return [...text].at(end === 'start' ? -1 : 0) ?? ''
  }
  const characters = new Intl.Segmenter().segment(text)
  return characters.containing(end === 'start' ? text.length - 1 : 0)?.segment ?? ''
}

/** Takes in a full stop, a bracket or a quotation mark that touches the end of the range. */
function grabPunctuation(range: Range, end: End): Range {
  const { node: text, offset } = getBoundary(range, end)
  const gaps = removeWordJoiners(range.toString()).match(/\s+/g)?.length ?? 0
  if (gaps < FEWEST_GAPS_TO_GRAB || !isTextNode(text) || isHighlightElement(text.parentElement)) {
    return range
  }
  const isStart = end === 'start'
  const grabbing = range.cloneRange()

  const across =
    offset === (isStart ? 0 : text.length) ? getTextAcrossInlineEdge(text, end) : undefined
  const taken = across ? getCharacterAtEdge(across.data, end).trim().length : 0
  if (across && taken > 0) {
    setBoundary(grabbing, end, across, isStart ? across.length - taken : taken)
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
  return grabPunctuation(grabPunctuation(contractRange(range) ?? range, 'start'), 'end')
}
