import { findFirst } from '#/content-frame/findFirst'
import { createRange, type DomPosition } from '#/content-frame/ranges/ranges'
import { getTextNodes, getTextNodesInRange } from '#/content-frame/ranges/textNodes'

/** A rounded depth may lie just before its page. */
const ROUNDING = 1e-6

interface Mark {
  paragraph: Element
  /** Letters of the paragraph before it. */
  offset: number
}

/**
 * The pages of a PDF within its text. Its depths count them, as they do where the pages themselves are shown, and not
 * how much text each has: so a place is the same in both.
 */
export class PdfPages {
  /** `marks`: where each page begins, and where the last one ends. */
  private constructor(private readonly marks: Mark[]) {}

  /** Other texts have no marks, and neither have those that a device got before there were any. */
  static findIn(container: Element): PdfPages | undefined {
    const marks = [...container.querySelectorAll<HTMLElement>('[data-qv-pages]')].flatMap(
      (paragraph) =>
        paragraph.dataset['qvPages']!.split(' ').map((offset) => ({
          paragraph,
          offset: Number(offset),
        })),
    )
    return marks.length > 1 ? new PdfPages(marks) : undefined
  }

  getDepthOf(position: DomPosition): number {
    const point = createRange(position)
    const isAhead = (index: number) => {
      const { node, offset } = this.getEdge(index)
      return point.comparePoint(node, offset) > 0
    }
    const page = Math.min(Math.max(findFirst(this.marks.length, isAhead), 1), this.count) - 1
    const text = this.getText(page)
    const length = text.toString().length
    text.setEnd(position.node, position.offset)
    return (page + (length > 0 ? Math.min(1, text.toString().length / length) : 0)) / this.count
  }

  getPositionAt(depth: number): DomPosition {
    const pages = depth * this.count + ROUNDING
    const page = Math.min(Math.floor(pages), this.count - 1)
    const text = this.getText(page)
    const letters = Math.floor(text.toString().length * Math.min(1, pages - page))
    return text.collapsed
      ? this.getEdge(page)
      : findLetter(getTextNodesInRange(text), text.startOffset + letters)
  }

  private get count(): number {
    return this.marks.length - 1
  }

  private getText(page: number): Range {
    return createRange(this.getEdge(page), this.getEdge(page + 1))
  }

  /** Looked up each time: highlights cut the texts of their paragraph. */
  private getEdge(index: number): DomPosition {
    const { paragraph, offset } = this.marks[index]!
    return findLetter(getTextNodes(paragraph), offset)
  }
}

function findLetter(texts: Text[], offset: number): DomPosition {
  let rest = offset
  const node = texts.find(({ length }) => {
    const isThere = rest < length
    rest -= isThere ? 0 : length
    return isThere
  })
  const last = texts.at(-1)!
  return node ? { node, offset: rest } : { node: last, offset: last.length }
}
